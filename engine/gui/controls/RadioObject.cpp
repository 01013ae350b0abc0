#include "engine/gui/controls/RadioObject.h"

#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"

namespace ambrel {

bool RadioObject::Create(GObject* parent, const TagList& tags) {
    PreparePressableControl(parent, AddAlwaysRedrawTag(tags), style::Radio, ObjectType::Radio);
    SetTextPlacement(TEXT_RIGHT | TEXT_OUTSIDE);
    return FinishCreation();
}

bool RadioObject::FinishCreation() {
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    if (TestFlags(FLAG_BOXED)) {
        constexpr uint32_t frames[] = {FRM_FILLED, FRM_FILLED | FRM_EMBOSSED, FRM_FILLED | FRM_RECESSED};
        for (const int state : PressableStates) {
            FX& look = *FindFX(state);
            look.SetFrameType(frames[state]);
            look.SetBackColour(look.GetSrcKey());
        }
    }
    SetStandardPictures(*this, ObjectType::Radio);
    SetTextForEachState(*this);
    if (!WindowBaseObject::FinishCreation()) return false;
    for (const int state : PressableStates) unselectedFaces_[state] = *FindStateImages(state);
    // The first button of a group is selected initially. It is the only one that was created without the
    // option NextInGroup.
    selected_ = !next_;
    UpdateSelectedPictures();
    return true;
}

void RadioObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id >= SelectedNormal.id && item.id <= SelectedPressed.id) {
        selectedImages_[item.id - SelectedNormal.id] = SelectedNormal.Of(item);
    } else if (item.id == NextInGroup.id && NextInGroup.Of(item)) {
        next_ = NextInGroup.Of(item);
        next_->previous_ = this;
    }
}

void RadioObject::UpdateSelectedPictures() {
    for (const int state : PressableStates) {
        StyleImageList& face = *FindStateImages(state);
        face = unselectedFaces_[state];
        if (!selected_) continue;
        const ImageSource& source = selectedImages_[state];
        if (source.bank) {
            AddStateImage(state, source.bank, source.row, source.column);
            continue;
        }
        // If there is no picture for the selected state, show the pictures of the unselected button with a
        // small square in the middle.
        if (face.images.empty() && face.typeImages) face.images = *face.typeImages;
        StyleImage& mark = face.images.emplace_back();
        mark.kind = StyleImage::Frame;
        mark.placement = {0.25, 0.25, 0.5, 0.5};
        mark.look = FindFX(state == STATE_NORMAL ? STATE_HIGHLIGHTED : STATE_NORMAL);
    }
    Invalidate();
}

RadioObject* RadioObject::FindSelectedRadioButton() {
    if (selected_) return this;
    for (RadioObject* member = next_.Get(); member && member != this; member = member->next_.Get()) {
        if (member->selected_) return member;
    }
    for (RadioObject* member = previous_.Get(); member && member != this; member = member->previous_.Get()) {
        if (member->selected_) return member;
    }
    return nullptr;
}

void RadioObject::Select() {
    RadioObject* before = FindSelectedRadioButton();
    if (before == this) return;
    if (before) before->DeselectRadioButton();
    selected_ = true;
    UpdateSelectedPictures();
}

void RadioObject::DeselectRadioButton() {
    selected_ = false;
    if (IsVisible() && GetState() != STATE_DISABLED) SetState(STATE_NORMAL);
    UpdateSelectedPictures();
}

void RadioObject::OnMess(GObject* sender, int message, MessParam, MessParam, MessParam) {
    if (UpdateHoverState(message, press_.IsActive() ? STATE_SELECTED : STATE_HIGHLIGHTED)) return;
    switch (message) {
    case MSG_MBUTTON1DOWN:
    case MSG_MBUTTON2DOWN:
    case MSG_MBUTTON3DOWN:
        if (sender == this || press_.IsActive()) break;
        SetState(STATE_SELECTED);
        press_.BeginSharedMousePress(*this, message);
        SendGUIMessage(GetParent(), this, MSG_PRESSED);
        break;
    default: break;
    }
}

bool RadioObject::ContainsPoint(double x, double y) const {
    return WindowBaseObject::ContainsPoint(x, y) || IsOnTextBeside(*this, x, y);
}

void RadioObject::MousePressEnded(bool released) {
    if (TestFlags(FLAG_DISABLED)) return;
    const bool clicked = released && IsMouseOnControl(*this);
    SetState(clicked && press_.Message() == MSG_MBUTTON1DOWN ? STATE_HIGHLIGHTED : STATE_NORMAL);
    if (!clicked) return;
    Select();
    SendGUIMessage(GetParent(), this, MSG_RELEASED);
}

} // namespace ambrel
