#include "engine/display/files/PictureWriter.h"

#include "engine/display/PixelRows.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

std::vector<int> Places(int size, int pictureSize, PictureWriter::Keep keep) {
    std::vector<int> places(size);
    // Round positions to 1/256 pixel. Existing presentations rely on exactly this result.
    const int64_t step = int64_t(pictureSize) * 256 / size;
    for (int64_t i = 0; i < size; ++i)
        places[i] = static_cast<int>(keep == PictureWriter::Keep::First ? i * step / 256
                                                                        : ((i + 1) * pictureSize - 1) / size);
    return places;
}

} // namespace

PictureWriter::PictureWriter(Bitmap& bitmap, int width, int height, Keep keep, FourthByte fourth,
                             const PictureTurn& turn)
    : bitmap_(bitmap), width_(width), height_(height), turn_(turn) {
    if (turn.SwapsWidthAndHeight()) std::swap(width, height);
    if (!turn.LeavesPictureUnchanged()) turned_.resize(size_t(width) * height);
    rows_ = Places(bitmap.GetHeight(), height, keep);
    if (width != bitmap.GetWidth()) columns_ = Places(bitmap.GetWidth(), width, keep);
    scaled_.resize(columns_.size());
    bitmap.SetPixelOpacityEnabled(false);
    bitmap.SetPixelOpacityEnabled(fourth == FourthByte::Coverage);
}

PictureWriter::~PictureWriter() {
    RotateCollectedRows();
    const int width = turn_.SwapsWidthAndHeight() ? height_ : width_;
    for (size_t at = 0; at < turned_.size(); at += width)
        WriteUnrotatedRow(static_cast<int>(at / width), &turned_[at]);
    if (isOpaque_) bitmap_.SetPixelOpacityEnabled(false);
}

void PictureWriter::WriteRow(int y, const uint32_t* rgb) {
    if (turn_.LeavesPictureUnchanged()) return WriteUnrotatedRow(y, rgb);
    constexpr size_t Together = 16;
    waiting_.insert(waiting_.end(), rgb, rgb + width_);
    lines_.push_back(turn_.LineInUprightPicture(y, width_, height_));
    if (lines_.size() == Together) RotateCollectedRows();
}

void PictureWriter::RotateCollectedRows() {
    for (int x = 0; x < width_; ++x)
        for (size_t i = 0; i < lines_.size(); ++i)
            turned_[lines_[i].start + x * lines_[i].step] = waiting_[i * width_ + x];
    waiting_.clear();
    lines_.clear();
}

void PictureWriter::WriteUnrotatedRow(int y, const uint32_t* rgb) {
    const auto [first, end] = std::equal_range(rows_.begin(), rows_.end(), y);
    if (first == end) return;
    if (!columns_.empty()) {
        for (size_t x = 0; x < columns_.size(); ++x) scaled_[x] = rgb[columns_[x]];
        rgb = scaled_.data();
    }
    for (auto row = first; row != end; ++row) {
        const int at = static_cast<int>(row - rows_.begin());
        ambrel::WriteRow(bitmap_.GetPixelFormat(), bitmap_.GetPixelAddress(0, at), rgb, bitmap_.GetWidth());
        uint8_t* coverage = bitmap_.GetPixelOpacityRow(at);
        if (!coverage) continue;
        uint32_t all = UINT32_MAX;
        for (int x = 0; x < bitmap_.GetWidth(); ++x) {
            coverage[x] = static_cast<uint8_t>(rgb[x] >> 24);
            all &= rgb[x];
        }
        isOpaque_ = isOpaque_ && all >> 24 == 255;
    }
}

} // namespace ambrel
