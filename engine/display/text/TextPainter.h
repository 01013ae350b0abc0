#pragma once

#include "engine/display/PixelRect.h"
#include "engine/display/text/TextLayout.h"

namespace ambrel {

struct TextPaint {
    const Colour* textColour = nullptr; ///< If set, all characters are drawn in this colour.
    /// Textures (pictures that fill letters) are stretched or repeated over this area. If it is empty, they
    /// fill the whole bitmap.
    PixelRect textureArea;
};

/// Draws a formatted text with its top left corner at (x, y), limited to the clip rectangle of the bitmap.
void DrawText(Bitmap& bitmap, int x, int y, const TextDocument& document, const TextLayout& layout,
              const TextPaint& paint = {});

} // namespace ambrel
