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
    void ClearStoredPictureSize() { size_ = {}; }
    /// Must be called when the actor was read from a presentation, because its picture or film may have
    /// changed since it was saved.
    void MarkFileAsPossiblyChanged() { mayHaveChanged_ = true; }
    /// Must be called after the picture or film was loaded. `now` is its size. If its proportions have
    /// changed since the presentation was saved, the actor gets the new proportions, unless the author has
    /// stretched the picture.
    ///
    /// `former` is the size to compare with if the presentation does not contain the old size. Returns false
    /// if there is no path, or if MarkFileAsPossiblyChanged() was not called before.
    bool AdaptPathToSize(StepPath* path, platform::Size now, bool isCropped, platform::Size former = {});

    /// Write() and Read() throw veltroFileException. Read() must be called for each additional block of data
    /// in the file, and ignores blocks of other kinds.
    void Write(VeltroFile& file) const;
    void Read(uint32_t chunkId, VeltroFile& contents);

private:
    /// Size of the picture or film in pixels. 0 if unknown.
    platform::Size size_;
    bool mayHaveChanged_ = false;
};

} // namespace ambrel
