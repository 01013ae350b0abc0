#include "engine/display/PixelRows.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <future>
#include <new>
#include <thread>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

uint32_t Load24(const uint8_t* p) {
    return p[0] | p[1] << 8 | p[2] << 16;
}

uint32_t SwapRedBlue(uint32_t rgb) {
    return (rgb & 0x00FF00) | (rgb & 0xFF) << 16 | (rgb >> 16 & 0xFF);
}

/// Table for scaling a picture in one direction. For each destination pixel, it tells which source pixels are
/// covered, and how much of each.
class Coverage {
public:
    Coverage(int from, int to, int first, int end) {
        const double ratio = static_cast<double>(from) / to;
        for (int i = first; i < end; ++i) {
            const double left = i * ratio;
            const double right = std::min<double>(from, (i + 1) * ratio);
            const int begin = std::min(static_cast<int>(left), from - 1);
            const int last = std::clamp(static_cast<int>(std::ceil(right)), begin + 1, from);
            parts_.push_back({begin, last, weights_.size()});
            for (int s = begin; s < last; ++s)
                weights_.push_back(static_cast<float>(
                    std::max(0.0, std::min<double>(right, s + 1) - std::max<double>(left, s)) /
                    (right - left)));
        }
    }

    struct Part {
        int begin;
        int end;
        size_t weights;
    };
    const std::vector<Part>& Parts() const { return parts_; }
    const float* Weights(const Part& part) const { return weights_.data() + part.weights; }

private:
    std::vector<Part> parts_;
    std::vector<float> weights_;
};

using Sum = std::array<float, 4>;

/// Converts a whole row of pixels at once, so that the compiler can use vector instructions.
void Widen(const std::vector<uint32_t>& rgb, std::vector<Sum>& wide) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(rgb.data());
    float* out = wide.data()->data();
    for (size_t i = 0; i < wide.size() * 4; ++i) out[i] = bytes[i];
}

void AverageAcross(const Coverage& columns, const Sum* wide, Sum* out) {
    for (const auto& part : columns.Parts()) {
        const float* weight = columns.Weights(part);
        Sum sum = {};
        for (int x = part.begin; x < part.end; ++x, ++weight)
            for (int c = 0; c < 4; ++c) sum[c] += *weight * wide[x][c];
        *out++ = sum;
    }
}

void AveragePart(const Averaging& sizes, const PixelRect& part, const RowReader& read,
                 const RowWriter& write) {
    const Coverage columns(sizes.fromWidth, sizes.toWidth, part.left, part.right);
    const Coverage rows(sizes.fromHeight, sizes.toHeight, part.top, part.bottom);
    std::vector<uint32_t> pixels(std::max(sizes.fromWidth, part.Width()));
    std::vector<Sum> wide(sizes.fromWidth);
    std::vector<Sum> across(part.Width());
    std::vector<Sum> total(part.Width());
    int acrossRow = -1;
    for (int i = 0; i < part.Height(); ++i) {
        const auto& share = rows.Parts()[i];
        const float* weight = rows.Weights(share);
        std::fill(total.begin(), total.end(), Sum{0.5f, 0.5f, 0.5f, 0.5f});
        for (int y = share.begin; y < share.end; ++y, ++weight) {
            if (y != acrossRow) {
                read(y, pixels.data());
                if (sizes.isSeeThrough) MultiplyColoursByOpacity(pixels.data(), sizes.fromWidth);
                Widen(pixels, wide);
                AverageAcross(columns, wide.data(), across.data());
                acrossRow = y;
            }
            for (size_t x = 0; x < total.size(); ++x)
                for (int c = 0; c < 4; ++c) total[x][c] += *weight * across[x][c];
        }
        if (sizes.isSeeThrough) {
            for (Sum& sum : total) {
                const float whole = sum[3] < 1 ? 0 : 255 / sum[3];
                for (int c = 0; c < 3; ++c) sum[c] = std::min(sum[c] * whole, 255.0f);
            }
        }
        for (size_t x = 0; x < total.size(); ++x)
            pixels[x] = static_cast<uint32_t>(total[x][0]) | static_cast<uint32_t>(total[x][1]) << 8 |
                        static_cast<uint32_t>(total[x][2]) << 16 | static_cast<uint32_t>(total[x][3]) << 24;
        write(part.top + i, pixels.data());
    }
}

} // namespace

