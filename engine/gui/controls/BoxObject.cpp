#include "engine/gui/controls/BoxObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"

namespace ambrel {

bool BoxObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::Box);
    return FinishCreation();
}

void BoxObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE)) return;
    SetNeedsRedraw(false);
    FillBackground();
    DrawChildren();
}

void BoxObject::FillBackground() {
    Bitmap* target = GetTargetBitmap();
    const FX* look = GetFX();
    if (!target || !look || look->TestFXFlag(LOOK_SRCKEY)) return;

    const FX& normal = *FindFX(STATE_NORMAL);
    const int alpha = normal.GetAlpha();
    target->FillRect(AreaInTargetBitmap(), normal.GetForeColour(), alpha ? BLIT_ALPHA : BLIT_COPY,
                     {.alpha = alpha});
}

bool LineObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::Line);
    return FinishCreation();
}

void LineObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE)) return;
    SetNeedsRedraw(false);
    Bitmap* target = GetTargetBitmap();
    if (!target) return;
    const Rect area = AreaInTargetBitmap();
    const Colour& colour = FindFX(STATE_NORMAL)->GetForeColour();
    if (RoundCoordinate(GetHeight()) == 1)
        target->FillSpanX({area.x, area.y, area.width, 1}, colour);
    else if (RoundCoordinate(GetWidth()) == 1)
        target->FillSpanY({area.x, area.y, 1, area.height}, colour);
    else
        target->DrawLine(area.x, area.y, area.x + area.width, area.y + area.height, colour);
}

} // namespace ambrel
