#pragma once

#include "platform/Geometry.h"

#include <cstdint>

namespace ambrel {

class StepPath;
class VeltroFile;

/// Stores the size of an actor's picture or film. If the file is later cropped, rotated or exported again
/// with another size, the sizes on the actor's path are adjusted.
class FileShape {
public:
    /// Must be called when the author has chosen another file.
    void ClearStoredPictureSize() { size_ = {}; }
    /// Must be called when the actor was read from a presentation, because its picture or film may have
    /// changed since it was saved.
    void MarkFileAsPossiblyChanged() { mayHaveChanged_ = true; }
    /// Must be called after the picture or film was read. If its proportions have changed, changes the sizes
    /// on the actor's path in the same way. Sizes with other proportions stay as they are, because the author
    /// has stretched the picture on purpose.
    ///
    /// `former` is the old size for presentations that do not store it. Returns false if nothing was checked:
    /// there is no path, or MarkFileAsPossiblyChanged() was not called before.
    bool AdaptPathToSize(StepPath* path, platform::Size now, bool isCropped, platform::Size former = {});

    /// Write() and Read() throw veltroFileException. Read() does nothing if `chunkId` stands for other data
    /// than the size.
    void Write(VeltroFile& file) const;
    void Read(uint32_t chunkId, VeltroFile& contents);

private:
    /// Size of the picture or film in pixels. 0 if unknown.
    platform::Size size_;
    bool mayHaveChanged_ = false;
};

} // namespace ambrel