void ProcessRowsInParallel(const PixelRect& area, int64_t pixels,
                           const std::function<void(const PixelRect&)>& make) {
    constexpr int64_t PixelsForEach = 2'000'000;
    const auto threads =
        std::min<int64_t>({pixels / PixelsForEach, std::thread::hardware_concurrency(), area.Height()});
    std::vector<std::pair<PixelRect, std::future<void>>> others;
    PixelRect part = area;
    for (int64_t i = 1; i < threads; ++i) {
        part.bottom = static_cast<int>(area.top + area.Height() * i / threads);
        // If no thread can be started, std::async calls `make` later on this thread, when get() is called.
        others.emplace_back(part, std::async(make, part));
        part.top = part.bottom;
    }
    part.bottom = area.bottom;
    make(part);
    for (auto& [rows, made] : others) {
        try {
            made.get();
        } catch (const std::bad_alloc&) {
            // There was not enough memory on the other thread. Try again on this one, because only this
            // thread may free unneeded pictures.
            make(rows);
        }
    }
}

void AverageRows(const Averaging& sizes, const RowReader& read, const RowWriter& write) {
    ProcessRowsInParallel(sizes.part, int64_t{sizes.fromWidth} * sizes.fromHeight,
                          [&](const PixelRect& part) { AveragePart(sizes, part, read, write); });
}

void MultiplyColoursByOpacity(uint32_t* pixels, int count) {
    for (int i = 0; i < count; ++i) {
        const uint32_t pixel = pixels[i], covered = pixel >> 24;
        if (covered == 255) continue;
        const auto weighed = [&](int shift) { return (pixel >> shift & 0xFF) * covered / 255 << shift; };
        pixels[i] = covered << 24 | weighed(16) | weighed(8) | weighed(0);
    }
}

void DivideColoursByOpacity(uint32_t* pixels, int count) {
    for (int i = 0; i < count; ++i) {
        const uint32_t pixel = pixels[i], covered = pixel >> 24;
        if (covered == 0 || covered == 255) continue;
        const auto whole = [&](int shift) {
            return std::min(((pixel >> shift & 0xFF) * 255 + covered / 2) / covered, 255u) << shift;
        };
        pixels[i] = covered << 24 | whole(16) | whole(8) | whole(0);
    }
}

void FadeOpacityByMap(uint8_t* coverage, const uint8_t* map, int count, int level, bool isHard) {
    if (isHard) {
        for (int i = 0; i < count; ++i) coverage[i] = map[i] > level ? coverage[i] : 0;
        return;
    }
    for (int i = 0; i < count; ++i) {
        const int weighed = coverage[i] * std::clamp(map[i] + level, 0, 255) + 128;
        coverage[i] = static_cast<uint8_t>((weighed + (weighed >> 8)) >> 8);
    }
}

void ReadRow(const PixelFormat& format, const uint8_t* pixels, uint32_t* rgb, int count) {
    switch (format.bytesPerPixel) {
    case 1:
        for (int i = 0; i < count; ++i) rgb[i] = pixels[i] * 0x010101u;
        return;
    case 2:
        for (int i = 0; i < count; ++i) {
            const uint32_t pixel = pixels[2 * i] | pixels[2 * i + 1] << 8;
            rgb[i] = (((pixel & format.redMask) >> format.redShift) << (24 - format.redBits)) |
                     (((pixel & format.greenMask) >> format.greenShift) << (16 - format.greenBits)) |
                     (((pixel & format.blueMask) >> format.blueShift) << (8 - format.blueBits));
        }
        return;
    case 3:
        for (int i = 0; i < count; ++i) rgb[i] = Load24(pixels + 3 * i);
        break;
    default:
        for (int i = 0; i < count; ++i) rgb[i] = Load24(pixels + 4 * i);
        break;
    }
    if (!format.IsBlueFirst()) std::transform(rgb, rgb + count, rgb, SwapRedBlue);
}

