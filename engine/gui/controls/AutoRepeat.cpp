#include "engine/gui/controls/AutoRepeat.h"

#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/WindowBaseObject.h"

#include <algorithm>

namespace ambrel {

void AutoRepeat::Start() {
    if (running_) return;
    running_ = true;
    ticks_ = 0;
    owner_.GetOrCreateTimer().Start(period_);
}

void AutoRepeat::Stop() {
    if (!running_) return;
    running_ = false;
    owner_.GetOrCreateTimer().Stop();
}

void AutoRepeat::Tick(std::initializer_list<WindowBaseObject*> buttons) {
    if (!running_) return;
    // True while the button is held down. Ask the button itself, because the message about its release may
    // never arrive.
    const auto isHeld = [](const WindowBaseObject* button) { return button && button->IsAnyButtonDown(); };
    if (std::ranges::none_of(buttons, isHeld)) return Stop();
    if (++ticks_ <= pause_) return;
    for (WindowBaseObject* button : buttons) {
        // If drawing is slow, the previous message may still be in the queue. Do not add another one.
        if (isHeld(button) && !HasPostedMessages()) PostGUIMessage(&owner_, button, MSG_PRESSED);
    }
}

} // namespace ambrel
