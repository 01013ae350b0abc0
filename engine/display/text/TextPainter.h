#pragma once

#include "engine/display/text/TextLayout.h"

namespace ambrel {

/// How the half-covered pixels at the rim of the letters are treated.
enum class TextEdges {
    Blend, ///< With what the bitmap holds.
    Skip,  ///< Left out: for a text whose background will be cut away by its colour key.
    Only,  ///< Nothing else: completes a text drawn with Skip, once it lies on its final background.
};

struct TextPaint {
    TextEdges edges = TextEdges::Blend;
    int edgeAlpha = 255;                ///< Of small text on a fading host.
    const Colour* textColour = nullptr; ///< In place of every character's own.
};

/// Draws a laid-out document with its top left at (x, y), clipped to the bitmap's clip rectangle.
void DrawText(Bitmap& bitmap, int x, int y, const TextDocument& document, const TextLayout& layout,
              const TextPaint& paint = {});

} // namespace ambrel
