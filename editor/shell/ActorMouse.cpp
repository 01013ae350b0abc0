#include "editor/shell/ActorMouse.h"

#include "editor/Editor.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "editor/scene/WrappedText.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

using platform::IsHeld;

/// Distance in pixels. If the mouse has moved less than this between press and release, it was a click,
/// because the hand always moves a little.
constexpr int ClickTravel = 5;
/// Smallest width and height to which the mouse can resize an actor. A smaller actor would be hard to click.
constexpr double LeastSide = 4;

/// Calculates the new width or height of an actor whose edge is dragged with the mouse. The opposite edge
/// stays in place. If `symmetric` is true, the centre stays in place instead.
struct Pull {
    double length;
    double way = 0;
    // Says which edge is dragged: `near` is the left or top one, `far` the right or bottom one.
    bool near, far;
    bool symmetric;

    double Least() const { return std::min(LeastSide, length); }
    double Wanted() const { return std::max(length + way * (far - near) * (symmetric ? 2 : 1), Least()); }
    /// Returns which part of the actor stays in place: 0 is the left or top edge, 0.5 the centre, 1 the right
    /// or bottom edge.
    double Fixed() const { return symmetric ? 0.5 : near; }
};

/// Changes `width` and `height` so that the actor keeps its proportions. If the author drags a corner, the
/// side that has grown more determines the other one.
void KeepProportions(const Pull& across, const Pull& down, double& width, double& height) {
    if (across.length <= 0 || down.length <= 0) return;
    const bool sideways = across.near || across.far, upright = down.near || down.far;
    const bool byWidth = sideways && (!upright || width - across.length > height - down.length);
    const double factor = std::max({byWidth ? width / across.length : height / down.length,
                                    across.Least() / across.length, down.Least() / down.length});
    width = RoundCoordinate(across.length * factor);
    height = RoundCoordinate(down.length * factor);
}

/// Receives mouse input outside of the canvas. If the mouse is on a selected actor there, this actor gets the
/// input. Other actors are invisible outside of the canvas, so they must not get any input.
class OffCanvasObject : public GObject {
public:
    explicit OffCanvasObject(const Editor& editor) : editor_(editor) {}
    ~OffCanvasObject() override { Uninitialise(); }
    bool ContainsPoint(double, double) const override { return true; }
    bool HitTest(int, double, double) override {
        const Vector3 place = editor_.desk->MouseOnCanvas();
        if (place.x >= 0 && place.x < vscreen.canvasWidth && place.y >= 0 && place.y < vscreen.canvasHeight)
            return false;
        const Vector3 inView = editor_.view->GlobalToLocal(mouse.x, mouse.y);
        const Selection& selection = *editor_.selection;
        const int count = static_cast<int>(selection.editActors.size());
        for (int i = 0; i < count; ++i) {
            const int record = (selection.currentIndex + i) % count;
            const ResizeObject* frame = selection.DragFrame(record);
            if (!frame || !frame->IsVisible() || !frame->ContainsPoint(inView.x, inView.y)) continue;
            SetMessageReceiver(selection.editActors[record].Object());
            return true;
        }
        return false;
    }

private:
    const Editor& editor_;
};

} // namespace

void ActorMouse::Init() {
    offCanvas_.reset(new OffCanvasObject(editor_));
    offCanvas_->Create(editor_.view.get(), {tag::Z(depth::SelectionFrames - 1), tag::Suppressed(true)});
}

void ActorMouse::Begin() {
    editor_.undo->BeginDiscardableChanges();
    starts_.clear();
    const auto& records = editor_.selection->editActors;
    for (int record = 0; record < static_cast<int>(records.size()); ++record) {
        const EditActorInfo& info = records[record];
        if (!info.Object() || !info.GetStepPath()) continue;
        const TextObject* text = FindWrappedText(*info.actor);
        starts_.push_back({record, info.Object(), editor_.values->ActorRect(record), *info.GetStepPath(),
                           text ? text->GetBoxWidth() : 0});
    }
    press_ = editor_.desk->MouseOnCanvas();
    pressedPixel_ = {mouse.x, mouse.y, 0};
    moved_ = turns_ = changed_ = isBack_ = false;
}

