#pragma once

#include <cstdint>
#include <functional>

namespace ambrel {

class StepPath;
class VeltroFile;

/// Stores the duration of an actor's sound or film. If the file is later replaced by a longer or shorter one,
/// the duration of the actor's path is adapted, provided that it matched the old duration of the file.
class RecordingLength {
public:
    /// Must be called when the actor gets another file.
    void Clear() { seconds_ = 0; }
    /// Must be called after the file was loaded. `seconds` is its duration. `pathTime` returns the duration
    /// that a path must have for a sound or film of the given duration.
    void Update(double seconds, StepPath* path, const std::function<double(double seconds)>& pathTime);

    /// Write() and Read() throw veltroFileException.
    void Write(VeltroFile& file) const;
    void Read(uint32_t chunkId, VeltroFile& contents);

private:
    double seconds_ = 0; ///< duration in seconds when the file was last loaded; 0 if unknown
};

} // namespace ambrel
