#include "engine/display/Blits.h"

#include "engine/display/PixelOps.h"
#include "engine/display/SourceRows.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Rows are worked on in pieces that stay in the processor's nearest cache.
constexpr int Piece = 512;

template <typename Pixel>
Pixel* PixelsAt(Surface& surface, int x, int y) {
    return reinterpret_cast<Pixel*>(surface.Row(y)) + x;
}
template <typename Pixel>
const Pixel* PixelsAt(const Surface& surface, int x, int y) {
    return reinterpret_cast<const Pixel*>(surface.Row(y)) + x;
}

/// Calls run(destination, source, count) for every piece of every row.
template <typename Pixel, typename Run>
void ForPieces(Surface& dest, const Surface& source, const BlitAreas& areas, bool endToEnd, Run&& run) {
    SourceRows<Pixel> rows(source, areas, endToEnd);
    for (int y = areas.dest.top; y < areas.dest.bottom; ++y) {
        const Pixel* from = rows.Next();
        Pixel* to = PixelsAt<Pixel>(dest, areas.dest.left, y);
        for (int x = 0; x < areas.dest.Width(); x += Piece)
            run(to + x, from + x, std::min(Piece, areas.dest.Width() - x));
    }
}

template <typename Pixel, typename Run>
void ForPieces(Surface& dest, const PixelRect& area, Run&& run) {
    for (int y = area.top; y < area.bottom; ++y) {
        Pixel* to = PixelsAt<Pixel>(dest, area.left, y);
        for (int x = 0; x < area.Width(); x += Piece) run(to + x, std::min(Piece, area.Width() - x));
    }
}

/// A row of one colour.
template <typename Pixel>
struct PlainPiece {
    explicit PlainPiece(uint32_t value) { std::fill_n(pixels, Piece, PixelFromValue<Pixel>(value)); }
    Pixel pixels[Piece];
};

template <typename Pixel>
void CopyRows(Surface& dest, const Surface& source, const BlitAreas& areas) {
    const auto [to, from] = areas;
    const size_t bytes = to.Width() * sizeof(Pixel);
    // A bitmap may be scrolled within itself.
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
    WithPixelType(dest.format.bytesPerPixel, [&]<typename Pixel>(Pixel) {
        const Pixel pixel = PixelFromValue<Pixel>(value);
        const Pixel* first = PixelsAt<Pixel>(dest, area.left, area.top);
        std::fill_n(PixelsAt<Pixel>(dest, area.left, area.top), area.Width(), pixel);
        for (int y = area.top + 1; y < area.bottom; ++y)
            std::memcpy(PixelsAt<Pixel>(dest, area.left, y), first, area.Width() * sizeof(Pixel));
    });
}

void BlendFill(Surface& dest, const PixelRect& area, uint32_t pixel, int alpha) {
    WithChannels(dest.format, [&]<typename Channels>(const Channels& channels) {
        using Pixel = typename Channels::Pixel;
        const PlainPiece<Pixel> plain(pixel);
        ForPieces<Pixel>(dest, area,
                         [&](Pixel* to, int count) { channels.Mix(to, plain.pixels, to, alpha, count); });
    });
}

void ReplacePixels(Surface& dest, const PixelRect& area, uint32_t oldPixel, uint32_t newPixel) {
    WithPixelType(dest.format.bytesPerPixel, [&]<typename Pixel>(Pixel) {
        const PlainPiece<Pixel> plain(newPixel);
        ForPieces<Pixel>(dest, area, [&](Pixel* to, int count) {
            SelectRow(to, to, PixelFromValue<Pixel>(oldPixel), to, plain.pixels, count);
        });
    });
}

void BlitCopy(Surface& dest, const Surface& source, const BlitAreas& areas) {
    WithPixelType(dest.format.bytesPerPixel, [&]<typename Pixel>(Pixel) {
        if (areas.dest.Width() == areas.source.Width() && areas.dest.Height() == areas.source.Height()) {
            CopyRows<Pixel>(dest, source, areas);
            return;
        }
        ForPieces<Pixel>(dest, source, areas, false, [](Pixel* to, const Pixel* from, int count) {
            std::memcpy(to, from, count * sizeof(Pixel));
        });
    });
}

