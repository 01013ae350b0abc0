#pragma once

#include "platform/Geometry.h"

#include <cstdint>

namespace ambrel {

class StepPath;
class VeltroFile;

/// Stores the size of an actor's picture or film. If the file is later changed, e.g. cropped or rotated, the
/// actor's size is adapted to the new proportions.
class FileShape {
public:
    /// Must be called when the author has chosen another file.
    void ClearStoredPictureSize() { *this = {}; }
    /// Must be called when the actor was read from a presentation.
    void MarkAsJustRead() { isJustRead_ = true; }
    /// Must be called whenever the picture or film was loaded. `now` is its size. If its proportions have
    /// changed since the last call, the actor gets the new proportions, unless the author has stretched the
    /// picture. The size from the last call is saved in the presentation.
    ///
    /// `former` is the size to compare with if the actor was just read from an old presentation, which does
    /// not contain the size.
    void AdaptPathToSize(StepPath* path, platform::Size now, bool isCropped, platform::Size former = {});

    /// Write() and Read() throw veltroFileException. Read() must be called for each additional block of data
    /// in the file, and ignores blocks of other kinds.
    void Write(VeltroFile& file) const;
    void Read(uint32_t chunkId, VeltroFile& contents);

private:
    /// Size of the picture or film in pixels. 0 if unknown.
    platform::Size size_;
    bool isJustRead_ = false;
};

} // namespace ambrel
