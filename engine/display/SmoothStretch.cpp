#include "engine/display/SmoothStretch.h"

#include "engine/display/Bitmap.h"
#include "engine/display/PixelOps.h"
#include "engine/display/PixelRows.h"

#include <cmath>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

/// Table for scaling a picture in one direction. For each destination pixel, it contains the source pixels
/// from which it is mixed, and their weights out of 256. All destination pixels use the same number of source
/// pixels.
class Mixture {
public:
    /// Calculates the weights for scaling `from` source pixels to `to` destination pixels. Only the
    /// destination pixels from `first` to `end` are needed.
    Mixture(int from, int to, int first, int end, int groups) {
        const double ratio = static_cast<double>(from) / to;
        // If the picture is enlarged, mix two neighbouring pixels. If it is reduced, mix all source pixels
        // that a destination pixel covers.
        count_ = ratio <= 1 ? 2 : static_cast<int>(std::ceil(ratio)) + 1;
        count_ = (count_ + groups - 1) / groups * groups;
        if (count_ > from) return;
        for (int i = first; i < end; ++i) {
            const double middle = (i + 0.5) * ratio, half = std::max(ratio, 1.0) / 2;
            const double left = std::clamp<double>(middle - half, 0, from - 2 * half);
            const int start = std::min(static_cast<int>(left), from - count_);
            starts_.push_back(start);
            int given = 0;
            for (int k = 1; k <= count_; ++k) {
                const double covered = std::clamp((start + k - left) / (2 * half), 0.0, 1.0);
                const int sum = static_cast<int>(std::lround(covered * 256));
                weights_.push_back(static_cast<uint16_t>(sum - given));
                given = sum;
            }
        }
    }

    /// False if the source is so small that it does not even have enough pixels for a single destination
    /// pixel.
    bool IsPossible() const { return !starts_.empty(); }
    int Count() const { return count_; }
    int Start(int i) const { return starts_[i]; }
    const uint16_t* Weights(int i) const { return &weights_[static_cast<size_t>(i) * count_]; }

private:
    int count_;
    std::vector<int> starts_;
    std::vector<uint16_t> weights_;
};

constexpr uint16_t Rounding = 128;

/// Scales rows of pixels horizontally.
class Columns {
public:
    explicit Columns(const Mixture& mixture, int width) : mixture_(mixture), width_(width) {
        const int pairs = mixture.Count() / 2;
        for (int x = 0; x < width; x += 2)
            for (int pair = 0; pair < pairs; ++pair) {
                Block both{};
                for (int i = 0; i < 8; ++i) {
                    const int at = std::min(x + i / 4, width - 1);
                    both[i] = mixture.Weights(at)[2 * pair + i / 2 % 2];
                }
                weights_.push_back(both);
            }
    }

    void Mix(const uint32_t* from, uint32_t* to) const {
        typedef uint64_t Halves __attribute__((vector_size(16)));
        const int pairs = mixture_.Count() / 2;
        const Block* weights = weights_.data();
        for (int x = 0; x < width_; x += 2) {
            const uint32_t* a = from + mixture_.Start(x);
            const uint32_t* b = from + mixture_.Start(std::min(x + 1, width_ - 1));
            Block low{}, high{};
            for (int pair = 0; pair < pairs; ++pair, a += 2, b += 2, ++weights) {
                Halves pixels;
                std::memcpy(&pixels, a, 8);
                std::memcpy(reinterpret_cast<char*>(&pixels) + 8, b, 8);
                const Block each = reinterpret_cast<Block>(pixels);
                low += (each & 0xFF) * *weights;
                high += (each >> 8) * *weights;
            }
            low += reinterpret_cast<Block>(reinterpret_cast<Halves>(low) >> 32) + Rounding;
            high += reinterpret_cast<Block>(reinterpret_cast<Halves>(high) >> 32) + Rounding;
            const Halves mixed = reinterpret_cast<Halves>((low >> 8) | (high & 0xFF00));
            to[x] = static_cast<uint32_t>(mixed[0]);
            if (x + 1 < width_) to[x + 1] = static_cast<uint32_t>(mixed[1]);
        }
    }

private:
    const Mixture& mixture_;
    const int width_;
    std::vector<Block> weights_;
};

