#include "engine/display/PictureWriter.h"

#include "engine/display/PixelRows.h"

namespace ambrel {

namespace {

int LastPixelOn(int place, int size, int pictureSize) {
    return static_cast<int>(((place + int64_t(1)) * pictureSize - 1) / size);
}

} // namespace

PictureWriter::PictureWriter(Bitmap& bitmap, int width, int height) : bitmap_(bitmap), height_(height) {
    if (width == bitmap.GetWidth()) return;
    for (int x = 0; x < bitmap.GetWidth(); ++x) columns_.push_back(LastPixelOn(x, bitmap.GetWidth(), width));
    scaled_.resize(columns_.size());
}

void PictureWriter::WriteRow(int y, const uint32_t* rgb) {
    if (!columns_.empty()) {
        for (size_t x = 0; x < columns_.size(); ++x) scaled_[x] = rgb[columns_[x]];
        rgb = scaled_.data();
    }
    const int height = bitmap_.GetHeight();
    for (int to = static_cast<int>(int64_t(y) * height / height_); to < height; ++to) {
        const int from = LastPixelOn(to, height, height_);
        if (from > y) return;
        if (from == y)
            ambrel::WriteRow(bitmap_.GetPixelFormat(), bitmap_.GetPixelAddress(0, to), rgb, bitmap_.GetWidth());
    }
}

} // namespace ambrel
