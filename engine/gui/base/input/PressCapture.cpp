#include "engine/gui/base/input/PressCapture.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/MouseTracking.h"

#include <algorithm>

namespace ambrel {

void PressCapture::BeginSharedMousePress(GObject& holder, int message) {
    if (active_) return;
    active_ = true;
    takesAll_ = released_ = isLost_ = false;
    message_ = message;
    holder_ = &holder;
    start_ = {mouse.x, mouse.y, 0};
    gui.presses.push_back(this);
}

void PressCapture::Begin(GObject& holder, int message) {
    if (active_) return;
    const bool isTaken = std::ranges::any_of(gui.presses, [&](const PressCapture* press) {
        return press->takesAll_ && !(press->holder_ == &holder);
    });
    BeginSharedMousePress(holder, message);
    // If another object already receives all mouse input, do not take it away.
    if (isTaken) return;
    takesAll_ = true;
    // The holder becomes the only object that receives mouse input. It is also registered as a listener, so
    // that it is informed when the mouse moves over its children.
    ExclusiveObjects.push_back(&holder);
    AddMessageListener(&holder, MSG_MOUSEMOVE);
}

void PressCapture::UnregisterPress() {
    if (!active_) return;
    active_ = false;
    std::erase(gui.presses, this);
    GObject* holder = holder_.Get();
    if (!takesAll_ || !holder) return;
    RemoveMessageListener(holder, MSG_MOUSEMOVE);
    // Remove only one entry. An open dialog has two: one because it is modal, and one for this press.
    const auto last = std::find(ExclusiveObjects.rbegin(), ExclusiveObjects.rend(), holder);
    if (last != ExclusiveObjects.rend()) ExclusiveObjects.erase(last.base() - 1);
}

void PressCapture::End() {
    if (!active_) return;
    UnregisterPress();
    if (takesAll_) SetGOverFromMouse(MSG_MOUSEMOVE, mouse.x, mouse.y);
}

Vector3 PressCapture::MouseDistanceSincePress() const {
    return {mouse.x - start_.x, mouse.y - start_.y, 0};
}

/// True if the press was interrupted. This is also the case if the mouse button was released before the press
/// was registered, e.g. because a message box has opened.
bool PressCapture::WasPressLost() const {
    const GObject* holder = holder_.Get();
    return isLost_ || !holder || holder->TestFlags(FLAG_DISABLED) || !IsClickable(*holder) ||
           !(released_ || mouse.buttons[(message_ - MSG_MBUTTON1DOWN) / 2]);
}

void PressCapture::MarkPressesReleased(int message) {
    for (PressCapture* press : gui.presses) press->released_ |= press->message_ == message - 1;
}

void PressCapture::CallEndedPressCallbacks() {
    const auto isOver = [](const PressCapture* press) { return press->released_ || press->WasPressLost(); };
    // Search again after each callback, because it may begin, end or destroy other presses.
    while (gui.tracking) {
        const auto found = std::ranges::find_if(gui.presses, isOver);
        if (found == gui.presses.end()) return;
        PressCapture& press = **found;
        const bool released = !press.WasPressLost(), tookAll = press.takesAll_;
        const auto over = press.over_;
        press.UnregisterPress();
        RequestMainLoopPass();
        over(released);
        if (tookAll) SetGOverFromMouse(MSG_MOUSEMOVE, mouse.x, mouse.y);
    }
}

void PressCapture::MarkPressesLost(const GObject& holder) {
    for (PressCapture* press : gui.presses)
        if (press->holder_ == &holder) press->isLost_ = true;
}

bool PressCapture::IsPressed(const GObject& holder) {
    return std::ranges::any_of(gui.presses,
                               [&](const PressCapture* press) { return press->holder_ == &holder; });
}

} // namespace ambrel
