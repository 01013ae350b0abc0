#pragma once

#include "engine/display/PixelRect.h"
#include "engine/display/text/TextLayout.h"

namespace ambrel {

struct TextPaint {
    const Colour* textColour = nullptr; ///< In place of every character's own.
    /// What textures stretch over and repeat from; empty for the whole bitmap.
    PixelRect textureArea;
};

/// Draws a laid-out document with its top left at (x, y), clipped to the bitmap's clip rectangle.
void DrawText(Bitmap& bitmap, int x, int y, const TextDocument& document, const TextLayout& layout,
              const TextPaint& paint = {});

} // namespace ambrel
