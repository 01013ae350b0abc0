#pragma once

#include "engine/display/PixelRect.h"
#include "engine/host/Geometry.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace ambrel {

class Bitmap;

/// A text with a transparent background. It can be drawn on any picture, in any size, and partly transparent.
/// If it is large, only its visible part is calculated, so it may be larger than any bitmap.
class TextPicture {
public:
    /// Function that draws the text with its top left corner at (x, y), which may be outside the bitmap.
    using Painting = std::function<void(Bitmap& bitmap, int x, int y)>;
    struct Options {
        /// Number of pixels by which letters may extend beyond the top and bottom of the text.
        int overhang = 0;
        bool hasBackground = false; ///< True if the text has a background colour. Then its edges are sharp.
        /// True if letters are filled with the picture of an object in the scene. This picture may change at
        /// any time, e.g. if it is a film.
        bool hasObjectTexture = false;

        friend bool operator==(const Options&, const Options&) = default;
    };

    TextPicture(int width, int height, Painting paint, const Options& options);
    TextPicture(int width, int height, Painting paint)
        : TextPicture(width, height, std::move(paint), Options()) {}

    const Options& GetDrawingOptions() const { return options_; }

    /// Draws the text, scaled to `area`. `alpha` is the opacity from 0 to 255.
    void DrawTextOnto(Bitmap& target, const Rect& area, int alpha);
    /// Draws the text like DrawTextOnto, but all pixels have the given colour. Used for shadows.
    void DrawTextShadowOnto(Bitmap& target, const Rect& area, const Colour& colour, int alpha);

private:
    /// A row of the scaled text.
    struct Row {
        /// One byte each for blue, green, red and opacity. Colours are multiplied by the opacity.
        std::vector<uint8_t> pixels;
        int firstVisible = 0, endVisible = 0; ///< Range that contains all visible pixels.
    };

    struct PieceBuffers;

    void Draw(Bitmap& target, const Rect& area, int alpha, const Colour* shadow);
    void Render(int width, int height, const PixelRect& part);
    PixelRect RowsToKeep(int width, int height, const PixelRect& part) const;
    void RenderRows(int top, int bottom);
    void RenderTile(const PixelRect& tile, PieceBuffers& buffers);
    bool DrawTransparentPiece(const PixelRect& piece, PieceBuffers& buffers) const;
    Row& RowAt(int y) { return rows_[y - part_.top]; }
    uint8_t* At(int x, int y) { return &RowAt(y).pixels[size_t(x - part_.left) * Channels]; }

    static constexpr int Channels = 4;

    const int width_, height_;
    const Painting paint_;
    const Options options_;

    // Size at which the text was drawn last.
    int shownWidth_ = 0, shownHeight_ = 0;
    PixelRect part_; ///< Part of the scaled text that `rows_` contains.
    std::vector<Row> rows_;
};

} // namespace ambrel
