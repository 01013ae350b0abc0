#pragma once

#include "engine/display/PixelRect.h"
#include "engine/host/Geometry.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace ambrel {

class Bitmap;

/// A drawn text with the transparency of every pixel. It can be laid over any ground, at any size and faded,
/// and its edges stay as smooth as they were drawn. Only what is seen is drawn, at the size last asked for,
/// so that a text may be larger than any bitmap.
class TextPicture {
public:
    /// Draws the text with its top left at a place that may lie outside of the bitmap.
    using Painting = std::function<void(Bitmap& bitmap, int x, int y)>;
    struct Options {
        int overhang = 0;           ///< How far ink reaches above and below the text's own height.
        bool hasBackground = false; ///< Its edges are hard.

        friend bool operator==(const Options&, const Options&) = default;
    };

    TextPicture(int width, int height, Painting paint, const Options& options);
    TextPicture(int width, int height, Painting paint)
        : TextPicture(width, height, std::move(paint), Options()) {}

    const Options& GetOptions() const { return options_; }

    /// Fills the area; `alpha` is 255 for the whole text, less for a fading one.
    void DrawOnto(Bitmap& target, const Rect& area, int alpha);
    /// The same in one colour.
    void DrawShadowOnto(Bitmap& target, const Rect& area, const Colour& colour, int alpha);

private:
    struct Ink {
        int first;
        int end;
    };

    void Draw(Bitmap& target, const Rect& area, int alpha, const Colour* shadow);
    void Render(int width, int height, const PixelRect& part);
    void RenderTile(const PixelRect& tile);
    std::vector<uint8_t> DrawPiece(const PixelRect& piece) const;
    uint8_t* At(int x, int y) {
        return &pixels_[(size_t(y - part_.top) * part_.Width() + x - part_.left) * Channels];
    }

    static constexpr int Channels = 4;

    const int width_, height_;
    const Painting paint_;
    const Options options_;

    // The text at the size last asked for.
    int shownWidth_ = 0, shownHeight_ = 0;
    PixelRect part_; ///< Of that text.
    /// Blue, green, red and coverage, the colours multiplied by the coverage already.
    std::vector<uint8_t> pixels_;
    std::vector<Ink> ink_; ///< What is not empty of each row.
};

} // namespace ambrel
