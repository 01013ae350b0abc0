#pragma once

#include "engine/host/Geometry.h"
#include "platform/Geometry.h"

#include <cstdint>
#include <vector>

namespace ambrel {

class StepPath;
class VeltroFile;

/// Adapts the size of an actor if its picture or film gets other proportions, e.g. because the author has
/// cropped or rotated the file. The new picture is fitted into the size that the author has given the actor.
/// If the original file comes back, the actor has exactly this size again.
class FileShape {
public:
    /// Must be called when the author has chosen another file.
    void ClearStoredPictureSize() { *this = {}; }
    /// Must be called when the actor was read from a presentation.
    void MarkAsJustRead() { isJustRead_ = true; }
    /// Must be called whenever the picture or film was loaded. `now` is its size. If its proportions have
    /// changed since the last call, the actor gets the new proportions, unless the author has stretched the
    /// picture. Returns true if the path has changed.
    ///
    /// `former` is the size to compare with if the actor was just read from an old presentation, which does
    /// not contain the size.
    bool AdaptPathToSize(StepPath* path, platform::Size now, bool isCropped, platform::Size former = {});

    /// Write() and Read() throw veltroFileException. Read() must be called for each additional block of data
    /// in the file, and ignores blocks of other kinds.
    void Write(VeltroFile& file) const;
    void Read(uint32_t chunkId, VeltroFile& contents);

private:
    /// Returns the sizes at all control points for a picture or film of the size `now`, calculated from the
    /// author's sizes. Returns nothing if the author's sizes are unknown.
    std::vector<Vector3> FitAuthoredSizes(const StepPath& path, platform::Size now, bool isCropped) const;

    /// Size in pixels of the picture or film to which the path was adapted. 0 if unknown.
    platform::Size size_;
    /// The sizes that the author has set at all control points, and the size of the picture or film at that
    /// time. Only valid if FitAuthoredSizes(size_) returns the present sizes on the path. Otherwise, the
    /// author has changed them since.
    std::vector<Vector3> authoredSizes_;
    platform::Size authoredFor_;
    bool isJustRead_ = false;
};

} // namespace ambrel
