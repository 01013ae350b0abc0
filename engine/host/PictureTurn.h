#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace ambrel {

/// How a picture has to be turned before it is shown. Cameras store what their sensor sees, and note how it
/// lay.
struct PictureTurn {
    /// As in the tag 0x0112 of Exif and TIFF: 1 for upright, 2 to 4 mirrored or upside down, from 5 on lying
    /// on a side.
    int tag = 1;

    bool IsNone() const { return tag < 2 || tag > 8; }
    /// Width and height change places.
    bool IsSideways() const { return tag >= 5 && tag <= 8; }

    /// Where a stored row goes in the turned picture: the place of its first pixel, and the way to the next.
    struct Line {
        ptrdiff_t start;
        ptrdiff_t step;
    };
    /// Width and height are those of the stored picture.
    Line LineOf(int y, int width, int height) const;

    /// Reads the tag from Exif data, with or without the name in front of them. Upright when they do not say.
    static PictureTurn OfExif(std::span<const uint8_t> bytes);
};

} // namespace ambrel
