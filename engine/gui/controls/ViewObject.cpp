#include "engine/gui/controls/ViewObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/base/VirtualScreen.h"

#include <cmath>

namespace ambrel {

namespace {

double Sign(Mapping mapping) {
    return mapping == Mapping::Position ? 1 : mapping == Mapping::InversePosition ? -1 : 0;
}

void TakeSet(double& own, double other) {
    if (!IsUnset(other)) own = other;
}

} // namespace

bool ViewObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, 113, ObjectType::View);
    return Complete();
}

Rect ViewObject::StageArea() const {
    const Vector3 offset = GetOffset();
    return {GetScreenPosition().x - offset.x, GetScreenPosition().y - offset.y,
            std::ceil(zoom_.x * vscreen.canvasWidth), std::ceil(zoom_.y * vscreen.canvasHeight)};
}

void ViewObject::Draw() {
    Bitmap* target = GetTarget();
    const Screen* screen = vscreen.GetScreen();
    if (!target || !screen) return;
    const Rect stage = StageArea();
    target->FillRect(stage, screen->GetBackgroundColour());
    const ClipGuard clip(*target, stage);
    DrawChildren();
    MarkRedraw(false);
}

bool ViewObject::HitTest(int message, double, double) {
    return message < MSG_KEYDOWN || message > MSG_CHARKEYUP;
}

void ViewObject::MapPoint(double& x, double& y, Mapping mapping) const {
    x = x * zoom_.x - Sign(mapping) * offset_.x;
    y = y * zoom_.y - Sign(mapping) * offset_.y;
}

void ViewObject::UnmapPoint(double& x, double& y, Mapping mapping) const {
    x = (x + Sign(mapping) * offset_.x) / zoom_.x;
    y = (y + Sign(mapping) * offset_.y) / zoom_.y;
}

void ViewObject::MapRect(Rect& rect, Mapping mapping) const {
    MapPoint(rect.x, rect.y, mapping);
    MapPoint(rect.width, rect.height, Mapping::Size);
}

void ViewObject::UnmapRect(Rect& rect, Mapping mapping) const {
    UnmapPoint(rect.x, rect.y, mapping);
    UnmapPoint(rect.width, rect.height, Mapping::Size);
}

void ViewObject::SetScale(const Vector3& scale) {
    const Vector3 before = zoom_;
    TakeSet(zoom_.x, scale.x);
    TakeSet(zoom_.y, scale.y);
    TakeSet(zoom_.z, scale.z);
    if (zoom_ == before) return;
    PublishView();
    if (GetParent()) GetParent()->SendMess(this, MSG_ZOOMED);
}

void ViewObject::SetOffset(const Vector3& offset) {
    TakeSet(offset_.x, offset.x);
    TakeSet(offset_.y, offset.y);
    TakeSet(offset_.z, offset.z);
}

Vector3 ViewObject::GetOffset() const {
    Vector3 whole = offset_;
    whole.RoundToInt();
    return whole;
}

void ViewObject::PublishView() const {
    const Vector3 offset = GetOffset();
    vscreen.viewX = -static_cast<int>(offset.x);
    vscreen.viewY = -static_cast<int>(offset.y);
    vscreen.scaleX = zoom_.x;
    vscreen.scaleY = zoom_.y;
}

void ViewObject::CenterView() {
    if (!GetParent() || GetParent()->GetType() == ObjectType::Screen) {
        offset_ = {(vscreen.canvasWidth * zoom_.x - GetWidth()) / 2,
                   (vscreen.canvasHeight * zoom_.y - GetHeight()) / 2, 0};
    } else {
        offset_ = {};
        zoom_ = {1, 1, 1};
    }
    PublishView();
}

void ViewObject::PushView() {
    pushed_.push_back({zoom_, offset_});
    offset_ = {};
    zoom_ = {1, 1, 1};
    PublishView();
}

void ViewObject::PopView() {
    if (pushed_.empty()) return;
    zoom_ = pushed_.back().zoom;
    offset_ = pushed_.back().offset;
    pushed_.pop_back();
    PublishView();
}

} // namespace ambrel
