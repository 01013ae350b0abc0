#include "engine/gui/controls/ColourButtonObject.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/Format.h"

namespace ambrel {

bool ColourButtonObject::Create(GObject* parent, const TagList& tags) {
    if (!ButtonObject::Create(parent, tags)) return false;
    SetColour(colour_);
    return true;
}

void ColourButtonObject::ParseTag(const TagItem& item) {
    ButtonObject::ParseTag(item);
    if (item.id == Direct.id) direct_ = Direct.Of(item);
    if (item.id == PickerTitle.id) title_ = PickerTitle.Of(item);
}

void ColourButtonObject::SetColour(const Colour& colour) {
    colour_ = Colour(colour.Red(), colour.Green(), colour.Blue());
    SetColourScheme(colour_);
    const Colour label = colour_.Contrasting();
    SetButtonText(Format("|C%02X%02X%02X", label.Red(), label.Green(), label.Blue()) +
                  StripFormatCodes(GetText()));
}

void ColourButtonObject::Hide() {
    if (picker_) picker_->Hide();
    ButtonObject::Hide();
}

void ColourButtonObject::OpenColourPicker() {
    picker_ = NewObject<ColourObject>(
        nullptr, {tag::Text(title_.Length() > 1 ? title_ : WString("Color")), tag::Id(GetId())});
    if (!picker_) return;
    picker_->SetCol(colour_);
    picker_->SetTarget(this);
    double x = mouse.x - picker_->GetWidth() / 2, y = mouse.y - 50;
    VeltroGUI::ClampWindowPosition(&x, &y, picker_->GetWidth(), picker_->GetHeight());

    const GuiRef<> self = this;
    const AttentionGuard attention;
    const ModalLoop loop;
    if (colourPickerHooks.opened) colourPickerHooks.opened();
    picker_->ShowColourControl(x, y);
    while (self && picker_ && picker_->IsShown() && ProgramRunning) MainLoopPass();
}

void ColourButtonObject::ApplyPickedColour(int message, bool cancelled) {
    SetColour(picker_->GetColour());
    if (message == MSG_COLOURCHANGED && colourPickerHooks.closed) colourPickerHooks.closed(cancelled);
    SendGUIMessage(GetParent(), this, message, cancelled);
}

void ColourButtonObject::MousePressEnded(bool released) {
    const bool isLeft = press_.Message() == MSG_MBUTTON1DOWN;
    if (!isLeft || !released || !IsMouseOver()) return ButtonObject::MousePressEnded(released && !isLeft);
    SetState(STATE_HIGHLIGHTED);
    const GuiRef<> self = this;
    SendGUIMessage(GetParent(), this, MSG_PRESSED, static_cast<MessParam>(mouse.x));
    if (self) OpenColourPicker();
}

void ColourButtonObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    const GuiRef<> self = this;
    switch (message) {
    case MSG_COLOURCHANGING:
    case MSG_COLOURCHANGED:
        if (picker_ && sender == picker_.get()) ApplyPickedColour(message, p1 != 0);
        break;
    case MSG_MBUTTON1DOWN:
    case MSG_MBUTTON2DOWN:
        SetState(STATE_SELECTED);
        press_.BeginSharedMousePress(*this, message);
        SendGUIMessage(GetParent(), this, MSG_SELECTED, p1, PointerToMessageParam(picker_.get()));
        if (self && direct_ && message == MSG_MBUTTON1DOWN)
            SendGUIMessage(GetParent(), this, MSG_COLOURCHANGED);
        break;
    default: ButtonObject::OnMess(sender, message, p1, p2, p3); break;
    }
}

} // namespace ambrel
