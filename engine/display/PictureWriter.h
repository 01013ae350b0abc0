#pragma once

#include "engine/display/Bitmap.h"

#include <vector>

namespace ambrel {

/// Puts the rows of a decoded picture into a locked bitmap. When the sizes differ, each pixel of the bitmap
/// takes the last pixel of the picture that falls on it.
class PictureWriter {
public:
    PictureWriter(Bitmap& bitmap, int width, int height);

    /// `rgb` holds 0x00RRGGBB for the picture's width. Rows may come in any order.
    void WriteRow(int y, const uint32_t* rgb);

private:
    Bitmap& bitmap_;
    const int height_;
    std::vector<int> columns_;
    std::vector<uint32_t> scaled_;
};

} // namespace ambrel
