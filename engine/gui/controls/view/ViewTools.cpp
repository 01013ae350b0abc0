#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

/// Time in milliseconds between two steps in which the selection rectangle is animated.
constexpr int MarqueePeriod = 20;
/// If the mouse moves by more than this number of pixels while a button is pressed, this counts as dragging.
/// For zooming, the distance is larger, because a click without dragging zooms, too.
constexpr double SelectDistance = 5, ZoomDistance = 40, PanDistance = 4;
constexpr double ZoomIn = 1.1f, ZoomOut = 0.9f, LeastZoom = 0.1f;

bool IsFar(const Vector3& way, double distance) {
    return std::fabs(way.x) > distance || std::fabs(way.y) > distance;
}

} // namespace

bool ViewObject::HitTest(int message, double, double) {
    return message < MSG_KEYDOWN || message > MSG_CHARKEYUP;
}

void ViewObject::SetZoomMode(bool on) {
    zoomMode_ = on;
    EndMousePresses();
    VeltroGUI::SetCursor(pointer::Arrow);
}

void ViewObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    if (!interactive_) {
        vscreen.GetScreen()->SendMess(sender, message, p1, p2, p3);
        return;
    }
    switch (message) {
    case MSG_MOUSEENTER: VeltroGUI::SetCursor(zoomMode_ ? pointer::Magnifier : pointer::Arrow); break;
    case MSG_MOUSEEXIT: VeltroGUI::SetCursor(pointer::Arrow); break;
    case MSG_MBUTTON1DOWN: Press(); break;
    case MSG_MOUSEMOVE: Move(); break;
    case MSG_MBUTTON2DOWN:
        if (!zoomMode_) break;
        panning_ = false;
        pan_ = {mouse.x, mouse.y, 0};
        rightPress_.Begin(*this, message);
        break;
    default: break;
    }
}

void ViewObject::SetInteractive(bool interactive) {
    interactive_ = interactive;
    EndMousePresses();
}

void ViewObject::EndMousePresses() {
    HideMarquee();
    press_.End();
    rightPress_.End();
}

void ViewObject::Press() {
    cancelled_ = false;
    // Dragging only has an effect in zoom mode, or if the user can draw selection rectangles. Otherwise, do
    // not follow the mouse.
    if (zoomMode_ || viewHooks.selected) press_.Begin(*this);
}

void ViewObject::BeginMarquee(const Vector3& pressed) {
    if (!viewHooks.selected) return;
    cancelled_ = false;
    press_.Begin(*this);
    press_.SetPressPosition(pressed);
    Move();
}

void ViewObject::CancelMarquee() {
    HideMarquee();
    cancelled_ = true;
}

void ViewObject::HideMarquee() {
    if (!std::exchange(marquee_, false)) return;
    GetOrCreateTimer().Stop();
    Invalidate();
}

void ViewObject::Move() {
    if (zoomMode_) VeltroGUI::SetCursor(pointer::Magnifier);
    if (press_.IsActive() && !cancelled_) {
        if (!marquee_ && IsFar(press_.MouseDistanceSincePress(), zoomMode_ ? ZoomDistance : SelectDistance)) {
            marquee_ = true;
            GetOrCreateTimer().Start(MarqueePeriod);
        }
        if (marquee_) Invalidate();
    }
    if (!rightPress_.IsActive()) return;
    const Vector3 way{mouse.x - pan_.x, mouse.y - pan_.y, 0};
    panning_ |= IsFar(way, PanDistance);
    if (!panning_) return;
    SetOffset({offset_.x - way.x, offset_.y - way.y, 0});
    pan_ = {mouse.x, mouse.y, 0};
    NotifyZoomed();
}

Rect ViewObject::MarqueeRectangle() const {
    const Vector3& start = press_.Start();
    Rect area;
    area.SetCorners(std::min(start.x, mouse.x), std::min(start.y, mouse.y), std::max(start.x, mouse.x),
                    std::max(start.y, mouse.y));
    return area;
}

void ViewObject::Release(bool released) {
    const bool dragged = marquee_;
    Rect area = MarqueeRectangle();
    HideMarquee();
    if (!released || cancelled_) return;
    const Vector3 origin = GlobalToLocal(0, 0);
    area.x += origin.x;
    area.y += origin.y;
    if (zoomMode_ && dragged) {
        ZoomToMarquee(area);
    } else if (zoomMode_) {
        ZoomAndCentreAt(zoom_.x * ZoomIn, zoom_.y * ZoomIn, area.x, area.y);
        RoundZoomToOne();
    } else if (dragged && viewHooks.selected) {
        UnmapRect(area, Mapping::Position);
        viewHooks.selected(area);
    }
}

void ViewObject::ZoomToMarquee(const Rect& marquee) {
    const auto seen = [](double pixels, double zoom, double extent) {
        return std::max(1.0, std::min(pixels / zoom, extent));
    };
    const double width = marquee.width - 2, height = marquee.height - 2;
    const Rect open = GetUncoveredArea();
    // Zoom in so far that the whole rectangle is visible. Use the same factor for width and height.
    const double zoom = std::min(open.width / seen(width, zoom_.x, open.width),
                                 open.height / seen(height, zoom_.y, open.height));
    ZoomAndCentreAt(zoom, zoom, marquee.x + width / 2, marquee.y + height / 2);
    // If Shift is pressed, the user can continue zooming. Otherwise, end the zoom mode.
    if (platform::IsHeld(platform::key::Shift)) return;
    SendGUIMessage(GetParent(), this, MSG_ZOOMOFF);
    SetZoomMode(false);
}

void ViewObject::ZoomOutOnRelease(bool released) {
    if (!released || panning_) return;
    if (zoom_.x * ZoomOut <= LeastZoom || zoom_.y * ZoomOut <= LeastZoom) return;
    const Vector3 point = GlobalToLocal(mouse.x, mouse.y);
    ZoomAndCentreAt(zoom_.x * ZoomOut, zoom_.y * ZoomOut, point.x, point.y);
    RoundZoomToOne();
}

} // namespace ambrel
