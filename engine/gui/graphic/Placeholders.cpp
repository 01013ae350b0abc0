#include "engine/gui/graphic/Placeholders.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/host/Files.h"

namespace ambrel {

MediaSwitches mediaSwitches;

WString FileNameAsMarkup(const WString& name) {
    const bool hasDrive = name.Length() > 1 && name[1] == u':';
    return MarkupOfPlainText(hasDrive ? name : ShownPath(name));
}

void DrawPlaceholderText(Bitmap& bitmap, const std::vector<WString>& lines) {
    constexpr int cell = 6;
    constexpr int lineHeight = 20;
    const Rect whole(0, 0, bitmap.GetWidth(), bitmap.GetHeight());
    bitmap.FillChequered(whole, cell, cell, Colour(128, 128, 0), Colour(0, 0, 0));
    int y = 4;
    for (const WString& line : lines) {
        bitmap.Text(4, y, "|CFFFFFF" + line, "Tahoma", 14);
        y += lineHeight;
    }
}

void CutOutGadget(Bitmap& bitmap) {
    bitmap.SetCoverage(true);
    const BitmapLock lock(bitmap);
    if (!lock || !bitmap.HasCoverage()) return;
    const uint32_t key = bitmap.ColourToPixel(Colour(255, 0, 255));
    for (int y = 0; y < bitmap.GetHeight(); ++y) {
        uint8_t* coverage = bitmap.GetCoverageRow(y);
        for (int x = 0; x < bitmap.GetWidth(); ++x) {
            const bool isNothing = bitmap.GetPixel(x, y) == key;
            coverage[x] = isNothing ? 0 : 255;
            if (isNothing) bitmap.SetPixelColour(x, y, Colour(0, 0, 0));
        }
    }
}

} // namespace ambrel
