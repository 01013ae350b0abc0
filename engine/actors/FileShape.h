#pragma once

#include "platform/Geometry.h"

#include <cstdint>

namespace ambrel {

class StepPath;
class VeltroFile;

/// The size that the picture or film of an actor had when it was last read. Somebody may crop it, turn it or
/// export it anew in another program; then the boxes of the actor follow.
class FileShape {
public:
    /// Another file was chosen.
    void Forget() { size_ = {}; }
    /// The actor comes from a presentation: when its file is next read, it may have changed.
    void ExpectChange() { mayHaveChanged_ = true; }
    /// Its file was read. When all boxes of the path have the shape of what they showed of it, they get the
    /// one that this has now; others were stretched on purpose. `former` is for presentations that do not
    /// tell. True if a change was expected.
    bool Follow(StepPath* path, platform::Size now, bool isCropped, platform::Size former = {});

    /// Both throw veltroFileException. The chunk may be any that the actor's record has in addition.
    void Write(VeltroFile& file) const;
    void Read(uint32_t chunkId, VeltroFile& contents);

private:
    platform::Size size_; ///< 0 where nobody knows
    bool mayHaveChanged_ = false;
};

} // namespace ambrel
