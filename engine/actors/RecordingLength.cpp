#include "engine/actors/RecordingLength.h"

#include "engine/host/files/VeltroFile.h"
#include "engine/path/StepPath.h"

#include <cmath>
#include <utility>

namespace ambrel {

namespace {

constexpr uint32_t LengthChunk = ChunkId("PLEN");

} // namespace

void RecordingLength::Update(double seconds, StepPath* path,
                             const std::function<double(double seconds)>& pathTime) {
    if (seconds <= 0) return; // The duration is unknown, because the file is missing.
    const double before = std::exchange(seconds_, seconds);
    if (path && before > 0 && !NearlyEqual(before, seconds))
        path->ReplaceTotalTime(pathTime(before), pathTime(seconds));
}

void RecordingLength::Write(VeltroFile& file) const {
    if (seconds_ <= 0) return;
    file.StartNewChunk(LengthChunk, ChunkHeader::Skippable);
    file.Write(seconds_);
    file.EndChunk();
}

void RecordingLength::Read(uint32_t chunkId, VeltroFile& contents) {
    if (chunkId != LengthChunk) return;
    const auto seconds = contents.Read<double>();
    if (std::isfinite(seconds)) seconds_ = seconds;
}

} // namespace ambrel
