#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace ambrel {

/// The rotation that is stored in a photograph. If the camera was turned, e.g. for a portrait, the picture is
/// stored lying on its side, and a tag in the file tells how to rotate it.
struct PictureTurn {
    /// The value of Exif and TIFF tag 0x0112: 1 is upright, 2 to 4 are mirrored or upside down, 5 to 8 are
    /// rotated by 90 degrees.
    int tag = 1;

    bool LeavesPictureUnchanged() const { return tag < 2 || tag > 8; }
    /// True if width and height are swapped.
    bool SwapsWidthAndHeight() const { return tag >= 5 && tag <= 8; }

    /// Position of a stored row of pixels in the upright picture, where it may be a column: the index of its
    /// first pixel, and the distance from one pixel to the next.
    struct Line {
        ptrdiff_t start;
        ptrdiff_t step;
    };
    /// Returns where the stored row `y` belongs in the upright picture. `width` and `height` are the size of
    /// the stored picture.
    Line LineInUprightPicture(int y, int width, int height) const;

    /// Reads the tag from Exif data, with or without the "Exif" header. Returns an upright picture if there
    /// is no such tag.
    static PictureTurn FromExif(std::span<const uint8_t> bytes);
};

} // namespace ambrel
