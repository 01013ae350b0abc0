#pragma once

#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// A text beside, above or below a control. A click on the text puts the cursor into the control's field,
/// ticks a check box or presses a button.
class LabelObject : public TextObject {
public:
    static constexpr TagKey<GObject*> Control{100006};

    ~LabelObject() override { Uninitialise(); }
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    /// The second click of a double click must not press a button again.
    QuickPress MessagesOnDoubleClick() override {
        return control_ && control_->GetType() == ObjectType::Button ? QuickPress::DoubleClick
                                                                     : TextObject::MessagesOnDoubleClick();
    }

private:
    void ActivateLabelledControl();

    GuiRef<> control_;
    PressCapture press_{[this](bool released) {
        if (released && IsMouseOver()) ActivateLabelledControl();
    }};
};

} // namespace ambrel
