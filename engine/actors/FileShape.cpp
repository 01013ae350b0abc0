#include "engine/actors/FileShape.h"

#include "engine/actors/Placeholder.h"
#include "engine/host/VeltroFile.h"
#include "engine/path/SensibleNumber.h"
#include "engine/path/StepPath.h"

#include <cmath>
#include <utility>

namespace ambrel {

namespace {

constexpr uint32_t SizeChunk = ChunkId("PSIZ");
constexpr uint32_t AuthoredChunk = ChunkId("PAUT");

Vector3 ToVector(platform::Size size) {
    return {double(size.width), double(size.height), 0};
}

bool HasShape(const Vector3& box, const Vector3& shape) {
    constexpr double Near = 0.02;
    return std::abs(box.x * shape.y / (box.y * shape.x) - 1) < Near;
}

} // namespace

std::vector<Vector3> FileShape::FitAuthoredSizes(const StepPath& path, platform::Size now,
                                                 bool isCropped) const {
    if (static_cast<int>(authoredSizes_.size()) != path.PointCount()) return {};
    if (HasShape(ToVector(now), ToVector(authoredFor_))) return authoredSizes_;
    std::vector<Vector3> fitted = authoredSizes_;
    for (int point = 0; point < path.PointCount(); ++point) {
        Vector3& size = fitted[point];
        if (size.x < 1 || size.y < 1) continue;
        const Rect& crop = path.GetPointEvent(point)->states.front().crop;
        const Vector3 shown =
            isCropped ? Vector3{crop.width - crop.x, crop.height - crop.y, 1} : Vector3{1, 1, 1};
        // If the author has stretched the picture, keep his sizes.
        if (!HasShape(size, ToVector(authoredFor_) *= shown)) return authoredSizes_;
        Vector3 box = FitInside(ToVector(now) *= shown, size);
        box.RoundToInt();
        size = {box.x, box.y, size.z};
    }
    return fitted;
}

bool FileShape::AdaptPathToSize(StepPath* path, platform::Size now, bool isCropped, platform::Size former) {
    if (std::exchange(isJustRead_, false) && size_.width == 0) size_ = former;
    if (!path || size_.width == 0) {
        size_ = now;
        return false;
    }
    if (HasShape(ToVector(now), ToVector(size_))) return false;
    std::vector<Vector3> present;
    for (int point = 0; point < path->PointCount(); ++point) present.push_back(path->GetSize(point));
    if (FitAuthoredSizes(*path, size_, isCropped) != present) {
        authoredSizes_ = present;
        authoredFor_ = size_;
    }
    size_ = now;
    const std::vector<Vector3> fitted = FitAuthoredSizes(*path, now, isCropped);
    for (int point = 0; point < path->PointCount(); ++point) path->SetSize(point, fitted[point]);
    return fitted != present;
}

void FileShape::Write(VeltroFile& file) const {
    if (size_.width == 0) return;
    file.StartNewChunk(SizeChunk, ChunkHeader::Skippable);
    file.Write(size_.width);
    file.Write(size_.height);
    file.EndChunk();
    if (authoredSizes_.empty() || authoredFor_ == size_) return;
    file.StartNewChunk(AuthoredChunk, ChunkHeader::Skippable);
    file.Write(authoredFor_.width);
    file.Write(authoredFor_.height);
    file.Write(static_cast<uint32_t>(authoredSizes_.size()));
    for (const Vector3& size : authoredSizes_)
        for (const double value : {size.x, size.y, size.z}) file.Write(value);
    file.EndChunk();
}

void FileShape::Read(uint32_t chunkId, VeltroFile& contents) {
    if (chunkId != SizeChunk && chunkId != AuthoredChunk) return;
    const auto width = contents.Read<int>(), height = contents.Read<int>();
    if (width <= 0 || height <= 0) return;
    if (chunkId == SizeChunk) {
        size_ = {width, height};
        return;
    }
    authoredFor_ = {width, height};
    authoredSizes_.resize(contents.ReadCount(3 * sizeof(double)));
    for (Vector3& size : authoredSizes_)
        for (double* value : {&size.x, &size.y, &size.z})
            if (contents.Read(*value); !IsPlausibleNumber(*value)) *value = 0;
}

} // namespace ambrel