void WriteRow(const PixelFormat& format, uint8_t* pixels, const uint32_t* rgb, int count) {
    switch (format.bytesPerPixel) {
    case 1:
        for (int i = 0; i < count; ++i)
            pixels[i] =
                static_cast<uint8_t>(((rgb[i] >> 16 & 0xFF) + (rgb[i] >> 8 & 0xFF) + (rgb[i] & 0xFF)) / 3);
        return;
    case 2: {
        auto* out = reinterpret_cast<uint16_t*>(pixels);
        if (format.GetFormatCode() == 1) {
            for (int i = 0; i < count; ++i)
                out[i] = static_cast<uint16_t>((rgb[i] >> 8 & 0xF800) | (rgb[i] >> 5 & 0x07E0) |
                                               (rgb[i] >> 3 & 0x001F));
        } else {
            for (int i = 0; i < count; ++i)
                out[i] = static_cast<uint16_t>(format.ColourToPixel(Colour::FromArgb(rgb[i])));
        }
        return;
    }
    default: break;
    }
    const int size = format.bytesPerPixel;
    if (size == 4 && format.IsBlueFirst()) {
        auto* out = reinterpret_cast<uint32_t*>(pixels);
        for (int i = 0; i < count; ++i) out[i] = (out[i] & 0xFF000000) | (rgb[i] & 0xFFFFFF);
        return;
    }
    for (int i = 0; i < count; ++i, pixels += size) {
        const uint32_t value = format.IsBlueFirst() ? rgb[i] : SwapRedBlue(rgb[i]);
        pixels[0] = static_cast<uint8_t>(value);
        pixels[1] = static_cast<uint8_t>(value >> 8);
        pixels[2] = static_cast<uint8_t>(value >> 16);
    }
}

void ConvertArea(Surface& dest, const PixelRect& destArea, const PixelRect& clip, const Surface& source,
                 const PixelRect& sourceArea, bool smooth, const Coverages& coverages) {
    const PixelRect area = destArea.Intersected(clip);
    if (area.IsEmpty() || sourceArea.IsEmpty()) return;
    const int width = sourceArea.Width();
    const int height = sourceArea.Height();
    if (smooth && (destArea.Width() != width || destArea.Height() != height)) {
        const PixelRect part = {area.left - destArea.left, area.top - destArea.top,
                                area.right - destArea.left, area.bottom - destArea.top};
        const bool isSeeThrough = coverages.source != nullptr;
        const auto read = [&](int y, uint32_t* row) {
            const int at = sourceArea.top + y;
            ReadRow(source.format, source.Row(at) + sourceArea.left * source.format.bytesPerPixel, row,
                    width);
            if (!isSeeThrough) return;
            const uint8_t* coverage = coverages.source->Row(at) + sourceArea.left;
            for (int x = 0; x < width; ++x) row[x] |= uint32_t{coverage[x]} << 24;
        };
        const auto write = [&](int y, const uint32_t* row) {
            const int at = destArea.top + y;
            WriteRow(dest.format, dest.Row(at) + area.left * dest.format.bytesPerPixel, row, area.Width());
            if (!isSeeThrough) return;
            uint8_t* coverage = coverages.dest->Row(at) + area.left;
            for (int x = 0; x < area.Width(); ++x) coverage[x] = static_cast<uint8_t>(row[x] >> 24);
        };
        AverageRows({width, height, destArea.Width(), destArea.Height(), part, isSeeThrough}, read, write);
        return;
    }
    if (coverages.dest) ConvertArea(*coverages.dest, destArea, clip, *coverages.source, sourceArea, false);
    const auto placeOf = [](int to, int from, int size) {
        return static_cast<int>(int64_t(to) * from / size);
    };
    std::vector<int> columns;
    if (destArea.Width() != width)
        for (int x = area.left; x < area.right; ++x)
            columns.push_back(placeOf(x - destArea.left, width, destArea.Width()));
    std::vector<uint32_t> whole(width);
    std::vector<uint32_t> picked(columns.size());
    const uint32_t* rgb = columns.empty() ? whole.data() + area.left - destArea.left : picked.data();
    int wholeRow = -1;
    for (int y = area.top; y < area.bottom; ++y) {
        const int row = placeOf(y - destArea.top, height, destArea.Height());
        if (row != wholeRow) {
            ReadRow(source.format,
                    source.Row(sourceArea.top + row) + sourceArea.left * source.format.bytesPerPixel,
                    whole.data(), width);
            for (size_t i = 0; i < columns.size(); ++i) picked[i] = whole[columns[i]];
            wholeRow = row;
        }
        WriteRow(dest.format, dest.Row(y) + area.left * dest.format.bytesPerPixel, rgb, area.Width());
    }
}

} // namespace ambrel
