#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/paths/PathMoves.h"
#include "editor/scene/paths/PathValues.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/ActorMouse.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/VisionChapter.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

using platform::IsHeld;

constexpr int OpenHand = pointer::Hand3, ClosedHand = pointer::Hand5;
/// Largest distance from a control point at which the mouse can still click it, in pixels.
constexpr double Reach = 8;

WString Seconds(double time) {
    return WString(time) + u"s|C000000";
}

/// True if there is a very small actor at this position. The mark of a control point would hide it.
bool IsOnSmallActor(const Editor& editor, double x, double y) {
    return std::ranges::any_of(editor.currentChapter->Actors(), [&](const Actor* actor) {
        const GObject* object = actor->FirstObject();
        if (!object || !object->IsVisible() || object->TestFlags(FLAG_DEAD)) return false;
        Rect area = object->GetPlacement();
        editor.view->MapRect(area, Mapping::Position);
        return std::min(area.width, area.height) < 2 * Reach && x >= area.x && x < area.x + area.width &&
               y >= area.y && y < area.y + area.height;
    });
}

} // namespace

Vector3 PathViewObject::MouseInView() const {
    return GlobalToLocal(mouse.x, mouse.y);
}

/// True if the mouse is on the current actor and the actor does not move. All its control points are then in
/// its centre, so the mouse drags the actor and not one of them. Always false if the author has opened the
/// page Path.
bool PathViewObject::IsOnMotionlessActor(double x, double y) const {
    const GObject* actor = editor_.selection->Current().Object();
    if (!actor || !IsMotionless(*EditedPath()) || editor_.bars->IsPathPageOpen()) return false;
    Rect area = actor->GetPlacement();
    GetParent()->MapRect(area, Mapping::Position);
    const auto coverMarks = [](double& start, double& length) {
        const double missing = std::max(0.0, 2 * Reach - length);
        start -= missing / 2;
        length += missing;
    };
    coverMarks(area.x, area.width);
    coverMarks(area.y, area.height);
    return x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height;
}

/// Returns the index of the control point at this position, or -1 if there is none. If there are several,
/// prefers the selected one.
int PathViewObject::PointAt(double x, double y) const {
    const StepPath* path = EditedPath();
    if (!path || (!editor_.bars->IsPathPageOpen() && IsOnSmallActor(editor_, x, y))) return -1;
    const int hidden = Shows(EndPoints) ? 0 : 1;
    // True if a click here drags the actor and not a control point. False if the actor ignores the mouse,
    // because it cannot be dragged then.
    const bool onActor =
        IsOnMotionlessActor(x, y) && !editor_.selection->Current().Object()->TestFlags(FLAG_DEAD);
    const auto isHit = [&](int point) {
        if (point < hidden || point >= path->PointCount() - hidden) return false;
        Vector3 at = path->GetPosition(point);
        if (onActor && IsSameValue(at, path->GetPosition(1))) return false;
        GetParent()->MapPoint(at.x, at.y, Mapping::Position);
        return at.x - Reach <= x && x < at.x + Reach && at.y - Reach <= y && y < at.y + Reach;
    };
    if (isHit(selectedPoint_)) return selectedPoint_;
    for (int point = hidden; point < path->PointCount(); ++point)
        if (isHit(point)) return point;
    return -1;
}

bool PathViewObject::HitTest(int message, double x, double y) {
    if (drag_.IsActive()) return true;
    const StepPath* path = EditedPath();
    const ResizeObject* frame = editor_.selection->DragFrame(editor_.selection->currentIndex);
    if (!path || (frame && frame->IsDragging())) {
        SetPointUnderMouse(-1);
        return false;
    }
    const RotationRing::Handle before = handle_;
    SetPointUnderMouse(PointAt(x, y));
    handle_ = Shows(RotateHandles) && pointUnderMouse_ < 0 ? RotationRingOf(*path).HandleAt(x, y)
                                                           : RotationRing::None;
    if (handle_ != RotationRing::None || before != RotationRing::None)
        VeltroGUI::SetCursor(RotationRing::MousePointerFor(handle_));
    const bool overPoint = pointUnderMouse_ >= 0;
    if (overPoint)
        VeltroGUI::SetCursor(mouse.buttons[0] ? ClosedHand : OpenHand);
    else if (CurrentMousePointer() == OpenHand || CurrentMousePointer() == ClosedHand)
        VeltroGUI::SetCursor(pointer::Arrow);

    switch (message) {
    case MSG_MOUSEMOVE:
    case MSG_MBUTTON1DOWN: return overPoint || handle_ != RotationRing::None;
    case MSG_MBUTTON2DOWN:
    case MSG_MBUTTON2UP: return overPoint;
    case MSG_MBUTTON3DOWN:
    case MSG_MBUTTON3UP:
    case MSG_INTELLIWHEEL: return true;
    default: return false;
    }
}

