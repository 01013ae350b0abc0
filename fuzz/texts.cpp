#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"

using namespace ambrel;

/// Parses a text with markup. It must stay the same after writing and parsing it again, and it must be
/// possible to draw it.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const WString text = WString::FromUtf8({reinterpret_cast<const char*>(data), size});
    const TextDocument document = ConvertTextToGlyphs(text, StartStyle());
    if (document.IsEmpty()) return 0;
    if (ConvertTextToGlyphs(GetFormattedString(document), StartStyle()) != document) std::abort();
    StripFormatCodes(text);
    for (const TextLine& line : document.lines)
        for (const TextGlyph& glyph : line.glyphs)
            if (glyph.style->font->Size() > 60) return 0; // skip large letters, which only take time
    Bitmap bitmap;
    bitmap.Create({.width = 64, .height = 48, .depth = 32});
    bitmap.Text(2, 2, text);
    FontList::FreeAll();
    return 0;
}
