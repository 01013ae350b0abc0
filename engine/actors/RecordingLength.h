#pragma once

#include <cstdint>
#include <functional>

namespace ambrel {

class StepPath;
class VeltroFile;

/// Stores the playing time of an actor's sound or film. If another program changes the recording, the
/// duration of the actor's path is adapted, provided that it was equal to the old playing time.
class RecordingLength {
public:
    /// Must be called when the actor gets another file.
    void Clear() { seconds_ = 0; }
    /// Must be called after the file was read. `pathTime` returns the duration of a path for a recording of
    /// this length. All times are in seconds.
    void Update(double seconds, StepPath* path, const std::function<double(double seconds)>& pathTime);

    /// Write() and Read() throw veltroFileException. The length is stored in a separate chunk of the file.
    void Write(VeltroFile& file) const;
    void Read(uint32_t chunkId, VeltroFile& contents);

private:
    double seconds_ = 0; ///< length when the file was last read; 0 if unknown
};

} // namespace ambrel
