#include "engine/display/PictureWriter.h"

#include "engine/display/PixelRows.h"

#include <algorithm>

namespace ambrel {

namespace {

std::vector<int> Places(int size, int pictureSize, PictureWriter::Keep keep) {
    std::vector<int> places(size);
    // Steps of 1/256 pixel, as pictures of a fixed size have always been scaled.
    const int64_t step = int64_t(pictureSize) * 256 / size;
    for (int64_t i = 0; i < size; ++i)
        places[i] = static_cast<int>(keep == PictureWriter::Keep::First ? i * step / 256
                                                                        : ((i + 1) * pictureSize - 1) / size);
    return places;
}

} // namespace

PictureWriter::PictureWriter(Bitmap& bitmap, int width, int height, Keep keep)
    : bitmap_(bitmap), rows_(Places(bitmap.GetHeight(), height, keep)) {
    if (width != bitmap.GetWidth()) columns_ = Places(bitmap.GetWidth(), width, keep);
    scaled_.resize(columns_.size());
}

void PictureWriter::WriteRow(int y, const uint32_t* rgb) {
    const auto [first, end] = std::equal_range(rows_.begin(), rows_.end(), y);
    if (first == end) return;
    if (!columns_.empty()) {
        for (size_t x = 0; x < columns_.size(); ++x) scaled_[x] = rgb[columns_[x]];
        rgb = scaled_.data();
    }
    for (auto row = first; row != end; ++row)
        ambrel::WriteRow(bitmap_.GetPixelFormat(),
                         bitmap_.GetPixelAddress(0, static_cast<int>(row - rows_.begin())), rgb,
                         bitmap_.GetWidth());
}

} // namespace ambrel