void ActorMouse::End(bool cancelled) {
    second_ = false;
    if (starts_.empty()) return;
    starts_.clear();
    editor_.undo->EndDiscardableChanges(!cancelled && !isBack_);
}

const ActorMouse::Start* ActorMouse::DragStartOf(int record) const {
    const auto found = std::ranges::find(starts_, record, &Start::record);
    return found == starts_.end() ? nullptr : &*found;
}

void ActorMouse::Change(bool any, const std::function<void(const Start&)>& change) {
    if (!any && !changed_) return;
    if (any) editor_.undo->AddPathUndoForGesture();
    changed_ = true;
    isBack_ = !any;
    Selection& selection = *editor_.selection;
    for (const Start& start : starts_) {
        if (start.record >= static_cast<int>(selection.editActors.size())) break;
        const EditActorInfo& info = selection.editActors[start.record];
        if (!start.object || !(start.object == info.Object())) continue;
        const PathChange whole(editor_, *info.actor);
        info.GetStepPath()->CopyGeometryFrom(start.path);
        TextObject* text = FindWrappedText(*info.actor);
        if (text && text->GetBoxWidth() != start.textWidth) text->SetBoxWidth(start.textWidth);
        if (any) change(start);
    }
}

void ActorMouse::Move(int record, Vector3 way) {
    const Start* dragged = DragStartOf(record);
    if (!dragged) return;
    const auto placeOf = [&way](const Start& start) {
        return Rect(start.place.x + way.x, start.place.y + way.y, COORD_UNSET, COORD_UNSET);
    };
    way.RoundToInt();
    if (!editor_.values->MayMoveTo(record, placeOf(*dragged))) return;
    const Vector3 snapped =
        editor_.values->NearestGridPosition({placeOf(*dragged).x, placeOf(*dragged).y, 0});
    if (way.x != 0) way.x = snapped.x - dragged->place.x;
    if (way.y != 0) way.y = snapped.y - dragged->place.y;
    Change(way.x != 0 || way.y != 0,
           [&](const Start& start) { editor_.values->SetActorRect(start.record, placeOf(start)); });
}

void ActorMouse::Size(int record, int grip) {
    const auto takes = [grip](ResizeObject::Edge edge) { return (grip & edge) != 0; };
    const bool symmetric = IsHeld(platform::key::Control), inProportion = IsHeld(platform::key::Shift);
    Vector3 way = editor_.desk->MouseOnCanvas() - press_;
    way.RoundToInt();
    const bool any = ((takes(ResizeObject::Left) || takes(ResizeObject::Right)) && way.x != 0) ||
                     ((takes(ResizeObject::Top) || takes(ResizeObject::Bottom)) && way.y != 0);
    if (!DragStartOf(record) || !editor_.values->MayMoveTo(record, DragStartOf(record)->place)) return;
    Change(any, [&](const Start& start) {
        const Pull across{start.place.width, way.x, takes(ResizeObject::Left), takes(ResizeObject::Right),
                          symmetric};
        const Pull down{start.place.height, way.y, takes(ResizeObject::Top), takes(ResizeObject::Bottom),
                        symmetric};
        double width = across.Wanted(), height = down.Wanted();
        // Shift keeps the proportions. This is not possible for texts with word wrap, because their height
        // depends on the number of lines.
        if (inProportion && !start.textWidth) KeepProportions(across, down, width, height);
        // The point of the actor that stays in place: 0 is the left or top edge, 1 the right or bottom edge.
        // The top edge of a text with word wrap always stays in place, because such texts grow downwards.
        const Vector3 fixed{across.Fixed(), start.textWidth ? 0 : down.Fixed(), 0};
        editor_.values->SetActorRect(start.record,
                                     {start.place.x + (start.place.width - width) * fixed.x,
                                      start.place.y + (start.place.height - height) * fixed.y, width, height},
                                     fixed);
    });
}

