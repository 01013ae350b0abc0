#include "engine/gui/controls/CheckBoxObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/StyleTable.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/controls/ControlLooks.h"

namespace ambrel {

bool CheckBoxObject::Create(GObject* parent, const TagList& tags) {
    SetTextPlacement(TEXT_RIGHT | TEXT_OUTSIDE);
    PreparePressable(parent, DrawnOnParent(tags), style::CheckBox, ObjectType::CheckBox);
    return Complete();
}

bool CheckBoxObject::Complete() {
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    SetTypeFaces(*this, ObjectType::CheckBox);
    ColourLabels(*this);
    if (checked_) ShowTick();
    return WindowBaseObject::Complete();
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
    ShowTick();
    Invalidate();
}

/// The tick is the last picture of each face.
void CheckBoxObject::ShowTick() {
    for (const int state : PressableStates) {
        StyleImageList* face = FindStateImages(state);
        if (!face) continue;
        if (!checked_) {
            if (!face->images.empty()) face->images.pop_back();
            continue;
        }
        // Pictures of its own take the place of the shared face, so the face comes along.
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

/// The box leaves room around it, also on a surface of its own.
void CheckBoxObject::UpdateLook() {
    Bitmap* own = GetBitmap();
    own ? own->DrawSeeThrough([this] { WindowBaseObject::UpdateLook(); }) : WindowBaseObject::UpdateLook();
}

void CheckBoxObject::Down(uint64_t held, int which) {
    SetState(STATE_SELECTED);
    SetFlags(held);
    SendGUIMessage(GetParent(), this, MSG_PRESSED, which);
}

void CheckBoxObject::Up(uint64_t held, int which) {
    const bool pressed = TestFlags(held);
    ClearFlags(held);
    SetState(IsMouseOver() ? STATE_HIGHLIGHTED : STATE_NORMAL);
    if (pressed && IsMouseOver()) Toggle(which);
}

void CheckBoxObject::Toggle(int which) {
    SetCheckState(!checked_);
    SendGUIMessage(GetParent(), this, MSG_RELEASED, which);
}

void CheckBoxObject::OnMess(GObject*, int message, MessParam, MessParam p2, MessParam) {
    if (!IsVisible()) return;
    switch (message) {
    case MSG_MOUSEENTER:
        if (!mouse.buttons[0]) ClearFlags(FLAG_BUTTON1 | FLAG_BUTTON2 | FLAG_BUTTON3);
        SetState(IsAnyButtonDown() ? STATE_SELECTED : STATE_HIGHLIGHTED);
        break;
    case MSG_MOUSEEXIT: SetState(STATE_NORMAL); break;
    case MSG_MBUTTON1DOWN: Down(FLAG_BUTTON1, 0); break;
    case MSG_MBUTTON1UP: Up(FLAG_BUTTON1, 0); break;
    case MSG_MBUTTON2DOWN: Down(FLAG_BUTTON2, 1); break;
    case MSG_MBUTTON2UP: Up(FLAG_BUTTON2, 1); break;
    case MSG_HOTKEY:
        if (p2 == 0) Toggle(0);
        break;
    default: break;
    }
}

} // namespace ambrel
