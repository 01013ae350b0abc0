#include "engine/gui/controls/CheckBoxObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"

namespace ambrel {

bool CheckBoxObject::Create(GObject* parent, const TagList& tags) {
    SetTextPlacement(TEXT_RIGHT | TEXT_OUTSIDE);
    PreparePressableControl(parent, AddAlwaysRedrawTag(tags), style::CheckBox, ObjectType::CheckBox);
    return FinishCreation();
}

bool CheckBoxObject::FinishCreation() {
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    SetStandardPictures(*this, ObjectType::CheckBox);
    SetTextForEachState(*this);
    if (checked_) UpdateTickPictures();
    return WindowBaseObject::FinishCreation();
}

void CheckBoxObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id == TickImages.id) ticks_ = TickImages.Of(item);
    if (item.id == CheckState.id) checked_ = CheckState.Of(item) != 0;
}

void CheckBoxObject::SetCheckState(int state) {
    const int checked = state != 0;
    if (checked == checked_) return;
    checked_ = checked;
    UpdateTickPictures();
    Invalidate();
}

/// Adds the tick to the pictures of the check box, or removes it. For each state (normal, highlighted,
/// pressed), there is a list of pictures, and the tick is the last one.
void CheckBoxObject::UpdateTickPictures() {
    for (const int state : PressableStates) {
        StyleImageList* face = FindStateImages(state);
        if (!face) continue;
        if (!checked_) {
            if (!face->images.empty()) face->images.pop_back();
            continue;
        }
        // The default pictures are only displayed while `images` is empty. Copy them to `images`, so that
        // they stay visible behind the tick.
        if (face->images.empty() && face->typeImages) face->images = *face->typeImages;
        const ImageSource& tick = ticks_.images[state];
        StyleImage& image = face->images.emplace_back();
        image.kind = tick.bank || !tick.fileName.IsEmpty() ? StyleImage::Picture : StyleImage::ArrowDown;
        image.look = FindFX(state);
        image.fileName = tick.fileName;
        image.bank = tick.bank;
        image.row = tick.row;
        image.column = tick.column;
    }
}

/// Draws the check box. If it has a bitmap of its own, this bitmap stays transparent around the box.
void CheckBoxObject::UpdateLook() {
    Bitmap* own = GetBitmap();
    own ? own->DrawWithTransparency([this] { WindowBaseObject::UpdateLook(); })
        : WindowBaseObject::UpdateLook();
}

bool CheckBoxObject::ContainsPoint(double x, double y) const {
    return WindowBaseObject::ContainsPoint(x, y) || IsOnTextBeside(*this, x, y);
}

void CheckBoxObject::MousePressEnded(bool released) {
    if (TestFlags(FLAG_DISABLED)) return;
    const bool clicked = released && IsMouseOnControl(*this);
    SetState(clicked ? STATE_HIGHLIGHTED : STATE_NORMAL);
    if (clicked) Toggle(press_.Message() == MSG_MBUTTON2DOWN);
}

void CheckBoxObject::Toggle(int which) {
    SetCheckState(!checked_);
    SendGUIMessage(GetParent(), this, MSG_RELEASED, which);
}

void CheckBoxObject::OnMess(GObject*, int message, MessParam, MessParam p2, MessParam) {
    if (!IsVisible() && message != MSG_MOUSEEXIT) return;
    if (UpdateHoverState(message, press_.IsActive() ? STATE_SELECTED : STATE_HIGHLIGHTED)) return;
    switch (message) {
    case MSG_MBUTTON1DOWN:
    case MSG_MBUTTON2DOWN:
        SetState(STATE_SELECTED);
        press_.BeginSharedMousePress(*this, message);
        SendGUIMessage(GetParent(), this, MSG_PRESSED, message == MSG_MBUTTON2DOWN);
        break;
    case MSG_HOTKEY:
        if (p2 == 0) Toggle(0);
        break;
    default: break;
    }
}

} // namespace ambrel
