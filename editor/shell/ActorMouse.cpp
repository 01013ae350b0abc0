#include "editor/shell/ActorMouse.h"

#include "editor/Editor.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "editor/scene/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/ViewObject.h"
#include "platform/Desktop.h"

#include <cmath>
#include <utility>

namespace ambrel {

namespace {

/// A hand is never quite still while it clicks.
constexpr int ClickTravel = 5;

bool IsHeld(int key) {
    return platform::Desktop::Current().IsKeyDown(key);
}

Rect Moved(double dx, double dy) {
    return {dx, dy, COORD_UNSET, COORD_UNSET};
}

} // namespace

void ActorMouse::Begin() {
    editor_.undo->EndRunningStep();
    starts_.clear();
    for (const EditActorInfo& record : editor_.selection->editActors) {
        const GObject* object = record.Object();
        starts_.push_back({object, object ? object->GetPlacement() : Rect()});
    }
    press_ = editor_.desk->MouseOnCanvas();
    moved_ = false;
}

void ActorMouse::End() {
    editor_.undo->EndRunningStep();
    starts_.clear();
}

void ActorMouse::ChangeAll(const Rect& by, bool ignoreMoveLock) {
    const Selection& selection = *editor_.selection;
    for (size_t i = 0; i < starts_.size() && i < selection.editActors.size(); ++i) {
        GObject* object = starts_[i].object.Get();
        if (!object || object != selection.editActors[i].Object()) continue;
        const Rect& start = starts_[i].place;
        const auto changed = [](double value, double change) {
            return IsUnset(change) ? COORD_UNSET : value + change;
        };
        editor_.values->SetActorObjectRect(*object,
                                           {changed(start.x, by.x), changed(start.y, by.y),
                                            changed(start.width, by.width), changed(start.height, by.height)},
                                           static_cast<int>(i), true, ignoreMoveLock);
    }
}

// --- An actor's own object ---

void ActorMouse::OnActor(GObject& object, int message, MessParam p1, MessParam p2) {
    switch (message) {
    case MSG_MBUTTON1DOWN: Press(object, p1, p2); break;
    case MSG_MOUSEMOVE:
        if (editor_.selection->IsDragging()) DragActor();
        break;
    case MSG_MBUTTON1UP: Release(object); break;
    default: break;
    }
}

void ActorMouse::Release(GObject& object) {
    Selection& selection = *editor_.selection;
    selection.ActorObjectReleased(&object);
    End();
    if (!std::exchange(chooses_, false) || moved_ || !selection.CurrentActor()) return;
    selection.SelectOnly(*selection.CurrentActor());
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_SELECTION);
}

void ActorMouse::Press(GObject& object, MessParam p1, MessParam p2) {
    editor_.selection->ActorObjectClicked(&object, double(p1), double(p2));
    Begin();
    chooses_ = editor_.selection->editActors.size() > 1 && !IsHeld(platform::key::Control);
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_SELECTION);
    const Actor* actor = editor_.selection->CurrentActor();
    if (actor && (actor->TypeCode() == ActorTypeCode::Text || actor->TypeCode() == ActorTypeCode::Button))
        SendGUIMessage(editor_.bars->font.get(), &object, MSG_PRESSED, p1, p2);
}

void ActorMouse::DragActor() {
    namespace key = platform::key;
    const Actor* actor = editor_.selection->CurrentActor();
    if (!actor || actor->positionLocked || IsHeld(key::Shift) || IsHeld(key::Alt)) return;
    const Vector3 way = editor_.desk->MouseOnCanvas() - press_;
    moved_ |=
        std::abs(RoundCoordinate(way.x)) > ClickTravel || std::abs(RoundCoordinate(way.y)) > ClickTravel;
    if (moved_) ChangeAll(Moved(way.x, way.y), false);
}

// --- The frame around an actor ---

bool ActorMouse::IsFrameDragged() const {
    const Selection& selection = *editor_.selection;
    for (int i = 0; i < static_cast<int>(selection.editActors.size()); ++i) {
        const ResizeObject* frame = selection.DragFrame(i);
        if (frame && frame->IsDragging()) return true;
    }
    return miniBarDragged_;
}

void ActorMouse::OnFrame(int record, int message, MessParam p1, MessParam p2) {
    switch (message) {
    case MSG_MBUTTON1DOWN: Begin(); break;
    case MSG_MBUTTON1UP: End(); break;
    case MSG_DRAG:
        if (record < static_cast<int>(starts_.size()) && starts_[record].object)
            DragFrame(record, *FromParam<const Rect>(p1), *FromParam<const Rect>(p2));
        break;
    default: break;
    }
}

void ActorMouse::DragFrame(int record, const Rect& inside, const Rect& position) {
    const bool moving = editor_.selection->DragFrame(record)->IsMoving();
    const Rect& start = starts_[record].place;
    // The frame stands on whole pixels, its actor need not: so little is no change.
    const Vector3 zoom = editor_.view->GetScale();
    const auto change = [](double before, double now, double scale) {
        if (IsUnset(now)) return COORD_UNSET;
        return std::fabs(now - before) < std::max(1.0, 1 / scale) ? 0 : now - before;
    };
    Rect by(change(start.x, position.x, zoom.x), change(start.y, position.y, zoom.y), COORD_UNSET,
            COORD_UNSET);
    if (!moving) {
        by.width = change(start.width, inside.width, zoom.x);
        by.height = change(start.height, inside.height, zoom.y);
    }
    ChangeAll(by, !moving);
}

// --- The mini bar ---

void ActorMouse::OnMiniBar(int message, MessParam p1) {
    const Actor* actor = editor_.selection->CurrentActor();
    if (!actor || actor->positionLocked) {
        miniBarDragged_ = false;
        return;
    }
    switch (message) {
    case MSG_PRECHANGE:
        Begin();
        miniBarDragged_ = true;
        break;
    case MSG_POSTCHANGE:
        End();
        miniBarDragged_ = false;
        break;
    case MSG_DRAG: {
        const GObject* object = editor_.selection->Current().Object();
        const int current = editor_.selection->currentIndex;
        if (!object) break;
        // Without a press before it, the move is a gesture of its own.
        const bool alone = starts_.empty();
        if (alone) Begin();
        const Rect& place = *FromParam<const Rect>(p1);
        const Rect& start = starts_[current].place;
        Vector3 way{place.x, place.y, 0};
        if (place.flag) {
            way += {object->GetX() - start.x, object->GetY() - start.y, 0};
        } else {
            Vector3 margin{Selection::FrameMargin, Selection::FrameMargin, 0};
            editor_.view->UnmapPoint(margin.x, margin.y, Mapping::Size);
            way += {margin.x - start.x, margin.y - start.y, 0};
        }
        ChangeAll(Moved(way.x, way.y), false);
        if (alone) End();
        break;
    }
    default: break;
    }
}

} // namespace ambrel
