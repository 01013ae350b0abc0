#include "engine/gui/controls/PressCapture.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/VeltroGUI.h"

namespace ambrel {

namespace {
constexpr int CapturedMessages[] = {MSG_MOUSEMOVE, MSG_MBUTTON1UP};
}

void PressCapture::Begin() {
    Begin({mouse.x, mouse.y, 0});
}

void PressCapture::Begin(const Vector3& start) {
    if (active_) return;
    active_ = true;
    start_ = start;
    // Registered, the object is the only one under the mouse; listening, it also hears what its children get.
    RegisterGObject(&object_);
    for (const int message : CapturedMessages) AddMessageListener(&object_, message);
}

void PressCapture::End() {
    if (!active_) return;
    active_ = false;
    for (const int message : CapturedMessages) RemoveMessageListener(&object_, message);
    UnregisterGObject(&object_);
}

Vector3 PressCapture::Travel() const {
    return {mouse.x - start_.x, mouse.y - start_.y, 0};
}

} // namespace ambrel
