#include "engine/gui/graphic/Placeholders.h"

#include "engine/display/Bitmap.h"
#include "engine/display/SmoothStretch.h"
#include "engine/display/text/TextLayout.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/files/Files.h"

#include <algorithm>

namespace ambrel {

MediaSwitches mediaSwitches;

WString FileNameAsMarkup(const WString& name) {
    return PlainTextToMarkup(PathOrNameForDisplay(name));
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

/// Breaks a line between words, so that each part fits into `room` pixels. If the line contains a file path
/// and is too long, the folder is omitted.
std::vector<WString> BrokenToFit(WString line, int room) {
    const size_t folder = line.View().find_last_of(u"/\\");
    if (folder != WString::npos && WidthOf(line) > room) line = line.Substring(folder + 1);
    std::vector<WString> parts;
    std::u16string part;
    const std::u16string text = line.Utf16Text();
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

std::vector<WString> WrapPlaceholderText(std::span<const WString> lines, const Bitmap& bitmap) {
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
    for (const WString& line : WrapPlaceholderText(lines, bitmap)) {
        bitmap.Text(Margin, y, "|CFFFFFF" + line, Face, FaceSize);
        y += LineHeight;
    }
}

namespace {

const Colour Paper(227, 236, 248), Edge(169, 194, 228), Ink(47, 91, 156);

void DrawDashes(Bitmap& bitmap) {
    constexpr int inset = 9, thickness = 3, dash = 14, gap = 9;
    const int right = bitmap.GetWidth() - inset, bottom = bitmap.GetHeight() - inset;
    for (int x = inset; x < right; x += dash + gap)
        for (const int y : {inset, bottom - thickness})
            bitmap.FillRect(Rect(x, y, std::min(dash, right - x), thickness), Edge);
    for (int y = inset; y < bottom; y += dash + gap)
        for (const int x : {inset, right - thickness})
            bitmap.FillRect(Rect(x, y, thickness, std::min(dash, bottom - y)), Edge);
}

/// Draws a symbol for a film: a film strip with a play button.
void DrawFilmSign(Bitmap& bitmap, const Rect& area) {
    constexpr int unit = 16, width = 15 * unit, height = 10 * unit;
    Bitmap sign;
    if (!sign.Create({.width = width, .height = height})) return;
    sign.FillRect(Rect(0, 0, width, height), Ink);
    for (int x = unit; x < width; x += 2 * unit)
        for (const int y : {unit / 2, height - unit * 3 / 2}) sign.FillRect(Rect(x, y, unit, unit), Paper);
    constexpr int left = 6 * unit, length = 4 * unit;
    for (int x = 0; x < length; ++x) {
        const int half = (length - x) * 5 / 8;
        sign.FillRect(Rect(left + x, height / 2 - half, 1, 2 * half), Paper);
    }
    StretchSmoothly(bitmap, area, sign);
}

/// Draws the picture for a canvas of the usual size.
void DrawUsualNoFilmPicture(Bitmap& bitmap) {
    const int width = bitmap.GetWidth(), height = bitmap.GetHeight();
    bitmap.FillRect(Rect(0, 0, width, height), Paper);
    DrawDashes(bitmap);
    const std::vector<WString> lines = WrapPlaceholderText(
        std::vector<WString>{"A place for your film", "Right click, Tools, Change Media"}, bitmap);
    const int textHeight = static_cast<int>(lines.size()) * LineHeight;
    const int signHeight = std::min({(height - textHeight) / 2, width / 3, 120});
    const bool hasSign = signHeight >= LineHeight;
    int y = (height - textHeight - (hasSign ? signHeight + LineHeight : 0)) / 2;
    if (hasSign) {
        const int signWidth = signHeight * 3 / 2;
        DrawFilmSign(bitmap, Rect((width - signWidth) / 2, y, signWidth, signHeight));
        y += signHeight + LineHeight;
    }
    for (const WString& line : lines) {
        bitmap.Text((width - WidthOf(line)) / 2, y, "|C1F3B6A" + line, Face, FaceSize);
        y += LineHeight;
    }
}

} // namespace

void DrawNoFilmPicture(Bitmap& bitmap) {
    // On a large canvas, the letters would be too small, so enlarge the whole picture.
    const double scale = ScaleForCanvas(vscreen.canvasWidth, vscreen.canvasHeight);
    Bitmap usual;
    if (scale == 1 || !usual.Create({.width = static_cast<int>(bitmap.GetWidth() / scale),
                                     .height = static_cast<int>(bitmap.GetHeight() / scale)}))
        return DrawUsualNoFilmPicture(bitmap);
    DrawUsualNoFilmPicture(usual);
    StretchSmoothly(bitmap, {}, usual);
}

void MakeControlBackgroundTransparent(Bitmap& bitmap) {
    bitmap.SetPixelOpacityEnabled(true);
    const BitmapLock lock(bitmap);
    if (!lock || !bitmap.HasPixelOpacity()) return;
    const uint32_t key = bitmap.ColourToPixel(TransparentControlColour);
    for (int y = 0; y < bitmap.GetHeight(); ++y) {
        uint8_t* coverage = bitmap.GetPixelOpacityRow(y);
        for (int x = 0; x < bitmap.GetWidth(); ++x) {
            const bool isNothing = bitmap.GetPixel(x, y) == key;
            coverage[x] = isNothing ? 0 : 255;
            if (isNothing) bitmap.SetPixelColour(x, y, Colour(0, 0, 0));
        }
    }
}

} // namespace ambrel
