#include "engine/display/text/TranslucentDrawing.h"

#include <cstring>

namespace ambrel {

TranslucentDrawing::TranslucentDrawing(Bitmap& bitmap, const Rect& area, int alpha)
    : bitmap_(bitmap), alpha_(alpha) {
    const int x = int(area.x), y = int(area.y);
    area_ = bitmap.GetClipPixels().Intersected({x, y, x + int(area.width), y + int(area.height)});
    if (area_.IsEmpty()) return;
    if (!before_.Create(
            {.width = area_.Width(), .height = area_.Height(), .depth = bitmap.GetBitsPerPixel()}))
        return;
    before_.Blit(bitmap, Rect(area_.left, area_.top, area_.Width(), area_.Height()));
}

TranslucentDrawing::~TranslucentDrawing() {
    if (!before_.HasSurface()) return;
    const BitmapLock lock(bitmap_), lockBefore(before_, true);
    if (!lock || !lockBefore) return;
    const int size = bitmap_.GetBytesPerPixel();
    const auto mixed = [this](int old, int now) { return old + (now - old) * alpha_ / 255; };
    for (int y = 0; y < area_.Height(); y++) {
        const uint8_t* old = before_.GetPixelAddress(0, y);
        const uint8_t* now = bitmap_.GetPixelAddress(area_.left, area_.top + y);
        for (int x = 0; x < area_.Width(); x++, old += size, now += size) {
            if (std::memcmp(old, now, size) == 0) continue;
            const Colour a = before_.GetPixelColour(x, y);
            const Colour b = bitmap_.GetPixelColour(area_.left + x, area_.top + y);
            bitmap_.SetPixelColour(
                area_.left + x, area_.top + y,
                Colour(mixed(a.Red(), b.Red()), mixed(a.Green(), b.Green()), mixed(a.Blue(), b.Blue())));
        }
    }
}

} // namespace ambrel
