#include "engine/gui/controls/BoxObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/controls/ControlLooks.h"

#include <algorithm>

namespace ambrel {

namespace {
constexpr int PlainStyle = 113;
}

bool BoxObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, PlainStyle, ObjectType::Box);
    return Complete();
}

void BoxObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE)) return;
    MarkRedraw(false);
    Fill();
    DrawChildren();
}

void BoxObject::Fill() {
    Bitmap* target = GetTarget();
    const FX* look = GetFX();
    if (!target || !look || look->TestFXFlag(LOOK_SRCKEY)) return;

    const Vector3 position = DrawingPosition(*this);
    Rect area(position.x, position.y, GetWidth(), GetHeight());
    const ClipGuard clip(*target, area);
    area.x = std::max(area.x, 0.0);
    area.y = std::max(area.y, 0.0);
    area.width = std::min(area.width, target->GetWidth() - area.x);
    area.height = std::min(area.height, target->GetHeight() - area.y);
    const FX& normal = *FindFX(STATE_NORMAL);
    const int alpha = normal.GetAlpha();
    target->FillRect(area, normal.GetForeColour(), alpha ? BLIT_ALPHA : BLIT_COPY, {.alpha = alpha});
}

bool LineObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, PlainStyle, ObjectType::Line);
    return Complete();
}

void LineObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE)) return;
    MarkRedraw(false);
    Bitmap* target = GetTarget();
    if (!target) return;
    const Vector3 position = DrawingPosition(*this);
    const Colour& colour = FindFX(STATE_NORMAL)->GetForeColour();
    if (RoundCoordinate(GetHeight()) == 1) {
        target->FillSpanX({position.x, position.y, GetWidth(), 1}, colour);
    } else if (RoundCoordinate(GetWidth()) == 1) {
        target->FillSpanY({position.x, position.y, 1, GetHeight()}, colour);
    } else {
        target->DrawLine(position.x, position.y, position.x + GetWidth(), position.y + GetHeight(), colour);
    }
}

} // namespace ambrel
