#include "engine/gui/base/StyleImages.h"

#include "engine/display/Bank.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/Preferences.h"

namespace ambrel {

void StyleImage::Draw(Bitmap& target, const Rect& area, uint32_t mode, const BlitParams& params,
                      const FX* ownLook) const {
    const Rect place(area.x + placement.x * (relativeX ? area.width : 1),
                     area.y + placement.y * (relativeY ? area.height : 1),
                     placement.width * (relativeWidth ? area.width : 1),
                     placement.height * (relativeHeight ? area.height : 1));
    if (!ownLook) ownLook = GetDefaultStyle(3);
    switch (kind) {
    case Frame:
    case GradientFrame:
        if (ownLook) {
            FrameStyle style = ownLook->GetFrameStyle();
            if (kind == GradientFrame) style.type |= FRM_GRADIENT;
            target.DrawFrame(place, style);
        }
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
        if (ownLook) DrawArrow(target, area, ownLook->GetForeColour());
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

/// A solid triangle of lines one pixel thick: from its tip, every second line is two pixels longer (up and
/// down), or every line one pixel (left and right). The margin keeps it off small gadgets' frames.
void StyleImage::DrawArrow(Bitmap& target, const Rect& area, const Colour& colour) const {
    const int width = static_cast<int>(area.width);
    const int height = static_cast<int>(area.height);
    const int margin = width < 10 || height < 10 ? 3 : width < 12 || height < 12 ? 4 : 8;
    const bool vertical = kind == ArrowUp || kind == ArrowDown;
    const int offset = vertical && margin == 8 ? 3 : 0;
    const int lines = (vertical ? height : width) - margin - 1;
    const bool forward =
        kind == ArrowUp || kind == ArrowLeft; // towards greater coordinates, away from the tip

    int start, across; // along and across the arrow's axis
    if (vertical) {
        start = static_cast<int>(area.y + (forward ? margin - 1 - offset : offset + height - margin));
        across = static_cast<int>(area.x + width / 2);
    } else {
        start = static_cast<int>(area.x + (forward ? margin / 2 : width - margin / 2));
        across = static_cast<int>(area.y + height / 2);
    }
    // The arrow down widens by its own count, so that it mirrors the arrow up in gadgets of any height.
    int parity = kind == ArrowDown ? (height - margin) % 2 == 0 : 0;
    int length = 1;
    for (int i = 0; i < lines; ++i) {
        if (vertical)
            target.FillSpanX(Rect(across, start, length, 1), colour);
        else
            target.FillSpanY(Rect(start, across, 1, length), colour);
        start += forward ? 1 : -1;
        const bool odd = kind == ArrowDown ? parity++ % 2 != 0 : start % 2 != 0;
        if (odd) --across;
        if (!vertical)
            ++length;
        else if (odd)
            length += 2;
    }
}

namespace {

/// The picture that a look names for its background, as often as its fill mode says.
void DrawBackground(Bitmap& target, const Bitmap& picture, const Rect& area, int pitch) {
    const Rect whole(0, 0, picture.GetWidth(), picture.GetHeight());
    switch (pitch) {
    case 1: target.TileColumns(picture, whole, area); break;
    case 2: target.TileRows(picture, whole, area); break;
    case 3: target.TileRect(picture, whole, area); break;
    case 4:
    case 5: target.Blit(picture, whole, area); break;
    default: break;
    }
}

} // namespace

void StyleImageList::Draw(GObject& object) const {
    const FX* look = object.GetFX();
    Bitmap* target = object.GetBitmap();
    Rect area(0, 0, object.GetWidth(), object.GetHeight());
    if (!target) {
        target = object.GetTarget();
        area.x = object.GetScreenPosition().x;
        area.y = object.GetScreenPosition().y;
    }
    if (!look || !target || RoundCoordinate(area.width) <= 0 || RoundCoordinate(area.height) <= 0) return;

    uint32_t mode = look->GetBlitMode();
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
        const auto picture = VeltroGUI::loadBitmap(look->GetAlphaMap());
        const Rect whole(std::trunc(area.x), std::trunc(area.y), area.width, area.height);
        if (picture) DrawBackground(*target, *picture, whole, look->GetAlphaMapPitch());
    } else if (typeImages && images.empty()) {
        drawAll(*typeImages);
    }
    drawAll(images);
}

} // namespace ambrel