void PathViewObject::SetPointUnderMouse(int point) {
    if (point == pointUnderMouse_) return;
    pointUnderMouse_ = point;
    if (toolTipHooks.hide) toolTipHooks.hide();
    toolTip_.Clear();
    if (point >= 0) {
        SetToolTip(DescribePoint(*EditedPath(), point));
        if (toolTipHooks.start) toolTipHooks.start();
    }
    Invalidate();
}

WString PathViewObject::DescribePoint(const StepPath& path, int point) const {
    const int last = path.PointCount() - 2; // Index of the last control point that the actor reaches.
    const WString locked = u"|Cff0000 (Locked)|C000000";
    WString text = point == 0          ? WString(u"Start Control Point")
                   : point == 1        ? WString(u"Start Point")
                   : point == last     ? WString(u"End Point")
                   : point == last + 1 ? WString(u"End Control Point")
                                       : u"Point " + WString(point);
    if (point < 1 || point > last) return text;
    if (path.IsSegmentLocked(point)) text << locked;
    if (point < last) text << u"\nSegment Time: |C770000" << Seconds(path.GetSegmentTime(point));
    if (point > 1 && point < last) text << u"\nTime: |C700000" << Seconds(path.GetRangeTime(0, point));
    if (point == last) {
        text << u"\nTotal Time: |C770000" << Seconds(path.GetRangeTime(0, point));
        if (path.KeepsTotalTime()) text << locked;
    }
    return text;
}

void PathViewObject::OnMess(GObject*, int message, MessParam p1, MessParam p2, MessParam p3) {
    switch (message) {
    case MSG_MOUSEEXIT:
        SetPointUnderMouse(-1);
        if (!drag_.IsActive()) VeltroGUI::SetCursor(pointer::Arrow);
        break;
    case MSG_MBUTTON1DOWN: Press(); break;
    case MSG_MOUSEMOVE:
        if (drag_.IsActive()) draggedPoint_ >= 0 ? MovePointToMouse() : RotateByMouse();
        break;
    case MSG_MBUTTON2DOWN: SelectPointUnderMouse(); break;
    case MSG_MBUTTON2UP:
    case MSG_MBUTTON3DOWN:
    case MSG_MBUTTON3UP:
    case MSG_INTELLIWHEEL: SendGUIMessage(vscreen.GetScreen(), this, message, p1, p2, p3); break;
    default: break;
    }
}

/// Called when the right mouse button is pressed. Selects the control point under the mouse, because the
/// context menu that opens later refers to it.
void PathViewObject::SelectPointUnderMouse() {
    if (drag_.IsActive() || pointUnderMouse_ < 0) return;
    SetSelectedPoint(pointUnderMouse_);
    editor_.selection->EditActorPathClicked(pointUnderMouse_, editor_.selection->currentIndex);
}

void PathViewObject::Press() {
    if (drag_.IsActive() || !EditedPath()) return;
    const Vector3 place = MouseInView();
    if (pointUnderMouse_ >= 0 && IsOnMotionlessActor(place.x, place.y)) {
        editor_.actorMouse->OnActor(*editor_.selection->Current().Object(), MSG_MBUTTON1DOWN);
        return;
    }
    if (toolTipHooks.hide) toolTipHooks.hide();
    editor_.undo->BeginDiscardableChanges();
    axisLock_ = AxisLock::None;
    lastMouse_ = {mouse.x, mouse.y, 0};
    draggedPoint_ = pointUnderMouse_;
    if (draggedPoint_ >= 0) {
        start_ = EditedPath()->GetPosition(draggedPoint_);
        Vector3 middle = start_;
        GetParent()->MapPoint(middle.x, middle.y, Mapping::Position);
        grab_ = middle - MouseInView();
        moved_ = false;
        drag_.Begin(*this);
        SetSelectedPoint(draggedPoint_);
        const Vector3 at = MouseInView();
        SendMess(this, MSG_PRESSED, static_cast<MessParam>(at.x), static_cast<MessParam>(at.y),
                 draggedPoint_);
    } else if (handle_ != RotationRing::None) {
        drag_.Begin(*this);
        RotateByMouse();
    }
}

void PathViewObject::Release() {
    draggedPoint_ = -1;
    editor_.undo->EndDiscardableChanges(true);
    const StepPath* path = EditedPath();
    if (path && path->HasPoint(pointUnderMouse_)) SetToolTip(DescribePoint(*path, pointUnderMouse_));
}

