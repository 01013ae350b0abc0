#pragma once

#include "engine/display/Bitmap.h"
#include "engine/host/PictureTurn.h"

#include <vector>

namespace ambrel {

/// Writes the rows of a picture into a locked bitmap. Rotates them upright and scales them to the size of the
/// bitmap.
class PictureWriter {
public:
    /// When a picture is reduced, each pixel of the bitmap stands for several source pixels. This option
    /// tells which one of them is used.
    enum class Keep { First, Last };
    /// Meaning of the highest byte of each pixel: unused, or the opacity (coverage).
    enum class FourthByte { Unused, Coverage };

    /// `width` and `height` are the size of the source picture. `turn` describes how it must be rotated.
    PictureWriter(Bitmap& bitmap, int width, int height, Keep keep = Keep::Last,
                  FourthByte fourth = FourthByte::Unused, const PictureTurn& turn = {});
    /// Completes a rotated picture. Removes the transparency data if all pixels are opaque.
    ~PictureWriter();
    PictureWriter(const PictureWriter&) = delete;
    PictureWriter& operator=(const PictureWriter&) = delete;

    /// Writes a row of the source picture. `rgb` contains its pixels as 0xCCRRGGBB; see FourthByte for CC.
    /// Rows may be written in any order.
    void WriteRow(int y, const uint32_t* rgb);

private:
    void WriteUnrotatedRow(int y, const uint32_t* rgb);
    void RotateCollectedRows();

    Bitmap& bitmap_;
    /// The source column that is used for each column of the bitmap. Empty if the widths are equal.
    std::vector<int> columns_;
    std::vector<int> rows_;
    std::vector<uint32_t> scaled_;
    bool isOpaque_ = true;

    const int width_;
    const int height_;
    const PictureTurn turn_;
    std::vector<uint32_t> turned_;
    /// Rows that wait to be rotated. Several rows are rotated together, because this is faster than one after
    /// the other.
    std::vector<uint32_t> waiting_;
    std::vector<PictureTurn::Line> lines_;
};

} // namespace ambrel
