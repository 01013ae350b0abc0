#pragma once

#include "engine/display/Bitmap.h"

#include <vector>

namespace ambrel {

/// Puts the rows of a picture into a locked bitmap, scaled to its size.
class PictureWriter {
public:
    /// Which of the picture's pixels that fall on one pixel of the bitmap stays.
    enum class Keep { First, Last };

    PictureWriter(Bitmap& bitmap, int width, int height, Keep keep = Keep::Last);

    /// `rgb` holds 0x00RRGGBB for the picture's width; a fourth byte is ignored. Rows may come in any order.
    void WriteRow(int y, const uint32_t* rgb);

private:
    Bitmap& bitmap_;
    std::vector<int> columns_; ///< of the picture, for each of the bitmap's; empty when they are the same
    std::vector<int> rows_;
    std::vector<uint32_t> scaled_;
};

} // namespace ambrel
