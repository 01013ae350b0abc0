#include "engine/gui/controls/LabelObject.h"

#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/controls/FieldOrder.h"

namespace ambrel {

void LabelObject::ParseTag(const TagItem& item) {
    TextObject::ParseTag(item);
    if (item.id == Control.id) control_ = Control.Of(item);
}

void LabelObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    TextObject::OnMess(sender, message, p1, p2, p3);
    if (message == MSG_MBUTTON1DOWN) press_.BeginSharedMousePress(*this, message);
}

void LabelObject::ActivateLabelledControl() {
    if (!control_) return;
    const bool isDisabled = control_->TestFlags(FLAG_DISABLED);
    switch (control_->GetType()) {
    case ObjectType::CheckBox: control_->SendMess(this, MSG_HOTKEY); break;
    case ObjectType::Button:
        if (!isDisabled) PostGUIMessage(control_->GetParent(), control_.Get(), MSG_RELEASED);
        break;
    default: isDisabled ? BeginIgnoredText() : MoveCaretToNextField(*control_.Get(), nullptr, false);
    }
}

} // namespace ambrel
