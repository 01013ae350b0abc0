#include "engine/display/text/TextPicture.h"

#include "engine/display/Bitmap.h"
#include "engine/display/PixelOps.h"
#include "engine/display/PixelRows.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

/// Before a text is scaled, it is drawn in its original size in pieces of this width and height.
constexpr int PieceSize = 256;
/// If the scaled text has more pixels than this, only its visible part is kept in memory.
constexpr int64_t MostKept = 4 << 20;

/// Tells how a destination pixel is mixed: from the source pixels beginning with `first`, with one weight for
/// each.
struct Share {
    int first;
    std::vector<float> weights;
};

/// A range of source pixels in one direction. `end` is the pixel after the last one.
struct Extent {
    int first;
    int end;
    /// True if the edges of the text stay sharp. Otherwise, they fade into the transparent background.
    bool isHard;
};

/// Calculates for one direction how each pixel of a scaled text is mixed. Source pixels near its centre have
/// more weight. If the text is reduced, more source pixels are mixed, so that none is left out.
std::vector<Share> SharesOf(int from, int to, const Extent& extent, int first, int end) {
    std::vector<Share> shares;
    const float step = float(from) / float(to), reach = std::max(step, 1.0f);
    for (int i = first; i < end; i++) {
        const float centre = (float(i) + 0.5f) * step - 0.5f;
        Share share{0, {}};
        float whole = 0;
        for (int at = int(std::ceil(centre - reach)); float(at) <= centre + reach; at++) {
            const float weight = 1 - std::abs(float(at) - centre) / reach;
            const bool exists = at >= extent.first && at < extent.end;
            if (exists || !extent.isHard) whole += weight;
            if (!exists || weight <= 0) continue;
            if (share.weights.empty()) share.first = at;
            share.weights.push_back(weight);
        }
        for (float& weight : share.weights) weight /= whole;
        shares.push_back(std::move(share));
    }
    return shares;
}

/// Returns the range of source pixels from which these destination pixels are mixed.
Extent SourceOf(const std::vector<Share>& shares) {
    Extent source{INT32_MAX, INT32_MIN, false};
    for (const Share& share : shares) {
        if (share.weights.empty()) continue;
        source.first = std::min(source.first, share.first);
        source.end = std::max(source.end, share.first + int(share.weights.size()));
    }
    return source;
}

/// Draws the shape of a text row in a single colour, e.g. for a shadow. `pixels` contains the opacity.
void LayShape(const PixelFormat& format, uint8_t* row, uint32_t colour, const uint8_t* pixels, int count,
              int alpha) {
    constexpr int Channels = 4;
    std::vector<uint8_t> covers(count);
    for (int i = 0; i < count; i++)
        covers[i] =
            static_cast<uint8_t>(DividedBy255(static_cast<uint16_t>(pixels[i * Channels + 3] * alpha)));
    CallWithChannelType(format, [&]<typename PixelChannels>(const PixelChannels& channels) {
        using Pixel = typename PixelChannels::Pixel;
        const std::vector<Pixel> plain(count, PixelFromValue<Pixel>(colour));
        BlendRow(channels, reinterpret_cast<Pixel*>(row), plain.data(), covers.data(), count);
    });
}

} // namespace

/// Memory for drawing the pieces of a text. All pieces use it one after the other, because allocating it for
/// each piece would take longer than drawing.
struct TextPicture::PieceBuffers {
    Bitmap onBlack, onWhite;
    std::vector<uint8_t> pixels;
    std::vector<float> narrow;

    bool MakeRoom(int width, int height) {
        if (onWhite.GetWidth() >= width && onWhite.GetHeight() >= height) return true;
        const BitmapSettings settings{.width = std::max(width, onWhite.GetWidth()),
                                      .height = std::max(height, onWhite.GetHeight()),
                                      .depth = 32};
        return onBlack.Create(settings) && onWhite.Create(settings);
    }
};

TextPicture::TextPicture(int width, int height, Painting paint, const Options& options)
    : width_(std::max(width, 1)), height_(std::max(height, 1)), paint_(std::move(paint)), options_(options) {}

