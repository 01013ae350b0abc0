#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/PictureTurn.h"

#include <vector>

namespace ambrel {

/// Puts the rows of a picture into a locked bitmap, turned upright and scaled to its size.
class PictureWriter {
public:
    /// Which of the picture's pixels that fall on one pixel of the bitmap stays.
    enum class Keep { First, Last };
    /// What byte 3 of the pixels is: nothing, or how much they cover.
    enum class FourthByte { Unused, Coverage };

    /// Width and height are those of the rows.
    PictureWriter(Bitmap& bitmap, int width, int height, Keep keep = Keep::Last,
                  FourthByte fourth = FourthByte::Unused, const PictureTurn& turn = {});
    /// Draws a turned picture. A bitmap that turns out to be covered everywhere goes without coverage.
    ~PictureWriter();
    PictureWriter(const PictureWriter&) = delete;
    PictureWriter& operator=(const PictureWriter&) = delete;

    /// `rgb` holds 0x00RRGGBB for the picture's width. Rows may come in any order.
    void WriteRow(int y, const uint32_t* rgb);

private:
    void WriteUpright(int y, const uint32_t* rgb);
    void TurnWaiting();

    Bitmap& bitmap_;
    std::vector<int> columns_; ///< of the picture, for each of the bitmap's; empty when they are the same
    std::vector<int> rows_;
    std::vector<uint32_t> scaled_;
    bool isOpaque_ = true;

    const int width_;
    const int height_;
    const PictureTurn turn_;
    std::vector<uint32_t> turned_;
    std::vector<uint32_t> waiting_; ///< rows that are turned together, so that memory is written in order
    std::vector<PictureTurn::Line> lines_;
};

} // namespace ambrel