void PathViewObject::Cancel() {
    if (!drag_.IsActive()) return;
    draggedPoint_ = -1;
    handle_ = RotationRing::None;
    editor_.undo->EndDiscardableChanges(false);
}

/// While Shift is held, the control point can only be dragged horizontally or vertically. The first clear
/// movement of the mouse determines the direction: the one in which it has moved farther.
void PathViewObject::LockToAxis(Vector3& to) {
    constexpr double clear = 5;
    const double across = std::fabs(to.x - start_.x), down = std::fabs(to.y - start_.y);
    if (axisLock_ == AxisLock::None && std::max(across, down) > clear)
        axisLock_ = across >= down ? AxisLock::Horizontal : AxisLock::Vertical;
    if (axisLock_ == AxisLock::Vertical)
        to.x = start_.x;
    else
        to.y = start_.y;
}

void PathViewObject::MovePointToMouse() {
    StepPath* path = EditedPath();
    if (!path || !path->HasPoint(draggedPoint_) || editor_.selection->CurrentActor()->positionLocked) return;
    // Shorter movements of the mouse, in pixels, do not count as dragging, because the hand moves a little
    // during a click.
    constexpr double clickTravel = 2;
    const Vector3 travel = drag_.MouseDistanceSincePress();
    moved_ |= std::fabs(travel.x) > clickTravel || std::fabs(travel.y) > clickTravel;
    if (!moved_) return;

    const Vector3 from = path->GetPosition(draggedPoint_);
    Vector3 to = MouseInView() + grab_;
    GetParent()->UnmapPoint(to.x, to.y, Mapping::Position);
    // Round the distance and not the position, because the middle of an actor may be between two pixels.
    to = {start_.x + std::round(to.x - start_.x), start_.y + std::round(to.y - start_.y), from.z};
    to = editor_.values->NearestGridPosition(to);

    const bool control = IsHeld(platform::key::Control), shift = IsHeld(platform::key::Shift);
    const bool wholePath = control && shift && draggedPoint_ >= path->PointCount() - 2;
    if (!wholePath && draggedPoint_ > 0) {
        // Index of the control point with which the dragged one is aligned while Ctrl is held.
        const int neighbour = draggedPoint_ == 1 ? 2 : draggedPoint_ - 1;
        if (control)
            to = SnapToEightDirections(path->GetPosition(neighbour), to);
        else if (shift)
            LockToAxis(to);
    }
    if (to == from) return;

    const auto tell = [&](int message) {
        SendMess(this, message, static_cast<MessParam>(to.x), static_cast<MessParam>(to.y), draggedPoint_);
    };
    tell(MSG_PRECHANGE);
    {
        const PathChange change(editor_, *editor_.selection->CurrentActor());
        if (wholePath) {
            RotateAndScalePath(*path, 0, draggedPoint_, to);
        } else {
            path->SetPosition(draggedPoint_, to);
            path->Key(draggedPoint_, PathTriple::Position);
            RecalculatePath(*path);
        }
    }
    tell(MSG_POSTCHANGE);
}

/// Turns the actor while the author drags a handle of the ring around it. Around the X and Y axes, a movement
/// of one pixel turns it by one degree. Around the Z axis, it turns towards the mouse pointer. The handle for
/// the depth changes the actor's distance from the viewer instead.
void PathViewObject::RotateByMouse() {
    const StepPath* path = EditedPath();
    if (!path) return;
    const double dx = mouse.x - lastMouse_.x, dy = mouse.y - lastMouse_.y;
    const int record = editor_.selection->currentIndex;
    const auto turn = [&](double x, double y, double z) {
        editor_.values->UpdateActorRotate(x, y, z, record);
    };
    switch (handle_) {
    case RotationRing::AroundX: turn(dy, COORD_UNSET, COORD_UNSET); break;
    case RotationRing::AroundY: turn(COORD_UNSET, dx, COORD_UNSET); break;
    case RotationRing::AroundXY: turn(dy, dx, COORD_UNSET); break;
    case RotationRing::AroundZ: {
        const Vector3 centre = RotationRingOf(*path).Centre(), at = MouseInView();
        turn(COORD_UNSET, COORD_UNSET, std::atan2(at.y - centre.y, at.x - centre.x));
        break;
    }
    case RotationRing::Depth:
        editor_.values->UpdateActorLocalPos(COORD_UNSET, COORD_UNSET, dy, record);
        break;
    case RotationRing::None: break;
    }
    lastMouse_ = {mouse.x, mouse.y, 0};
    Invalidate();
}

} // namespace ambrel
