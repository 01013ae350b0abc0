#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace ambrel {

class Bitmap;

/// A drawn text with the transparency of every pixel. It can be laid over any ground, at any size and faded,
/// and its edges stay as smooth as they were drawn.
class TextPicture {
public:
    /// `draw` draws the text at (0, 0) of a bitmap of that size.
    TextPicture(int width, int height, const std::function<void(Bitmap&)>& draw);

    /// Fills the area; `alpha` is 255 for the whole text, less for a fading one.
    void DrawOnto(Bitmap& target, const Rect& area, int alpha) const;

private:
    /// Blue, green, red and coverage, the colours multiplied by the coverage already.
    struct Pixels {
        int width = 0;
        int height = 0;
        std::vector<uint8_t> bytes;
    };
    static Pixels Scaled(const Pixels& from, int width, int height);

    Pixels original_;
    mutable Pixels scaled_; ///< At the size last asked for.
};

} // namespace ambrel
