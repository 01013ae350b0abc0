#include "engine/gui/base/looks/DropShadow.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/FX.h"

#include <algorithm>

namespace ambrel {

Vector3 ShadowOffset(const GObject& object) {
    const FX* look = object.FindFX(STATE_NORMAL);
    if (!look) return {};
    double x = look->GetShadowOffsetX(), y = look->GetShadowOffsetY();
    if (const GObject* parent = object.GetParent(); parent && !object.TestFlags(FLAG_UNMAPPEDSIZE))
        parent->MapPoint(x, y, Mapping::Size);
    return {double(RoundCoordinate(x)), double(RoundCoordinate(y)), 0};
}

void DrawObjectShadow(Bitmap& target, const GObject& object, const Rect& area, int alpha, bool isSolid,
                      const std::function<void(const Rect& area, const Colour& colour, int alpha)>& draw) {
    const FX& look = *object.FindFX(STATE_NORMAL);
    constexpr int Opaque = 255;
    const auto opacity = [](int alpha) { return alpha == 0 ? Opaque : alpha; };
    const int darkness = std::min(opacity(look.GetShadowAlpha()), opacity(alpha));
    // Do not draw a shadow that is almost invisible.
    if (darkness <= 1) return;
    const double left = RoundCoordinate(area.x), top = RoundCoordinate(area.y);
    const double width = RoundCoordinate(area.width), height = RoundCoordinate(area.height);
    const Vector3 offset = ShadowOffset(object);
    const double dx = offset.x, dy = offset.y;
    const Rect shadow(left + dx, top + dy, width, height);
    if (!isSolid) return draw(shadow, look.GetShadowColour(), darkness);

    // The shadow is not visible behind a solid object. So draw only its parts above, below and at the sides
    // of the object.
    const double above = std::clamp(-dy, 0.0, height), below = std::clamp(dy, 0.0, height);
    const double before = std::clamp(-dx, 0.0, width), behind = std::clamp(dx, 0.0, width);
    const double rest = height - above - below;
    const Rect parts[] = {{shadow.x, shadow.y, width, above},
                          {shadow.x, shadow.y + height - below, width, below},
                          {shadow.x, shadow.y + above, before, rest},
                          {shadow.x + width - behind, shadow.y + above, behind, rest}};
    for (const Rect& part : parts) {
        if (part.width < 1 || part.height < 1) continue;
        const ClipGuard clip(target, part);
        if (target.GetClipPixels().IsEmpty()) continue;
        draw(shadow, look.GetShadowColour(), darkness);
    }
}

} // namespace ambrel
