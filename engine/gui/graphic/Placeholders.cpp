#include "engine/gui/graphic/Placeholders.h"

#include "engine/display/Bitmap.h"
#include "engine/display/text/TextLayout.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/TagList.h"
#include "engine/host/Files.h"

namespace ambrel {

MediaSwitches mediaSwitches;

WString FileNameAsMarkup(const WString& name) {
    return MarkupOfPlainText(ShownFileName(name));
}

namespace {

constexpr const char* Face = "Tahoma";
constexpr int FaceSize = 14;
constexpr int Margin = 4;
constexpr int LineHeight = 20;

int WidthOf(const WString& line) {
    int width = 0, height = 0;
    MeasureFormattedText(line, width, height, Face, FaceSize);
    return width;
}

/// Breaks a line between its words, so that each part fits where it can. A file that does not loses its
/// folder.
std::vector<WString> BrokenToFit(WString line, int room) {
    const size_t folder = line.View().find_last_of(u"/\\");
    if (folder != WString::npos && WidthOf(line) > room) line = line.Substring(folder + 1);
    std::vector<WString> parts;
    std::u16string part;
    const std::u16string text = line.Units();
    for (size_t start = 0, end = 0; end != text.npos; start = end + 1) {
        end = text.find(u' ', start);
        const std::u16string word = text.substr(start, end == text.npos ? end : end - start);
        const std::u16string longer = start == 0 ? word : part + u' ' + word;
        if (start != 0 && WidthOf(longer) > room) {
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

std::vector<WString> FitPlaceholder(std::span<const WString> lines, const Bitmap& bitmap) {
    const size_t room = (bitmap.GetHeight() + Margin) / LineHeight;
    std::vector<WString> fitted;
    size_t heading = 0;
    for (size_t i = 0; i < lines.size(); ++i) {
        const std::vector<WString> parts = BrokenToFit(lines[i], bitmap.GetWidth() - 2 * Margin);
        if (i == 0) heading = parts.size();
        if (i == 1 && heading + parts.size() > room) fitted.clear();
        fitted.insert(fitted.end(), parts.begin(), parts.end());
    }
    return fitted;
}

void DrawPlaceholderText(Bitmap& bitmap, const std::vector<WString>& lines) {
    constexpr int cell = 6;
    const Rect whole(0, 0, bitmap.GetWidth(), bitmap.GetHeight());
    bitmap.FillChequered(whole, cell, cell, Colour(128, 128, 0), Colour(0, 0, 0));
    int y = Margin;
    for (const WString& line : FitPlaceholder(lines, bitmap)) {
        bitmap.Text(Margin, y, "|CFFFFFF" + line, Face, FaceSize);
        y += LineHeight;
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