/// Draws a piece of the text and finds out the opacity of its pixels. To do this, draws it on black and on
/// white. Opaque pixels are equal on both. The more the other pixels differ, the more transparent they are.
/// Returns false if there is not enough memory.
bool TextPicture::DrawTransparentPiece(const PixelRect& piece, PieceBuffers& buffers) const {
    if (!buffers.MakeRoom(piece.Width(), piece.Height())) return false;
    Bitmap &onBlack = buffers.onBlack, &onWhite = buffers.onWhite;
    const Rect whole(0, 0, piece.Width(), piece.Height());
    for (Bitmap* ground : {&onBlack, &onWhite}) {
        const ClipGuard clip(*ground, whole);
        ground->FillRect(whole, ground == &onWhite ? Colour(255, 255, 255) : Colour(0, 0, 0));
        paint_(*ground, -piece.left, -piece.top);
    }

    const BitmapLock lockBlack(onBlack), lockWhite(onWhite);
    if (!lockBlack || !lockWhite) return false;
    buffers.pixels.resize(size_t(piece.Width()) * piece.Height() * Channels);
    uint8_t* out = buffers.pixels.data();
    for (int y = 0; y < piece.Height(); y++) {
        const uint8_t* black = onBlack.GetPixelAddress(0, y);
        const uint8_t* white = onWhite.GetPixelAddress(0, y);
        for (int x = 0; x < piece.Width(); x++, out += Channels, black += Channels, white += Channels) {
            std::copy_n(black, 3, out);
            out[3] = uint8_t(255 - (white[1] - black[1]));
        }
    }
    return true;
}

void TextPicture::RenderTile(const PixelRect& tile, PieceBuffers& buffers) {
    const bool isHard = options_.hasBackground;
    const std::vector<Share> columns =
        SharesOf(width_, shownWidth_, {0, width_, isHard}, tile.left, tile.right);
    const std::vector<Share> rows =
        SharesOf(height_, shownHeight_, {-options_.overhang, height_ + options_.overhang, isHard}, tile.top,
                 tile.bottom);
    const Extent across = SourceOf(columns), down = SourceOf(rows);
    const PixelRect piece{across.first, down.first, across.end, down.end};
    if (piece.IsEmpty() || !DrawTransparentPiece(piece, buffers)) return;
    const std::vector<uint8_t>& source = buffers.pixels;
    const size_t sourceRow = size_t(piece.Width()) * Channels, rowSize = size_t(tile.Width()) * Channels;
    if (shownWidth_ == width_ && shownHeight_ == height_) {
        for (int y = tile.top; y < tile.bottom; y++)
            std::copy_n(&source[(y - piece.top) * sourceRow], rowSize, At(tile.left, y));
        return;
    }

    std::vector<float>& narrow = buffers.narrow;
    narrow.assign(rowSize * piece.Height(), 0);
    for (int y = 0; y < piece.Height(); y++) {
        float* out = &narrow[y * rowSize];
        for (const Share& share : columns) {
            const uint8_t* from = &source[y * sourceRow] + ptrdiff_t(share.first - piece.left) * Channels;
            for (const float weight : share.weights)
                for (int c = 0; c < Channels; c++) out[c] += weight * float(*from++);
            out += Channels;
        }
    }
    std::vector<float> sum(rowSize);
    for (int y = tile.top; y < tile.bottom; y++) {
        const Share& share = rows[y - tile.top];
        std::fill(sum.begin(), sum.end(), 0.5f);
        for (size_t i = 0; i < share.weights.size(); i++) {
            const float* from = &narrow[(share.first - piece.top + i) * rowSize];
            const float weight = share.weights[i];
            for (size_t x = 0; x < rowSize; x++) sum[x] += weight * from[x];
        }
        uint8_t* out = At(tile.left, y);
        for (size_t x = 0; x < rowSize; x++) out[x] = uint8_t(std::min(sum[x], 255.0f));
    }
}

void TextPicture::Render(int width, int height, const PixelRect& part) {
    const PixelRect kept = RowsToKeep(width, height, part);
    std::vector<Row> rows(part.Height());
    for (int y = kept.top; y < kept.bottom; y++) rows[y - part.top] = std::move(RowAt(y));
    rows_ = std::move(rows);
    shownWidth_ = width;
    shownHeight_ = height;
    part_ = part;
    RenderRows(part.top, kept.top);
    RenderRows(kept.bottom, part.bottom);
}

/// Returns the rows that need not be drawn again for another part of the text. While a long text moves up or
/// down, these are most of its rows.
PixelRect TextPicture::RowsToKeep(int width, int height, const PixelRect& part) const {
    const bool isSameSize = width == shownWidth_ && height == shownHeight_;
    const bool hasSameColumns = part.left == part_.left && part.right == part_.right;
    const PixelRect kept = part_.Intersected(part);
    if (isSameSize && hasSameColumns && !options_.hasObjectTexture && !kept.IsEmpty()) return kept;
    return {part.left, part.top, part.right, part.top};
}

