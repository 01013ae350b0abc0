#pragma once

#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/controls/ButtonObject.h"

#include <utility>

namespace ambrel {

/// A button that stays pressed while its option is selected. The owner of the button must call
/// ShowAsPressed() when the option changes.
class LatchButton : public ButtonObject {
public:
    void ShowAsPressed(bool latched) {
        const bool wasLatched = std::exchange(latched_, latched);
        if (TestFlags(FLAG_DISABLED)) return;
        if (latched)
            SetState(STATE_SELECTED);
        else if (wasLatched)
            // Highlight the button only if the mouse is over it. Otherwise, it would stay highlighted,
            // because the highlight is only removed when the mouse leaves the button.
            SetState(GOver == this ? STATE_HIGHLIGHTED : STATE_NORMAL);
    }
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override {
        ButtonObject::OnMess(sender, message, p1, p2, p3);
        RestorePressedState();
    }

protected:
    void MousePressEnded(bool released) override {
        const GuiRef<> self = this;
        ButtonObject::MousePressEnded(released);
        if (self) RestorePressedState();
    }

private:
    void RestorePressedState() {
        if (latched_ && !TestFlags(FLAG_DISABLED)) SetState(STATE_SELECTED);
    }

    bool latched_ = false;
};

} // namespace ambrel
