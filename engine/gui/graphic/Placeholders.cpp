#include "engine/gui/graphic/Placeholders.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/TextLayout.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/TagList.h"
#include "engine/host/Files.h"

namespace ambrel {

MediaSwitches mediaSwitches;

WString FileNameAsMarkup(const WString& name) {
    const bool hasDrive = name.Length() > 1 && name[1] == u':';
    return MarkupOfPlainText(hasDrive ? name : ShownPath(name));
}

namespace {

constexpr const char* Face = "Tahoma";
constexpr int FaceSize = 14;

/// Breaks a line between its words, so that each part fits where it can.
std::vector<WString> BrokenToFit(const WString& line, int room) {
    std::vector<WString> parts;
    std::u16string part;
    const std::u16string text = line.Units();
    for (size_t start = 0, end = 0; end != text.npos; start = end + 1) {
        end = text.find(u' ', start);
        const std::u16string word = text.substr(start, end == text.npos ? end : end - start);
        const std::u16string longer = start == 0 ? word : part + u' ' + word;
        int width = 0, height = 0;
        MeasureFormattedText(WString(longer), width, height, Face, FaceSize);
        if (start != 0 && width > room) {
            parts.emplace_back(part);
            part = word;
        } else {
            part = longer;
        }
    }
    parts.emplace_back(part);
    return parts;
}

} // namespace

void DrawPlaceholderText(Bitmap& bitmap, const std::vector<WString>& lines) {
    constexpr int cell = 6;
    constexpr int margin = 4;
    constexpr int lineHeight = 20;
    const Rect whole(0, 0, bitmap.GetWidth(), bitmap.GetHeight());
    bitmap.FillChequered(whole, cell, cell, Colour(128, 128, 0), Colour(0, 0, 0));
    int y = margin;
    for (const WString& line : lines) {
        for (const WString& part : BrokenToFit(line, bitmap.GetWidth() - 2 * margin)) {
            bitmap.Text(margin, y, "|CFFFFFF" + part, Face, FaceSize);
            y += lineHeight;
        }
    }
}

void CutOutGadget(Bitmap& bitmap) {
    bitmap.SetCoverage(true);
    const BitmapLock lock(bitmap);
    if (!lock || !bitmap.HasCoverage()) return;
    const uint32_t key = bitmap.ColourToPixel(GadgetKey);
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
