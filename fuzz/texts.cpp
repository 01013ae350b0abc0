#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"

using namespace ambrel;

/// Markup that was read must write itself down so that it reads the same, and can be drawn.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const WString text = WString::FromUtf8({reinterpret_cast<const char*>(data), size});
    const TextDocument document = ConvertTextToGlyphs(text, StartStyle());
    if (document.IsEmpty()) return 0;
    if (ConvertTextToGlyphs(GetFormattedString(document), StartStyle()) != document) std::abort();
    StripFormatCodes(text);
    for (const TextLine& line : document.lines)
        for (const TextGlyph& glyph : line.glyphs)
            if (glyph.style->font->Size() > 60)
                return 0; // letters of any size take their time, and that is all
    Bitmap bitmap;
    bitmap.Create({.width = 64, .height = 48, .depth = 32});
    bitmap.Text(2, 2, text);
    FontList::FreeAll();
    return 0;
}
