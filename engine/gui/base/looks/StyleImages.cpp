#include "engine/gui/base/looks/StyleImages.h"

#include "engine/display/Bank.h"
#include "engine/display/ScaledPicture.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/looks/StyleTable.h"

#include <algorithm>

namespace ambrel {

void StyleImage::Draw(Bitmap& target, const Rect& area, uint32_t mode, const BlitParams& params,
                      const FX* ownLook) const {
    const double width = placement.width * (relativeWidth ? area.width : 1);
    const Rect place(area.x + placement.x * (relativeX ? area.width : 1),
                     area.y + placement.y * (relativeY ? area.height : 1),
                     // If the width is negative, the element is narrower than the control by this number of
                     // pixels.
                     width < 0 ? area.width + width : width,
                     placement.height * (relativeHeight ? area.height : 1));
    if (!ownLook) ownLook = GetDefaultStyle(style::Window + STATE_SELECTED);
    switch (kind) {
    case Frame:
        if (ownLook) target.DrawFrame(place, ownLook->GetFrameStyle());
        break;
    case Picture:
        if (key) {
            BlitParams keyed = params;
            keyed.srcKey = *key;
            DrawPicture(target, place, mode | BLIT_SRCKEY, keyed);
        } else {
            DrawPicture(target, place, mode, params);
        }
        break;
    case ArrowUp:
    case ArrowDown:
    case ArrowLeft:
    case ArrowRight:
        if (ownLook) DrawArrow(target, area, ownLook->GetForeColour(), mode & BLIT_ALPHA, params);
        break;
    default: break;
    }
}

void StyleImage::DrawPicture(Bitmap& target, const Rect& place, uint32_t mode,
                             const BlitParams& params) const {
    if (bitmap) {
        target.Blit(*bitmap, {}, place, mode, params);
    } else if (!fileName.IsEmpty()) {
        if (const auto picture = VeltroGUI::loadBitmap(fileName))
            target.Blit(*picture, {}, place, mode, params);
    } else if (bank) {
        bank->BlitItem(target, row, column, std::trunc(place.x), std::trunc(place.y), std::trunc(place.width),
                       std::trunc(place.height), mode, params);
    }
}

/// Draws an arrow: a filled triangle in the centre of the area. Its sides have an angle of 45 degrees.
void StyleImage::DrawArrow(Bitmap& target, const Rect& area, const Colour& colour, uint32_t mode,
                           const BlitParams& params) const {
    const bool vertical = kind == ArrowUp || kind == ArrowDown;
    const bool tipFirst = kind == ArrowUp || kind == ArrowLeft;
    const int along = static_cast<int>(vertical ? area.height : area.width);
    const int across = static_cast<int>(vertical ? area.width : area.height);
    const int lines = std::min(along / 2, across / 3);
    if (lines < 2) return;

    const int start = (along - lines + (tipFirst ? 0 : 1)) / 2;
    const int middle = (across - 1) / 2;
    for (int i = 0; i < lines; ++i) {
        const int reach = tipFirst ? i : lines - 1 - i;
        const int length = 2 * reach + 1;
        const Rect line = vertical ? Rect(area.x + middle - reach, area.y + start + i, length, 1)
                                   : Rect(area.x + start + i, area.y + middle - reach, 1, length);
        target.FillRect(line, colour, mode, params);
    }
}

namespace {

void DrawStretched(Bitmap& target, const Bitmap& picture, const Rect& area, ScaledPicture& scaled) {
    const Rect whole(0, 0, picture.GetWidth(), picture.GetHeight());
    const PictureView view{whole, whole, RoundCoordinate(area.width), RoundCoordinate(area.height), {}};
    const Bitmap* copy = view.CanDrawPictureUnchanged()
                             ? nullptr
                             : scaled.Show(picture, view, {0, 0, view.width, view.height}, 0);
    target.Blit(copy ? *copy : picture, {}, area);
}

/// Draws the background picture of an object. `pitch` determines whether it is repeated or stretched.
void DrawBackground(Bitmap& target, const Bitmap& picture, const Rect& area, int pitch,
                    ScaledPicture& scaled) {
    const Rect whole(0, 0, picture.GetWidth(), picture.GetHeight());
    switch (pitch) {
    case 1: target.TileColumns(picture, whole, area); break;
    case 2: target.TileRows(picture, whole, area); break;
    case 3: target.TileRect(picture, whole, area); break;
    case 4:
    case 5: DrawStretched(target, picture, area, scaled); break;
    default: break;
    }
}

} // namespace

void StyleImageList::Draw(GObject& object, const Bitmap* background, ScaledPicture& scaled) const {
    const FX* look = object.GetFX();
    Bitmap* target = object.GetBitmap();
    Rect area(0, 0, object.GetWidth(), object.GetHeight());
    if (!target) {
        target = object.GetTargetBitmap();
        area = object.AreaInTargetBitmap();
    }
    if (!look || !target || RoundCoordinate(area.width) <= 0 || RoundCoordinate(area.height) <= 0) return;

    uint32_t mode = look->GetDrawingFlags();
    BlitParams params = look->GetBlitParams();
    if (object.GetState() == STATE_DISABLED) {
        mode |= BLIT_ALPHA;
        params.alpha = 128;
    }
    const BitmapLock lock(*target);
    const auto drawAll = [&](const std::vector<StyleImage>& elements) {
        for (const StyleImage& element : elements) {
            element.Draw(*target, area, mode, params, &element == &elements.front() ? look : element.look);
        }
    };
    if (!look->GetAlphaMap().IsEmpty()) {
        const Rect whole(std::trunc(area.x), std::trunc(area.y), area.width, area.height);
        if (background) DrawBackground(*target, *background, whole, look->GetAlphaMapPitch(), scaled);
    } else if (typeImages && images.empty()) {
        drawAll(*typeImages);
    }
    drawAll(images);
}

} // namespace ambrel