/// Stores source rows that are already scaled horizontally. Neighbouring destination rows are mixed from the
/// same source rows, which then need not be scaled again.
class StretchedRows {
public:
    StretchedRows(const Columns* columns, int width, int count)
        : columns_(columns), numbers_(count, -1), rows_(count, std::vector<uint32_t>(columns ? width : 0)) {}

    const uint32_t* Get(const uint8_t* row, int number) {
        const auto* pixels = reinterpret_cast<const uint32_t*>(row);
        if (!columns_) return pixels;
        const size_t place = number % rows_.size();
        if (std::exchange(numbers_[place], number) != number) columns_->Mix(pixels, rows_[place].data());
        return rows_[place].data();
    }

private:
    const Columns* columns_;
    std::vector<int> numbers_;
    std::vector<std::vector<uint32_t>> rows_;
};

void MixRows(const std::vector<const uint32_t*>& rows, const uint16_t* weights, uint32_t* to, int width) {
    constexpr int Group = 4;
    const auto mix = [&](int x) {
        Block low = Block{} + Rounding, high = low;
        for (size_t i = 0; i < rows.size(); ++i) {
            const Block each = LoadBlock(rows[i] + x);
            low += (each & 0xFF) * weights[i];
            high += (each >> 8) * weights[i];
        }
        StoreBlock(to + x, (low >> 8) | (high & 0xFF00));
    };
    for (int x = 0; x + Group <= width; x += Group) mix(x);
    // Pixels are calculated in groups. If the last ones do not fill a group, calculate some of the previous
    // pixels again.
    if (width % Group != 0) mix(width - Group);
}

PixelRect PixelsOf(const Rect& area, const Bitmap& bitmap) {
    if (IsUnset(area.width)) return {0, 0, bitmap.GetWidth(), bitmap.GetHeight()};
    const int x = RoundCoordinate(area.x), y = RoundCoordinate(area.y);
    return {x, y, x + RoundCoordinate(area.width), y + RoundCoordinate(area.height)};
}

} // namespace

void StretchSmoothly(Bitmap& dest, const Rect& destArea, Bitmap& source, const Rect& sourceArea) {
    const PixelRect to = PixelsOf(destArea, dest);
    const PixelRect from =
        PixelsOf(sourceArea, source).Intersected({0, 0, source.GetWidth(), source.GetHeight()});
    const PixelRect drawn = to.Intersected(dest.GetClipPixels());
    const BitmapLock lock(dest), sourceLock(source);
    if (drawn.IsEmpty() || from.IsEmpty() || !lock || !sourceLock) return;

    // Smallest width for this fast method, because it calculates four pixels at a time.
    constexpr int Least = 4;
    const Mixture across(from.Width(), to.Width(), drawn.left - to.left, drawn.right - to.left, 2);
    const Mixture down(from.Height(), to.Height(), drawn.top - to.top, drawn.bottom - to.top, 1);
    const bool isUsual = dest.GetBytesPerPixel() == 4 && !source.HasPixelOpacity() &&
                         !dest.HasPixelOpacity() &&
                         dest.GetPixelFormat().HasSameLayout(source.GetPixelFormat());
    if (!isUsual || drawn.Width() < Least || !across.IsPossible() || !down.IsPossible()) {
        dest.CopyConverted(source, sourceArea, destArea, true);
        return;
    }
    const Columns columns(across, drawn.Width());
    const bool keepsWidth = from.Width() == to.Width();
    const int left = from.left + (keepsWidth ? drawn.left - to.left : 0);
    const int64_t pixels = int64_t{drawn.Width()} * drawn.Height() + int64_t{from.Width()} * from.Height();
    // Makes the picture count as four times as large, so that more threads share the work. Each frame of a
    // film must be finished quickly.
    constexpr int64_t Haste = 4;
    ProcessRowsInParallel(drawn, pixels * Haste, [&](const PixelRect& part) {
        StretchedRows rows(keepsWidth ? nullptr : &columns, drawn.Width(), down.Count());
        std::vector<const uint32_t*> taken(down.Count());
        for (int y = part.top; y < part.bottom; ++y) {
            const int row = y - drawn.top, start = down.Start(row);
            for (int i = 0; i < down.Count(); ++i)
                taken[i] = rows.Get(source.GetPixelAddress(left, from.top + start + i), start + i);
            MixRows(taken, down.Weights(row),
                    reinterpret_cast<uint32_t*>(dest.GetPixelAddress(drawn.left, y)), drawn.Width());
        }
    });
}

} // namespace ambrel
