#pragma once

#include "engine/display/PixelRect.h"
#include "engine/display/text/TextLayout.h"

namespace ambrel {

struct TextPaint {
    const Colour* textColour = nullptr; ///< If set, all characters are drawn in this colour.
    /// Area that is filled with the textures of letters. Empty for the whole bitmap.
    PixelRect textureArea;
};

/// Draws a formatted text with its top left corner at (x, y), limited to the clip rectangle of the bitmap.
void DrawText(Bitmap& bitmap, int x, int y, const TextDocument& document, const TextLayout& layout,
              const TextPaint& paint = {});

} // namespace ambrel
