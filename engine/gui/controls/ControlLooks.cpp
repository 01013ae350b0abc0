#include "engine/gui/controls/ControlLooks.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/host/Format.h"

#include <algorithm>

namespace ambrel {

TagList AddAlwaysRedrawTag(const TagList& tags) {
    TagList all{tag::AlwaysRedraw(true)};
    return all.Add(tags);
}

bool MakeControlSurface(GObject& control) {
    auto bitmap = std::make_shared<Bitmap>();
    const int width = std::max(1, RoundCoordinate(control.GetWidth()));
    const int height = std::max(1, RoundCoordinate(control.GetHeight()));
    if (!bitmap->Create({.width = width, .height = height})) return false;
    control.SetBitmap(std::move(bitmap));
    return true;
}

void SetStandardPictures(WindowBaseObject& control, ObjectType type) {
    for (const int state : PressableStates) {
        const StyleImageList* present = control.FindStateImages(state);
        // Keep pictures that were set by a creation option.
        if (present && !present->images.empty()) continue;
        control.SetStateImages(state, FindTypeImages(state, static_cast<int>(type)));
    }
}

bool IsOnTextBeside(const GObject& control, double x, double y) {
    const FX* look = control.GetFX();
    if (!look || look->GetText().IsEmpty()) return false;
    constexpr int Gap = 5; // distance between control and text
    const double right = control.GetX() + control.GetWidth();
    const double lower = std::max(0.0, (look->GetTextHeight() - control.GetHeight()) / 2);
    return right <= x && x < right + Gap + look->GetTextOffsetX() + look->GetTextWidth() &&
           control.GetY() - lower <= y && y < control.GetY() + control.GetHeight() + lower;
}

bool IsMouseOnControl(const GObject& control) {
    const GObject* parent = control.GetParent();
    if (!parent) return false;
    const Vector3 at = parent->GlobalToLocal(mouse.x, mouse.y);
    return control.ContainsPoint(at.x, at.y);
}

void SetTextForEachState(GObject& control) {
    if (control.GetText().IsEmpty()) return;
    for (const int state : PressableStates) {
        FX* look = control.FindFX(state);
        if (!look) continue;
        const Colour& colour = look->GetForeColour();
        look->SetText(Format("|C%02X%02X%02X", colour.Red(), colour.Green(), colour.Blue()) +
                      control.GetText());
    }
}

} // namespace ambrel
