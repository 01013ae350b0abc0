#include "engine/display/Blits.h"

#include "engine/display/PixelOps.h"
#include "engine/display/SourceRows.h"

#include <algorithm>

namespace ambrel {

namespace {

template <typename Pixel>
Pixel* PixelsAt(Surface& surface, int x, int y) {
    return reinterpret_cast<Pixel*>(surface.Row(y)) + x;
}
template <typename Pixel>
const Pixel* PixelsAt(const Surface& surface, int x, int y) {
    return reinterpret_cast<const Pixel*>(surface.Row(y)) + x;
}

/// Calls `compose` for each pixel of the destination area. It calculates the new pixel from the pixels of
/// source and destination.
template <typename Pixel, typename Compose>
void ComposeArea(Surface& dest, const Surface& source, const BlitAreas& areas, const uint32_t* keyValue,
                 Compose&& compose, bool endToEnd = false) {
    const Pixel key = PixelFromValue<Pixel>(keyValue ? *keyValue : 0);
    SourceRows<Pixel> rows(source, areas, endToEnd);
    for (int y = areas.dest.top; y < areas.dest.bottom; ++y)
        ComposeRow<Pixel>(PixelsAt<Pixel>(dest, areas.dest.left, y), rows.Next(), areas.dest.Width(),
                          keyValue ? &key : nullptr, compose);
}

template <typename Pixel>
void CopyRows(Surface& dest, const Surface& source, const BlitAreas& areas) {
    const auto [to, from] = areas;
    const size_t bytes = to.Width() * sizeof(Pixel);
    // If an area is moved down within the same bitmap, copy its last row first. Otherwise, rows would be
    // overwritten before they are copied.
    const bool upwards = &dest == &source && to.top > from.top;
    for (int i = 0; i < to.Height(); ++i) {
        const int row = upwards ? to.Height() - 1 - i : i;
        std::memmove(PixelsAt<Pixel>(dest, to.left, to.top + row),
                     PixelsAt<Pixel>(source, from.left, from.top + row), bytes);
    }
}

} // namespace

void FillArea(Surface& dest, const PixelRect& area, uint32_t value) {
    if (area.IsEmpty()) return;
    CallWithPixelType(dest.format.bytesPerPixel, [&]<typename Pixel>(Pixel) {
        const Pixel pixel = PixelFromValue<Pixel>(value);
        const Pixel* first = PixelsAt<Pixel>(dest, area.left, area.top);
        std::fill_n(PixelsAt<Pixel>(dest, area.left, area.top), area.Width(), pixel);
        for (int y = area.top + 1; y < area.bottom; ++y)
            std::memcpy(PixelsAt<Pixel>(dest, area.left, y), first, area.Width() * sizeof(Pixel));
    });
}

void FillWithOpacity(Surface& dest, const PixelRect& area, uint32_t pixel, int alpha) {
    if (area.IsEmpty()) return;
    CallWithChannelType(dest.format, [&]<typename Channels>(const Channels& channels) {
        using Pixel = typename Channels::Pixel;
        const Plain<Pixel> plain(pixel);
        ComposeArea<Pixel>(dest, dest, {area, area}, nullptr, [&](Block, Block to, int at) {
            return channels.MixPixelBlocks(plain.At(at), to, alpha);
        });
    });
}

void ReplacePixels(Surface& dest, const PixelRect& area, uint32_t oldPixel, uint32_t newPixel) {
    if (area.IsEmpty()) return;
    CallWithPixelType(dest.format.bytesPerPixel, [&]<typename Pixel>(Pixel) {
        for (int y = area.top; y < area.bottom; ++y) {
            Pixel* row = PixelsAt<Pixel>(dest, area.left, y);
            std::replace(row, row + area.Width(), PixelFromValue<Pixel>(oldPixel),
                         PixelFromValue<Pixel>(newPixel));
        }
    });
}

void BlitCopy(Surface& dest, const Surface& source, const BlitAreas& areas) {
    CallWithPixelType(dest.format.bytesPerPixel, [&]<typename Pixel>(Pixel) {
        if (areas.dest.Width() == areas.source.Width() && areas.dest.Height() == areas.source.Height()) {
            CopyRows<Pixel>(dest, source, areas);
            return;
        }
        SourceRows<Pixel> rows(source, areas);
        for (int y = areas.dest.top; y < areas.dest.bottom; ++y)
            std::memcpy(PixelsAt<Pixel>(dest, areas.dest.left, y), rows.Next(),
                        areas.dest.Width() * sizeof(Pixel));
    });
}

void BlitSrcKey(Surface& dest, const Surface& source, const BlitAreas& areas, uint32_t key) {
    CallWithPixelType(dest.format.bytesPerPixel, [&]<typename Pixel>(Pixel) {
        ComposeArea<Pixel>(
            dest, source, areas, &key, [](Block from, Block, int) { return from; }, true);
    });
}

void BlitAlpha(Surface& dest, const Surface& source, const BlitAreas& areas, int alpha, const uint32_t* key) {
    CallWithChannelType(dest.format, [&]<typename Channels>(const Channels& channels) {
        ComposeArea<typename Channels::Pixel>(dest, source, areas, key, [&](Block from, Block to, int) {
            return channels.MixPixelBlocks(from, to, alpha);
        });
    });
}

void BlitShadowSrcKey(Surface& dest, const Surface& source, const BlitAreas& areas, uint32_t key,
                      uint32_t shadow) {
    CallWithPixelType(dest.format.bytesPerPixel, [&]<typename Pixel>(Pixel) {
        const Plain<Pixel> plain(shadow);
        ComposeArea<Pixel>(dest, source, areas, &key, [&](Block, Block, int at) { return plain.At(at); });
    });
}

void BlitShadowSrcKeyAlpha(Surface& dest, const Surface& source, const BlitAreas& areas, int alpha,
                           uint32_t key, uint32_t shadow) {
    CallWithChannelType(dest.format, [&]<typename Channels>(const Channels& channels) {
        using Pixel = typename Channels::Pixel;
        const Plain<Pixel> plain(shadow);
        ComposeArea<Pixel>(dest, source, areas, &key, [&](Block, Block to, int at) {
            return channels.MixPixelBlocks(plain.At(at), to, alpha);
        });
    });
}

void BlitWithOpacity(Surface& dest, const Surface& source, const Surface& coverage, const BlitAreas& areas,
                     int alpha, const uint32_t* key, const uint32_t* shadow) {
    CallWithChannelType(dest.format, [&]<typename Channels>(const Channels& channels) {
        using Pixel = typename Channels::Pixel;
        const int count = areas.dest.Width();
        SourceRows<Pixel> rows(source, areas);
        SourceRows<uint8_t> covers(coverage, areas);
        std::vector<uint8_t> weights(count);
        std::vector<Pixel> plain(shadow ? count : 0, PixelFromValue<Pixel>(shadow ? *shadow : 0));
        const Pixel keyPixel = PixelFromValue<Pixel>(key ? *key : 0);
        for (int y = areas.dest.top; y < areas.dest.bottom; ++y) {
            const Pixel* from = rows.Next();
            const uint8_t* weight = covers.Next();
            if (key || alpha != 255) {
                for (int i = 0; i < count; ++i)
                    weights[i] = static_cast<uint8_t>(DividedBy255(weight[i] * alpha));
                if (key)
                    for (int i = 0; i < count; ++i) weights[i] = from[i] == keyPixel ? 0 : weights[i];
                weight = weights.data();
            }
            BlendRow(channels, PixelsAt<Pixel>(dest, areas.dest.left, y), shadow ? plain.data() : from,
                     weight, count);
        }
    });
}

void BlitAlphaMapThreshold(Surface& dest, const Surface& source, const Surface& map, const PixelRect& area,
                           int level, uint32_t hiddenValue, bool keepVisible) {
    CallWithChannelType(dest.format, [&]<typename Channels>(const Channels&) {
        using Pixel = typename Channels::Pixel;
        constexpr bool ThreeBytes = sizeof(Pixel) == 3;
        const Pixel hidden = PixelFromValue<Pixel>(hiddenValue);
        // The source is visible where `map` has at least this brightness.
        const int least = ThreeBytes ? level : level + 1;
        for (int y = area.top; y < area.bottom; ++y) {
            const uint8_t* m = map.Row(y) + area.left;
            const Pixel* from = PixelsAt<Pixel>(source, area.left, y);
            Pixel* to = PixelsAt<Pixel>(dest, area.left, y);
            for (int i = 0; i < area.Width(); ++i) {
                Pixel shown = from[i];
                if constexpr (ThreeBytes)
                    shown.byte[1] |= keepVisible && shown.byte[1] == 0;
                else
                    shown |= keepVisible && shown == 0;
                to[i] = m[i] >= least ? shown : hidden;
            }
        }
    });
}

void BlitAlphaMapBackdrop(Surface& dest, const Surface& source, const Surface* coverage,
                          const Surface& backdrop, const Surface& map, const BlitAreas& areas, int level,
                          const uint32_t* key) {
    const PixelRect& area = areas.dest;
    CallWithChannelType(dest.format, [&]<typename Channels>(const Channels& channels) {
        using Pixel = typename Channels::Pixel;
        constexpr int Piece = 512;
        uint8_t weights[Piece];
        for (int y = area.top; y < area.bottom; ++y) {
            const Pixel* behind =
                PixelsAt<Pixel>(backdrop, areas.source.left, areas.source.top + y - area.top);
            for (int x = area.left; x < area.right; x += Piece) {
                const int count = std::min(Piece, area.right - x);
                const Pixel* from = PixelsAt<Pixel>(source, x, y);
                const uint8_t* m = map.Row(y) + x;
                for (int i = 0; i < count; ++i)
                    weights[i] = static_cast<uint8_t>(std::clamp(m[i] + level, 0, 255));
                if (coverage) {
                    const uint8_t* covers = coverage->Row(y) + x;
                    for (int i = 0; i < count; ++i)
                        weights[i] = static_cast<uint8_t>(DividedBy255(weights[i] * covers[i]));
                }
                if (key) {
                    const Pixel keyPixel = PixelFromValue<Pixel>(*key);
                    for (int i = 0; i < count; ++i) weights[i] = from[i] == keyPixel ? 0 : weights[i];
                }
                MixRow(channels, PixelsAt<Pixel>(dest, x, y), from, behind + x - area.left, weights, count);
            }
        }
    });
}

} // namespace ambrel
