#include "engine/actors/FileShape.h"

#include "engine/actors/Placeholder.h"
#include "engine/host/VeltroFile.h"
#include "engine/path/StepPath.h"

#include <cmath>
#include <utility>

namespace ambrel {

namespace {

constexpr uint32_t SizeChunk = ChunkId("PSIZ");

bool HasShape(const Vector3& box, const Vector3& shape) {
    constexpr double Near = 0.02;
    return std::abs(box.x * shape.y / (box.y * shape.x) - 1) < Near;
}

} // namespace

void FileShape::AdaptPathToSize(StepPath* path, platform::Size now, bool isCropped, platform::Size former) {
    const bool isJustRead = std::exchange(isJustRead_, false);
    const platform::Size known = std::exchange(size_, now), before = known.width > 0 ? known
                                                                     : isJustRead    ? former
                                                                                     : platform::Size{};
    const Vector3 was{double(before.width), double(before.height), 0};
    const Vector3 is{double(now.width), double(now.height), 0};
    if (!path || before.width == 0 || HasShape(is, was)) return;
    const auto shown = [&](Vector3 whole, int point) {
        const Rect& crop = path->GetPointEvent(point)->states.front().crop;
        return isCropped ? whole *= Vector3{crop.width - crop.x, crop.height - crop.y, 1} : whole;
    };
    const auto isSeen = [&](int point) { return path->GetSize(point).x >= 1 && path->GetSize(point).y >= 1; };
    for (int point = 0; point < path->PointCount(); ++point)
        if (isSeen(point) && !HasShape(path->GetSize(point), shown(was, point))) return;
    for (int point = 0; point < path->PointCount(); ++point) {
        if (!isSeen(point)) continue;
        Vector3 box = FitInside(shown(is, point), path->GetSize(point));
        box.RoundToInt();
        path->SetSize(point, {box.x, box.y, COORD_UNSET});
    }
}

void FileShape::Write(VeltroFile& file) const {
    if (size_.width == 0) return;
    file.StartNewChunk(SizeChunk, ChunkHeader::Skippable);
    file.Write(size_.width);
    file.Write(size_.height);
    file.EndChunk();
}

void FileShape::Read(uint32_t chunkId, VeltroFile& contents) {
    if (chunkId != SizeChunk) return;
    const auto width = contents.Read<int>(), height = contents.Read<int>();
    if (width > 0 && height > 0) size_ = {width, height};
}

} // namespace ambrel