void BlitSrcKey(Surface& dest, const Surface& source, const BlitAreas& areas, uint32_t key) {
    WithPixelType(dest.format.bytesPerPixel, [&]<typename Pixel>(Pixel) {
        ForPieces<Pixel>(dest, source, areas, true, [&](Pixel* to, const Pixel* from, int count) {
            SelectRow(to, from, PixelFromValue<Pixel>(key), from, to, count);
        });
    });
}

void BlitAlpha(Surface& dest, const Surface& source, const BlitAreas& areas, int alpha) {
    WithChannels(dest.format, [&]<typename Channels>(const Channels& channels) {
        using Pixel = typename Channels::Pixel;
        ForPieces<Pixel>(dest, source, areas, false, [&](Pixel* to, const Pixel* from, int count) {
            channels.Mix(to, from, to, alpha, count);
        });
    });
}

void BlitSrcKeyAlpha(Surface& dest, const Surface& source, const BlitAreas& areas, int alpha, uint32_t key) {
    WithChannels(dest.format, [&]<typename Channels>(const Channels& channels) {
        using Pixel = typename Channels::Pixel;
        Pixel mixed[Piece];
        ForPieces<Pixel>(dest, source, areas, false, [&](Pixel* to, const Pixel* from, int count) {
            channels.Mix(mixed, from, to, alpha, count);
            SelectRow(to, from, PixelFromValue<Pixel>(key), mixed, to, count);
        });
    });
}

void BlitShadowSrcKey(Surface& dest, const Surface& source, const BlitAreas& areas, uint32_t key,
                      uint32_t shadow) {
    WithChannels(dest.format, [&]<typename Channels>(const Channels&) {
        using Pixel = typename Channels::Pixel;
        const PlainPiece<Pixel> plain(shadow);
        ForPieces<Pixel>(dest, source, areas, false, [&](Pixel* to, const Pixel* from, int count) {
            SelectRow(to, from, PixelFromValue<Pixel>(key), plain.pixels, to, count);
        });
    });
}

void BlitShadowSrcKeyAlpha(Surface& dest, const Surface& source, const BlitAreas& areas, int alpha,
                           uint32_t key, uint32_t shadow) {
    WithChannels(dest.format, [&]<typename Channels>(const Channels& channels) {
        using Pixel = typename Channels::Pixel;
        const PlainPiece<Pixel> plain(shadow);
        Pixel mixed[Piece];
        ForPieces<Pixel>(dest, source, areas, false, [&](Pixel* to, const Pixel* from, int count) {
            channels.Mix(mixed, plain.pixels, to, alpha, count);
            SelectRow(to, from, PixelFromValue<Pixel>(key), mixed, to, count);
        });
    });
}

void BlitAlphaMapThreshold(Surface& dest, const Surface& source, const Surface& map, const PixelRect& area,
                           int level, uint32_t hiddenValue, bool keepVisible) {
    WithChannels(dest.format, [&]<typename Channels>(const Channels&) {
        using Pixel = typename Channels::Pixel;
        constexpr bool ThreeBytes = sizeof(Pixel) == 3;
        const Pixel hidden = PixelFromValue<Pixel>(hiddenValue);
        // 24-bit pictures show a pixel of the very level, the others do not.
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

void BlitAlphaMapBackdrop(Surface& dest, const Surface& source, const Surface& backdrop, const Surface& map,
                          const BlitAreas& areas, int level, const uint32_t* key) {
    const PixelRect& area = areas.dest;
    WithChannels(dest.format, [&]<typename Channels>(const Channels& channels) {
        using Pixel = typename Channels::Pixel;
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
                if (key) {
                    const Pixel keyPixel = PixelFromValue<Pixel>(*key);
                    for (int i = 0; i < count; ++i) weights[i] = from[i] == keyPixel ? 0 : weights[i];
                }
                channels.MixEach(PixelsAt<Pixel>(dest, x, y), from, behind + x - area.left, weights, count);
            }
        }
    });
}

} // namespace ambrel
