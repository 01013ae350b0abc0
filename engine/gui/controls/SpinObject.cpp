#include "engine/gui/controls/SpinObject.h"

#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/menus/MenuObject.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr int ArrowsWidth = 20;
enum MenuChoice { ToMinimum = 1, ToMiddle, ToMaximum };

} // namespace

SpinObject::SpinObject() : repeat_(*this, 35, 20) {
    SetFlags(FLAG_OWNTEXTONLY);
}

SpinObject::~SpinObject() {
    Uninitialise();
}

bool SpinObject::Create(GObject* parent, const TagList& tags) {
    PreparePressableControl(parent, AddAlwaysRedrawTag(tags), style::Button, ObjectType::SpinObject);
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    for (const int state : PressableStates) FindFX(state)->SetFrameType(FRM_FANCY3 | FRM_FILLED);

    frame_ = NewObject<FrameObject>(this, {FrameObject::FrameType(FRM_RECESSED)});
    const auto makeArrow = [this](ButtonObject::Kind kind) {
        return NewObject<ButtonObject>(this, {tag::Compact(true), ButtonObject::KindOf(kind), OwnSurface});
    };
    up_ = makeArrow(ButtonObject::ArrowUp);
    down_ = makeArrow(ButtonObject::ArrowDown);
    field_ = NewObject<TextObject>(
        this, {tag::Width(GetWidth()), tag::Height(GetHeight()), tag::Text("0"), TextObject::Editable(true),
               TextObject::Numeric(true), TextObject::SelectAllOnEdit(true),
               tag::OfNormal.Look(FindFX(STATE_NORMAL)), tag::OfHighlighted.Look(FindFX(STATE_HIGHLIGHTED))});
    if (!frame_ || !up_ || !down_ || !field_ || !FinishCreation()) return false;

    if (minimum_ > maximum_) std::swap(minimum_, maximum_);
    value_ = std::clamp(value_, minimum_, maximum_);
    ShowValue();
    Tell(MSG_VALUECHANGED, 0);
    return true;
}

void SpinObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    switch (item.id) {
    case Minimum.id: minimum_ = Minimum.Of(item); break;
    case Maximum.id: maximum_ = Maximum.Of(item); break;
    case Value.id: value_ = Value.Of(item); break;
    case Step.id: step_ = Step.Of(item); break;
    case HasMenu.id: hasMenu_ = HasMenu.Of(item); break;
    case Multiplies.id: multiplies_ = Multiplies.Of(item); break;
    case SnapCentre.id: snapCentre_ = SnapCentre.Of(item); break;
    default: break;
    }
}

void SpinObject::Resize(const Rect& placement) {
    WindowBaseObject::Resize(placement);
    if (!field_) return; // the object is still being created
    const double left = GetWidth() - ArrowsWidth, height = GetHeight();
    const double upper = std::trunc((height - 2) / 2);
    field_->Resize({0, 0, left, height});
    frame_->Resize({left, 0, ArrowsWidth, height});
    up_->Resize({left + 1, 1, ArrowsWidth - 2, upper});
    down_->Resize({left + 1, 1 + upper, ArrowsWidth - 2, height - 2 - upper});
}

void SpinObject::ShowValue() {
    field_->SetDisplayedNumber(value_);
    shown_ = field_->GetNumber();
}

void SpinObject::Tell(int message, int byUser) {
    SendGUIMessage(GetParent(), this, message, PointerToMessageParam(&value_), byUser);
}

void SpinObject::SetValue(double value, int byUser, bool notify) {
    if (NearlyEqual(value, 0)) value = 0;
    if (snapCentre_ && multiplies_) {
        const double half = value * step_ * 0.5;
        const double distance = std::fabs(value - *snapCentre_);
        if (distance < half && !NearlyEqual(distance, half)) value = *snapCentre_;
    }
    const bool outside = (value < minimum_ && !NearlyEqual(value, minimum_)) ||
                         (value > maximum_ && !NearlyEqual(value, maximum_));
    if (outside) value = std::clamp(value, minimum_, maximum_);
    if (!outside && NearlyEqual(value, value_)) {
        if (notify) Tell(MSG_VALUENOTCHANGED, byUser);
        return;
    }
    value_ = value;
    ShowValue();
    if (notify) Tell(MSG_VALUECHANGED, byUser);
}