void TextPicture::RenderRows(int top, int bottom) {
    for (int y = top; y < bottom; y++) RowAt(y).pixels.resize(size_t(part_.Width()) * Channels);
    const auto tileSize = [](int shown, int own) {
        return std::max<int>(1, int64_t{PieceSize} * shown / own);
    };
    const int tileWidth = tileSize(shownWidth_, width_), tileHeight = tileSize(shownHeight_, height_);
    PieceBuffers buffers;
    for (int y = top; y < bottom; y += tileHeight)
        for (int x = part_.left; x < part_.right; x += tileWidth)
            RenderTile({x, y, std::min(x + tileWidth, part_.right), std::min(y + tileHeight, bottom)},
                       buffers);

    for (int y = top; y < bottom; y++) {
        int first = part_.left, end = part_.right;
        while (first < end && At(first, y)[3] == 0) first++;
        while (end > first && At(end - 1, y)[3] == 0) end--;
        RowAt(y).firstVisible = first;
        RowAt(y).endVisible = end;
    }
}

void TextPicture::DrawTextOnto(Bitmap& target, const Rect& area, int alpha) {
    Draw(target, area, alpha, nullptr);
}

void TextPicture::DrawTextShadowOnto(Bitmap& target, const Rect& area, const Colour& colour, int alpha) {
    Draw(target, area, alpha, &colour);
}

void TextPicture::Draw(Bitmap& target, const Rect& area, int alpha, const Colour* shadow) {
    const int left = RoundCoordinate(area.x), top = RoundCoordinate(area.y);
    const int width = RoundCoordinate(area.width), height = RoundCoordinate(area.height);
    if (width < 1 || height < 1) return;
    const int overhang = static_cast<int>((int64_t{options_.overhang} * height + height_ - 1) / height_);
    const PixelRect whole{0, -overhang, width, height + overhang};
    const PixelRect clip = target.GetClipPixels();
    const PixelRect seen =
        whole.Intersected({clip.left - left, clip.top - top, clip.right - left, clip.bottom - top});
    if (seen.IsEmpty()) return;
    if (options_.hasObjectTexture || width != shownWidth_ || height != shownHeight_ ||
        seen.Intersected(part_) != seen)
        Render(width, height, int64_t{whole.Width()} * whole.Height() <= MostKept ? whole : seen);

    const BitmapLock lock(target);
    if (!lock) return;
    const PixelFormat& format = target.GetPixelFormat();
    constexpr uint32_t Full = 255 * 255;
    const auto faded = static_cast<uint32_t>(alpha);
    std::vector<uint32_t> ground(seen.Width());
    for (int y = seen.top; y < seen.bottom; y++) {
        const int first = std::max(seen.left, RowAt(y).firstVisible);
        const int count = std::min(seen.right, RowAt(y).endVisible) - first;
        if (count <= 0) continue;
        uint8_t* row = target.GetPixelAddress(left + first, top + y);
        const uint8_t* from = At(first, y);
        if (shadow) {
            LayShape(format, row, format.ColourToPixel(*shadow), from, count, alpha);
            continue;
        }
        ReadRow(format, row, ground.data(), count);
        uint8_t* covers = target.GetPixelOpacityRow(top + y);
        if (covers) covers += left + first;
        for (int i = 0; i < count; i++, from += Channels) {
            if (from[3] == 0) continue; // skip empty pixels, because most pixels between letters are empty
            const int bare = covers ? 255 - covers[i] : 0;
            if (bare > 0) {
                const uint32_t covered = from[3] * faded / 255;
                covers[i] = static_cast<uint8_t>(covers[i] + bare * covered / 255);
            }
            // If the background is completely transparent here, store the colour of the text unchanged.
            if (bare == 255) {
                const auto own = [&](int channel) { return from[channel] * 255u / from[3] << (8 * channel); };
                ground[i] = own(0) | own(1) | own(2);
                continue;
            }
            const uint32_t below = ground[i], open = Full - from[3] * faded;
            const auto mixed = [&](int channel) {
                const uint32_t old = below >> (8 * channel) & 0xFF;
                return (from[channel] * 255u * faded + old * open + Full / 2) / Full << (8 * channel);
            };
            ground[i] = mixed(0) | mixed(1) | mixed(2);
        }
        WriteRow(format, row, ground.data(), count);
    }
}

} // namespace ambrel
