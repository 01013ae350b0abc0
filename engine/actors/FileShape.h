#pragma once

#include "engine/host/Geometry.h"
#include "platform/Geometry.h"

#include <cstdint>

namespace ambrel {

class StepPath;
class VeltroFile;

/// Adapts the size of an actor to its picture or film. If the author chooses another file, or changes the
/// file in another program, the new picture is fitted into the frame of the old one, unless the author has
/// stretched the old one.
class FileShape {
public:
    /// Must be called when the actor was read from a presentation.
    void MarkAsJustRead() { isJustRead_ = true; }
    /// Must be called before the actor gets a file that the author has chosen. If `always` is true or the
    /// size of the old file is unknown, the new picture is fitted into the frame even if the actor is
    /// stretched.
    void PrepareForNewFile(bool always) { alwaysFits_ = always || size_.width == 0; }
    /// Must be called when the actor was resized to cover the canvas. Its new size then becomes the frame.
    void ForgetFrame() { frame_ = {}; }
    /// Must be called whenever the picture or film was loaded. `now` is its size, or 0 if unknown. Returns
    /// true if the path has changed.
    ///
    /// `isRotatedInFile` is true if a photograph was taken with a rotated camera. Old versions of the editor
    /// ignored this, so the actor was stored with the width and height exchanged.
    bool AdaptPathToSize(StepPath* path, platform::Size now, bool isCropped, bool isRotatedInFile = false);

    /// Write() and Read() throw veltroFileException. Read() must be called for each additional block of data
    /// in the file, and ignores blocks of other kinds.
    void Write(VeltroFile& file) const;
    void Read(uint32_t chunkId, VeltroFile& contents);

private:
    /// Size in pixels of the picture or film when it was last loaded. 0 if unknown.
    platform::Size size_;
    /// Area into which pictures and films are fitted at the control point where the actor is largest. If the
    /// actor does not just fit into it, the author has resized the actor, and the frame is no longer valid.
    Vector3 frame_;
    bool isJustRead_ = false;
    bool alwaysFits_ = false;
};

} // namespace ambrel
