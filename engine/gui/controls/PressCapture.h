#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class GObject;

/// From a press on, all of the mouse belongs to one object, wherever the pointer goes: the object hears
/// MSG_MOUSEMOVE and MSG_MBUTTON1UP until it lets go.
class PressCapture {
public:
    explicit PressCapture(GObject& object) : object_(object) {}

    /// The object's own message handler calls it for MSG_MBUTTON1DOWN, and End for MSG_MBUTTON1UP.
    void Begin();
    /// The same for a press that another object has heard.
    void Begin(const Vector3& start);
    void End();
    bool IsActive() const { return active_; }

    /// Where the mouse was pressed, in pixels of the screen.
    const Vector3& Start() const { return start_; }
    /// How far it has come since.
    Vector3 Travel() const;

private:
    GObject& object_;
    Vector3 start_;
    bool active_ = false;
};

} // namespace ambrel
