#pragma once

#include <cstdint>
#include <functional>

namespace ambrel {

class StepPath;
class VeltroFile;

/// The length of an actor's sound or film when its file was last read. If another program has made the file
/// longer or shorter since, a path that was as long as the recording gets the new length.
class RecordingLength {
public:
    /// Call when the actor gets another file.
    void Clear() { seconds_ = 0; }
    /// Call after the file was read. `pathTime` returns how long a path takes for a recording of this length.
    void Update(double seconds, StepPath* path, const std::function<double(double seconds)>& pathTime);

    /// Stores the length in a chunk of its own. Both throw veltroFileException.
    void Write(VeltroFile& file) const;
    void Read(uint32_t chunkId, VeltroFile& contents);

private:
    double seconds_ = 0; ///< 0 if unknown
};

} // namespace ambrel
