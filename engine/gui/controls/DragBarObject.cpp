#include "engine/gui/controls/DragBarObject.h"

#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/VirtualScreen.h"

namespace ambrel {

namespace {

/// Limits the horizontal or vertical position of a dragged window, so that the window stays on the screen.
/// Returns COORD_UNSET while the mouse is outside of the screen. The window then does not move in this
/// direction.
double KeptOnScreen(double position, double extent, double mousePosition, double screenExtent) {
    if (mousePosition < 0 || mousePosition > screenExtent) return COORD_UNSET;
    return std::max(0.0, std::min(position, screenExtent - extent));
}

} // namespace

DragBarObject::~DragBarObject() {
    if (press_.IsActive()) EndDrag();
    Uninitialise();
}

bool DragBarObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Button, ObjectType::DragBar);
    ChangeFXFlags(true, LOOK_SRCKEY);
    return FinishCreation();
}

void DragBarObject::ParseTag(const TagItem& item) {
    switch (item.id) {
    case FixedX.id: fixedX_ = FixedX.Of(item); break;
    case FixedY.id: fixedY_ = FixedY.Of(item); break;
    case KeepOnScreenX.id: keepOnScreenX_ = KeepOnScreenX.Of(item); break;
    case KeepOnScreenY.id: keepOnScreenY_ = KeepOnScreenY.Of(item); break;
    default: break;
    }
}

bool DragBarObject::HitTest(int message, double, double) {
    return press_.IsActive() || message == MSG_MBUTTON1DOWN;
}

void DragBarObject::OnMess(GObject*, int message, MessParam, MessParam, MessParam) {
    if (!GetParent()) return;
    if (message == MSG_MBUTTON1DOWN && !press_.IsActive()) BeginDrag();
    if ((message == MSG_MOUSEMOVE || message == MSG_MOUSEENTER) && press_.IsActive()) Drag();
}

void DragBarObject::BeginDrag() {
    constexpr int draggedAlpha = 160;
    if (FX* look = GetParent()->FindFX(STATE_NORMAL)) {
        savedAlpha_ = look->GetAlpha();
        look->SetAlpha(draggedAlpha);
    }
    press_.Begin(*this);
    grab_ = GlobalToLocal(mouse.x, mouse.y);
}

void DragBarObject::Drag() {
    GObject& moved = *GetParent();
    const Vector3 held = LocalToGlobal(grab_.x, grab_.y);
    double x = mouse.x + moved.GetX() - held.x;
    double y = mouse.y + moved.GetY() - held.y;
    if (keepOnScreenX_) x = KeptOnScreen(x, GetWidth(), mouse.x, vscreen.GetScreenWidth());
    if (keepOnScreenY_) y = KeptOnScreen(y, GetHeight(), mouse.y, vscreen.GetScreenHeight());
    moved.SetPosition(fixedX_ ? COORD_UNSET : x, fixedY_ ? COORD_UNSET : y);
}

void DragBarObject::EndDrag() {
    GObject* moved = GetParent();
    if (!moved) return;
    if (FX* look = moved->FindFX(STATE_NORMAL)) look->SetAlpha(savedAlpha_);
    moved->Invalidate();
}

} // namespace ambrel
