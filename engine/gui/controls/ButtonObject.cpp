#include "engine/gui/controls/ButtonObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/ToolTips.h"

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
    PreparePressableControl(parent, AddAlwaysRedrawTag(tags), style::Button, ObjectType::Button);
    return FinishCreation();
}

bool ButtonObject::FinishCreation() {
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    SetFrameStyles();
    SetStandardPictures(*this, ObjectType::Button);
    if (kind_ != Plain) ShowButtonSymbol();
    SetTextForEachState(*this);
    return WindowBaseObject::FinishCreation();
}

void ButtonObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id == KindOf.id) kind_ = KindOf.Of(item);
    if (item.id == tag::Boxed.id) ChangeFXFlags(true, LOOK_SRCKEY);
}

void ButtonObject::SetFrameStyles() {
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

/// Gives an arrow button or toggle button a frame. Arrow buttons also get an arrow.
void ButtonObject::ShowButtonSymbol() {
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

/// Draws the button. Menu items have no background of their own. When highlighted or pressed, they tint the
/// background of the menu.
void ButtonObject::UpdateLook() {
    constexpr int tint = 128;
    if (!TestFlags(FLAG_FACELESS)) {
        WindowBaseObject::UpdateLook();
    } else if (Bitmap* target = GetTargetBitmap();
               target && (GetState() == STATE_HIGHLIGHTED || GetState() == STATE_SELECTED)) {
        const Vector3& at = GetScreenPosition();
        target->FillRect({at.x, at.y, GetWidth(), GetHeight()}, GetFX()->GetBackColour(), BLIT_ALPHA,
                         {.alpha = tint});
    }
}

bool ButtonObject::HitTest(int message, double x, double y) {
    const FX* look = FindFX(STATE_NORMAL);
    const bool hasTransparentColour = look && look->TestFXFlag(LOOK_SRCKEY);
    return !hasTransparentColour || WindowBaseObject::HitTest(message, x, y);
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
    if (UpdateHoverState(message, toggled_ ? STATE_SELECTED : STATE_HIGHLIGHTED,
                         toggled_ ? STATE_SELECTED : STATE_NORMAL)) {
        if (message == MSG_MOUSEEXIT) VeltroGUI::HideToolTip();
        return;
    }
    switch (message) {
    case MSG_MBUTTON1DOWN:
        if (sender == this) break;
        SetState(toggled_ ? STATE_NORMAL : STATE_SELECTED);
        VeltroGUI::HideToolTip();
        press_.BeginSharedMousePress(*this);
        if (IsMouseOver()) Tell(MSG_PRESSED, 0);
        break;
    case MSG_MBUTTON2DOWN:
    case MSG_MBUTTON3DOWN:
        SetState(STATE_SELECTED);
        press_.Begin(*this, message);
        Tell(MSG_PRESSED, message == MSG_MBUTTON2DOWN);
        break;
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

void ButtonObject::SetToggled(bool on) {
    toggled_ = on;
    SetState(on ? STATE_SELECTED : STATE_NORMAL);
}

void ButtonObject::MousePressEnded(bool released) {
    if (TestFlags(FLAG_DISABLED)) return;
    const bool isLeft = press_.Message() == MSG_MBUTTON1DOWN, isRight = press_.Message() == MSG_MBUTTON2DOWN;
    const bool over = released && IsMouseOver();
    if (isLeft && released) toggled_ = over && kind_ == Toggle && !toggled_;
    SetState(toggled_ ? STATE_SELECTED : over && !isRight ? STATE_HIGHLIGHTED : STATE_NORMAL);
    if (released && (isLeft || over)) Tell(MSG_RELEASED, isRight);
}

} // namespace ambrel