/// Turns an actor around its centre. A horizontal movement of the mouse by one pixel turns it by one degree.
void ActorMouse::RotateByMouse(int record) {
    const double way = mouse.x - pressedPixel_.x;
    Change(way != 0, [&](const Start& start) {
        if (start.record != record) return;
        const int point = editor_.selection->editActors[record].GetEditPointIndex();
        editor_.values->UpdateActorRotate(COORD_UNSET, COORD_UNSET,
                                          start.path.GetRotation(point).z + way * RadiansPerDegree, record);
    });
}

// --- Mouse on an actor ---

void ActorMouse::OnActor(GObject& object, int message) {
    switch (message) {
    case MSG_MBUTTON1DOWN: Press(object); break;
    case MSG_DBLCLICK: second_ = object.MessagesOnDoubleClick() == QuickPress::DoubleClickAndPress; break;
    case MSG_MOUSEMOVE:
        if (actorPress_.IsActive() && drags_) DragActor();
        break;
    default: break;
    }
}

void ActorMouse::Release(bool released) {
    Selection& selection = *editor_.selection;
    const bool isDouble = second_;
    End();
    if (!released || moved_ || !selection.CurrentActor()) return;
    editor_.bars->commands->ShowClickOfButton();
    if (isDouble && selection.CurrentActor()->TypeCode() == ActorTypeCode::Button) {
        editor_.bars->OpenPage(Page::States);
        editor_.bars->button->SelectCaptionText();
    }
    if (!chooses_) return;
    selection.SelectOnly(*selection.CurrentActor());
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_SELECTION);
}

void ActorMouse::Press(GObject& object) {
    drags_ = editor_.selection->ActorObjectClicked(&object);
    actorPress_.Begin(object);
    Begin();
    chooses_ = editor_.selection->editActors.size() > 1 && !IsHeld(platform::key::Control) &&
               !IsHeld(platform::key::Shift);
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_SELECTION);
}

bool ActorMouse::HasMouseMoved() {
    moved_ |=
        std::max(std::abs(mouse.x - pressedPixel_.x), std::abs(mouse.y - pressedPixel_.y)) > ClickTravel;
    return moved_;
}

void ActorMouse::DragActor() {
    namespace key = platform::key;
    if (IsHeld(key::Shift) || IsHeld(key::Alt) || !HasMouseMoved()) return;
    Selection& selection = *editor_.selection;
    if (starts_.empty() || !selection.CurrentActor()->positionLocked)
        return Move(selection.currentIndex, editor_.desk->MouseOnCanvas() - press_);
    // A locked actor is usually a background. Therefore, it is not dragged. Instead, the mouse draws a
    // rectangle that selects the actors inside.
    actorPress_.End();
    End();
    editor_.view->BeginMarquee(pressedPixel_);
}

// --- Mouse on the frame around an actor ---

void ActorMouse::OnSelectionFrameMessage(int record, int message) {
    switch (message) {
    case MSG_PRECHANGE:
        Begin();
        turns_ = !editor_.selection->DragFrame(record)->IsMoving() && IsHeld(platform::key::Alt);
        break;
    case MSG_POSTCHANGE: End(); break;
    case MSG_DRAG: DragFrame(record); break;
    default: break;
    }
}

void ActorMouse::DragFrame(int record) {
    if (!HasMouseMoved()) return;
    const ResizeObject& frame = *editor_.selection->DragFrame(record);
    if (turns_) return RotateByMouse(record);
    if (!frame.IsMoving()) return Size(record, frame.GetDraggedEdges());
    Vector3 way = editor_.desk->MouseOnCanvas() - press_;
    const bool atSide = frame.GetDraggedEdges() & (ResizeObject::Left | ResizeObject::Right);
    if (IsHeld(platform::key::Shift)) (atSide ? way.y : way.x) = 0;
    Move(record, way);
}

// --- Mouse on the mini bar ---

void ActorMouse::OnMiniBarMessage(int message, MessParam p1) {
    switch (message) {
    case MSG_PRECHANGE: Begin(); break;
    case MSG_POSTCHANGE: End(); break;
    case MSG_DRAG: Move(editor_.selection->currentIndex, *PointerFromMessageParam<const Vector3>(p1)); break;
    default: break;
    }
}

} // namespace ambrel
