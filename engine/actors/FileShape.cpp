#include "engine/actors/FileShape.h"

#include "engine/actors/Placeholder.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/StepPath.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

constexpr uint32_t SizeChunk = ChunkId("PSIZ");
constexpr uint32_t FrameChunk = ChunkId("FRAM");

/// True if a picture with the proportions of `shape` fills an actor of this size without distortion. Ignores
/// differences of less than 2% or one pixel.
bool HasShape(const Vector3& size, const Vector3& shape) {
    const Vector3 fitted = FitInside(shape, size);
    return size.x - fitted.x < std::max(size.x * 0.02, 1.0) &&
           size.y - fitted.y < std::max(size.y * 0.02, 1.0);
}

/// True if the actor has the width or height of `frame` and is not larger.
bool JustFits(const Vector3& size, const Vector3& frame) {
    const Vector3 fitted = FitInside(size, frame);
    return std::abs(fitted.x - size.x) < 1 && std::abs(fitted.y - size.y) < 1;
}

/// Returns the control point at which the actor is largest.
int LargestPoint(const StepPath& path) {
    const auto area = [&path](int point) { return path.GetSize(point).x * path.GetSize(point).y; };
    int largest = 1;
    for (int point = 2; point < path.GetLastPointIndex(); ++point)
        if (area(point) > area(largest)) largest = point;
    return largest;
}

} // namespace

bool FileShape::AdaptPathToSize(StepPath* path, platform::Size now, bool isCropped, bool isRotatedInFile) {
    if (std::exchange(isJustRead_, false) && size_.width == 0 && isRotatedInFile)
        size_ = {now.height, now.width};
    const platform::Size before = std::exchange(size_, now);
    if (!path) return false;
    const int point = LargestPoint(*path);
    const Vector3 present = path->GetSize(point);
    const auto shownPart = [&](platform::Size file) {
        const Rect& crop = path->GetPointEvent(point)->states.front().crop;
        const Vector3 size{double(file.width), double(file.height), 0};
        return isCropped ? Vector3{size.x * (crop.width - crop.x), size.y * (crop.height - crop.y), 0} : size;
    };
    const bool fits =
        std::exchange(alwaysFits_, false) || (before.width > 0 && HasShape(present, shownPart(before)));
    if (!fits || HasShape(present, shownPart(now))) return false;
    if (!JustFits(present, frame_)) frame_ = present;
    const Vector3 fitted = HasShape(frame_, shownPart(now)) ? frame_ : FitInside(shownPart(now), frame_);
    path->ScalePathToSize(point, {fitted.x, fitted.y, present.z});
    return true;
}

void FileShape::Write(VeltroFile& file) const {
    if (size_.width > 0) {
        file.StartNewChunk(SizeChunk, ChunkHeader::Skippable);
        file.Write(size_.width);
        file.Write(size_.height);
        file.EndChunk();
    }
    if (frame_.x > 0) {
        file.StartNewChunk(FrameChunk, ChunkHeader::Skippable);
        file.Write(frame_.x);
        file.Write(frame_.y);
        file.EndChunk();
    }
}

void FileShape::Read(uint32_t chunkId, VeltroFile& contents) {
    if (chunkId == SizeChunk) {
        contents.Read(size_.width);
        contents.Read(size_.height);
    } else if (chunkId == FrameChunk) {
        contents.Read(frame_.x);
        contents.Read(frame_.y);
    }
}

} // namespace ambrel
