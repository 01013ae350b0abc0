#include "engine/gui/controls/ButtonObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/ToolTips.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

struct ArrowGlyph {
    int kind;
    StyleImage::Kind image;
};
constexpr ArrowGlyph arrowGlyphs[] = {
    {ButtonObject::ArrowUp, StyleImage::ArrowUp},
    {ButtonObject::ArrowDown, StyleImage::ArrowDown},
    {ButtonObject::ArrowLeft, StyleImage::ArrowLeft},
    {ButtonObject::ArrowRight, StyleImage::ArrowRight},
};

} // namespace

bool ButtonObject::Create(GObject* parent, const TagList& tags) {
    SetTextPlacement(TEXT_CENTRE);
    PreparePressable(parent, DrawnOnParent(tags), style::Button, ObjectType::Button);
    return Complete();
}

bool ButtonObject::Complete() {
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    SetFrames();
    SetTypeFaces(*this, ObjectType::Button);
    if (kind_ != Plain) ShowKind();
    ColourLabels(*this);
    return WindowBaseObject::Complete();
}

void ButtonObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id == KindOf.id) kind_ = KindOf.Of(item);
    if (item.id == tag::Boxed.id) ChangeFXFlags(true, LOOK_SRCKEY);
}

void ButtonObject::SetFrames() {
    FX& normal = *FindFX(STATE_NORMAL);
    FX& highlighted = *FindFX(STATE_HIGHLIGHTED);
    FX& selected = *FindFX(STATE_SELECTED);
    const auto setTypes = [&](uint32_t a, uint32_t b, uint32_t c) {
        normal.SetFrameType(a);
        highlighted.SetFrameType(b);
        selected.SetFrameType(c);
    };
    if (TestFlags(FLAG_FACELESS)) return;
    if (TestFlags(FLAG_BOXED)) {
        setTypes(0, FRM_EMBOSSED, FRM_RECESSED);
        for (FX* look : {&normal, &highlighted, &selected}) look->SetBackColour(look->GetSrcKey());
    } else if (TestFlags(FLAG_COMPACT)) {
        setTypes(FRM_FANCY1 | FRM_FILLED, FRM_FANCY1 | FRM_FILLED, FRM_FANCY2 | FRM_FILLED);
    }
}

/// Arrows and toggles have faces of their own, made from the shared ones.
void ButtonObject::ShowKind() {
    for (const int state : PressableStates) {
        FX& look = *FindFX(state);
        look.SetFrameType(FRM_FILLED | (state == STATE_SELECTED ? FRM_FANCY2 : FRM_FANCY1));
        StyleImageList* face = FindStateImages(state);
        if (face->typeImages)
            face->images.insert(face->images.begin(), face->typeImages->begin(), face->typeImages->end());
        face->typeImages = nullptr;
        for (const ArrowGlyph& glyph : arrowGlyphs) {
            if (glyph.kind != kind_) continue;
            StyleImage& image = face->images.emplace_back();
            image.kind = glyph.image;
            image.look = &look;
        }
    }
}

/// Items of menus have no face: they tint the ground that they lie on.
void ButtonObject::UpdateLook() {
    constexpr int tint = 128;
    if (!TestFlags(FLAG_FACELESS)) {
        WindowBaseObject::UpdateLook();
    } else if (Bitmap* target = GetTarget();
               target && (GetState() == STATE_HIGHLIGHTED || GetState() == STATE_SELECTED)) {
        const Vector3& at = GetScreenPosition();
        target->FillRect({at.x, at.y, GetWidth(), GetHeight()}, GetFX()->GetBackColour(), BLIT_ALPHA,
                         {.alpha = tint});
    }
}

void ButtonObject::SetButtonText(const WString& text, int state) {
    for (const int each : PressableStates) {
        FX* look = FindFX(each);
        if (look && (state == -1 || state == each)) look->SetText(text);
    }
    Invalidate();
}