void SpinObject::ShowUnlimitedValue(double value) {
    if (NearlyEqual(value, 0)) value = 0;
    if (NearlyEqual(value, value_)) return;
    value_ = value;
    ShowValue();
}

void SpinObject::SetRange(double limit, double otherLimit, double step) {
    step_ = step;
    const auto [minimum, maximum] = std::minmax({limit, otherLimit});
    if (minimum == minimum_ && maximum == maximum_) return;
    minimum_ = minimum;
    maximum_ = maximum;
    SetValue(value_);
}

void SpinObject::SetPrecision(int digits) {
    field_->SetPrecision(digits);
    ShowValue();
}

double SpinObject::TypedValue() const {
    const double number = field_->GetNumber();
    return takesPercent_ && number >= 1 ? number / 100 : number;
}

void SpinObject::ChangeValueByStep(bool up) {
    const double factor = up ? 1 + step_ : 1 / (1 + step_);
    const double stepped = multiplies_ ? value_ * factor : up ? value_ + step_ : value_ - step_;
    if (value_ >= minimum_ && value_ <= maximum_) return SetValue(stepped, 1);
    ShowUnlimitedValue(stepped);
    Tell(MSG_VALUECHANGED, 1);
}

void SpinObject::ChangeValueByArrow(const GObject* arrow) {
    if (arrow != up_.get() && arrow != down_.get()) return;
    repeat_.Start();
    ChangeValueByStep(arrow == up_.get());
}

void SpinObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    constexpr MessParam rightButton = 1;
    const bool fromArrow = sender && (sender == up_.get() || sender == down_.get());
    switch (message) {
    case MSG_TEXTCHANGED:
        if (sender != field_.get()) break;
        // Accept the typed number, unless the user has cancelled (p2). If the text has not changed, keep the
        // old value, because it may have more decimals than the text shows.
        if (!p2 && field_->HasNumber() && field_->GetNumber() != shown_) SetValue(TypedValue(), 1);
        ShowValue(); // replaces the typed text by the accepted value
        // Inform the parent last, because it may close its window after Enter or Escape.
        SendGUIMessage(GetParent(), this, message, p1, p2);
        break;
    case MSG_PRESSED:
        if (p1 != rightButton || !hasMenu_) ChangeValueByArrow(sender);
        break;
    case MSG_RELEASED:
        repeat_.Stop();
        if (p1 == rightButton && fromArrow) OpenMenu();
        break;
    case MSG_MBUTTON2UP: OpenMenu(); break;
    case MSG_INTELLIWHEEL: {
        const bool typing = field_->IsEditing();
        field_->ExitEditFocus(true);
        ChangeValueByStep(WheelDelta > 0);
        if (typing) field_->BeginTyping();
        break;
    }
    case MSG_SELECTED:
        switch (p1 & 0xFFFF) {
        case ToMinimum: SetValue(minimum_, 1); break;
        case ToMiddle: SetValue((minimum_ + maximum_) * 0.5, 1); break;
        case ToMaximum: SetValue(maximum_, 1); break;
        default: break;
        }
        break;
    case MSG_TABFORWARD: SendGUIMessage(GetParent(), this, message, p1, p2, p3); break;
    default: break;
    }
}

void SpinObject::TimerProc() {
    repeat_.Tick({up_.get(), down_.get()});
}

void SpinObject::OpenMenu() {
    if (!hasMenu_) return;
    if (!menu_) {
        menu_ = NewObject<MenuObject>(
            nullptr,
            {tag::Width(150), MenuObject::Item(MenuEntry{.id = ToMinimum, .text = "Minimum"}),
             MenuObject::Item(MenuEntry{.id = ToMiddle, .text = "Middle"}),
             MenuObject::Item(MenuEntry{.id = ToMaximum, .text = "Maximum"}), MenuObject::Target(this)});
    }
    if (!menu_) return;
    double x = mouse.x, y = mouse.y;
    VeltroGUI::ClampMenuPosition(&x, &y, menu_->GetWidth(), menu_->GetHeight());
    menu_->ShowMenu(x, y);
}

void SpinObject::Disable() {
    repeat_.Stop();
    WindowBaseObject::Disable();
}

std::vector<GObject*> SpinObject::GetControlParts() const {
    return {field_.get(), up_.get(), down_.get()};
}

} // namespace ambrel
