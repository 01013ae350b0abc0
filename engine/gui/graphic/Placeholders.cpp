#include "engine/gui/graphic/Placeholders.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/host/Files.h"

namespace ambrel {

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

} // namespace ambrel