void ButtonObject::Tell(int message, int which) {
    SendGUIMessage(GetParent(), this, message, which);
}

void ButtonObject::OnMess(GObject* sender, int message, MessParam, MessParam p2, MessParam) {
    switch (message) {
    case MSG_MOUSEENTER:
        SetState(toggled_ ? STATE_SELECTED : STATE_HIGHLIGHTED);
        ClearFlags(FLAG_BUTTON1 | FLAG_BUTTON2 | FLAG_BUTTON3);
        AddMessageListener(this, MSG_MOUSEEXIT);
        break;
    case MSG_MOUSEEXIT:
        SetState(toggled_ ? STATE_SELECTED : STATE_NORMAL);
        VeltroGUI::HideToolTip();
        RemoveMessageListener(this, MSG_MOUSEEXIT);
        break;
    case MSG_MBUTTON1DOWN:
        if (sender == this) break;
        SetState(toggled_ ? STATE_NORMAL : STATE_SELECTED);
        VeltroGUI::HideToolTip();
        SetFlags(FLAG_BUTTON1);
        pressed_ = true;
        if (IsMouseOver()) {
            AddMessageListener(this, MSG_MBUTTON1UP);
            Tell(MSG_PRESSED, 0);
        }
        break;
    case MSG_MBUTTON1UP: LeftUp(); break;
    case MSG_MBUTTON2DOWN: OtherDown(FLAG_BUTTON2, 1); break;
    case MSG_MBUTTON2UP: OtherUp(FLAG_BUTTON2, 1, STATE_NORMAL); break;
    case MSG_MBUTTON3DOWN: OtherDown(FLAG_BUTTON3, 0); break;
    case MSG_MBUTTON3UP: OtherUp(FLAG_BUTTON3, 0, STATE_HIGHLIGHTED); break;
    case MSG_DBLCLICK:
        if (IsMouseOver()) Tell(MSG_DBLCLICK, 0);
        break;
    case MSG_HOTKEY:
        SetState(p2 == 0 ? STATE_SELECTED : STATE_NORMAL);
        PostGUIMessage(GetParent(), this, p2 == 0 ? MSG_PRESSED : MSG_RELEASED);
        break;
    default: break;
    }
}

/// A press that ends while the button takes none is no click.
void ButtonObject::ForgetPress() {
    RemoveMessageListener(this, MSG_MBUTTON1UP);
    ClearFlags(FLAG_BUTTON1 | FLAG_BUTTON2 | FLAG_BUTTON3);
    pressed_ = false;
    if (std::ranges::find(ExclusiveObjects, this) != ExclusiveObjects.end()) UnregisterGObject(this);
}

void ButtonObject::Disable() {
    ForgetPress();
    WindowBaseObject::Disable();
}

void ButtonObject::Hide() {
    ForgetPress();
    WindowBaseObject::Hide();
}

void ButtonObject::LeftUp() {
    RemoveMessageListener(this, MSG_MBUTTON1UP);
    ClearFlags(FLAG_BUTTON1);
    // A press elsewhere that ends here is no click.
    if (!std::exchange(pressed_, false)) return;
    if (IsMouseOver()) {
        toggled_ = kind_ == Toggle && !toggled_;
        SetState(toggled_ ? STATE_SELECTED : STATE_HIGHLIGHTED);
    } else {
        toggled_ = false;
        SetState(STATE_NORMAL);
    }
    Tell(MSG_RELEASED, 0);
}

void ButtonObject::OtherDown(uint64_t held, int which) {
    SetState(STATE_SELECTED);
    SetFlags(held);
    RegisterGObject(this);
    Tell(MSG_PRESSED, which);
}

void ButtonObject::OtherUp(uint64_t held, int which, int stateOver) {
    UnregisterGObject(this);
    const bool over = IsMouseOver();
    SetState(over ? stateOver : STATE_NORMAL);
    ClearFlags(held);
    if (over) Tell(MSG_RELEASED, which);
}

} // namespace ambrel
