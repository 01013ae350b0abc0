#include "editor/Editor.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/PosBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/shell/Desk.h"
#include "editor/shell/EditorHooks.h"
#include "editor/shell/TextEditing.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

namespace {

bool IsTyping(const Actor& actor) {
    if (actor.TypeCode() != ActorTypeCode::Text) return false;
    const TextObject* text = static_cast<const TextActor&>(actor).GetTextObject();
    return text && text->IsEditing();
}

} // namespace

// --- The edited control point ---

void Selection::SetEditPathEvent(int point, int record) {
    EditActorInfo& info = editActors[record];
    info.SetEditPathEvent(point);
    if (record == currentIndex) editor_.pathView->SetSelectedPoint(info.controlPoint);
}

void Selection::EditActorPathClicked(int point, int record) {
    if (editor_.viewMode != ViewMode::Actors) return;
    EditActorInfo& info = editActors[record];
    const StepPath* path = info.GetStepPath();
    if (path && !editor_.pathView->Shows(PathViewObject::EndPoints)) {
        point = std::clamp(point, 1, path->GetLastPointIndex() - 1);
    }
    SetEditPathEvent(point, record);
    ShowActorAtEditedPoint(record);
    SetSelectBox(record);
    if (record == currentIndex) editor_.bars->UpdateVisibleBars();
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_TIMELINEPOINTSEL, info.GetEditPointIndex() - 1,
                   PointerToMessageParam(info.actor));
}

void Selection::EditActorUpdateLook(int record) {
    ShowActorAtEditedPoint(record);
    SetSelectBox(record);
}

void Selection::UpdateActorDisplay(Actor& actor) {
    const int record = IndexOf(&actor);
    if (record >= 0)
        EditActorUpdateLook(record);
    else
        actor.ShowAtPathPoint(actor.GetEditedPathPoint());
}

void Selection::ShowActorAtEditedPoint(int record) {
    const EditActorInfo& info = editActors[record];
    GObject* object = info.Object();
    if (!object || !info.EditedPointEvent()) return;
    info.actor->ShowAtPathPoint(info.GetEditPointIndex());
    if (info.lookState) info.EditedPointEvent()->ApplyObjectFlags(info.lookState, object);

    const MiniBar* wishes = editor_.bars->mini.get();
    if (!wishes || info.actor->serial != shownActor_) return;
    // Show a text opaque while the author is typing. Some texts fade in, so they are invisible at their first
    // control point.
    const bool isSolid = wishes->ShowsActorOpaque() || IsTyping(*info.actor);
    if (isSolid) {
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
            if (FX* look = object->FindFX(state)) look->SetAlpha(0);
        }
        object->LookChanged();
    }
    if (wishes->KeepsActorInFront()) {
        object->SetPosition(COORD_UNSET, COORD_UNSET, depth::LockedActor);
    }
    editLook_ = isSolid || wishes->KeepsActorInFront();
}

// --- Frames around the selected actors ---

ResizeObject* Selection::DragFrame(int index) const {
    return index >= 0 && index < static_cast<int>(frames_.size()) ? frames_[index].get() : nullptr;
}

void Selection::UpdateSelectionFrame(int record) {
    const EditActorInfo& info = editActors[record];
    const GObject* object = info.Object();
    if (!object || !info.EditedPointEvent()) {
        if (ResizeObject* frame = DragFrame(record)) frame->Hide();
        return;
    }
    if (record >= static_cast<int>(frames_.size())) frames_.resize(record + 1);
    if (!frames_[record]) {
        frames_[record] = NewObject<ResizeObject>(editor_.view.get(),
                                                  {tag::Text("DragFrame"), tag::Z(depth::SelectionFrames),
                                                   tag::UnmappedPosition(true), tag::UnmappedSize(true),
                                                   ResizeObject::HandleMode(true), ResizeObject::Border(true),
                                                   tag::Hidden(true)});
        frames_[record]->AddMessHandler(ActorMouseHook, &editor_);
    }
    ResizeObject& frame = *frames_[record];

    double x = object->GetX(), y = object->GetY(), width = object->GetWidth(), height = object->GetHeight();
    editor_.view->MapPoint(x, y, Mapping::Position);
    editor_.view->MapPoint(width, height, Mapping::Size);
    frame.Resize(
        {x - FrameMargin, y - FrameMargin, width + 2 * FrameMargin + 1, height + 2 * FrameMargin + 1});

    Colour border, borderUnderMouse, handles, handlesUnderMouse;
    info.actor->GetPathColours(border, borderUnderMouse, handles, handlesUnderMouse);
    const auto dress = [&frame](int state, const Colour& border, const Colour& handles) {
        FX& look = *frame.FindFX(state);
        look.SetForeColour(border);
        look.SetFrameColour4(handles);
    };
    dress(STATE_NORMAL, border, handles);
    dress(STATE_HIGHLIGHTED, borderUnderMouse, handlesUnderMouse);
    frame.SetHideHandles(info.actor->sizeLocked || info.controlPoint != info.GetEditPointIndex());
    if (editor_.desk->guiShown && !frame.IsVisible()) frame.Show();
}

void Selection::SetSelectBox() {
    if (editor_.presentation->IsScenePlaying()) return;
    const int count = static_cast<int>(editActors.size());
    for (int record = 0; record < count; ++record) {
        if (record != currentIndex) UpdateSelectionFrame(record);
    }
    if (static_cast<int>(frames_.size()) > count) frames_.resize(count);
    SetSelectBox(currentIndex);
}

void Selection::SetSelectBox(int record) {
    if (editor_.presentation->IsScenePlaying()) return;
    UpdateSelectionFrame(record);
    if (record != currentIndex) return;
    UpdateCaretPosition(editor_);
    if (MiniBar* mini = editor_.bars->mini.get()) {
        const ResizeObject* frame = DragFrame(record);
        if (!frame || !frame->IsVisible()) {
            mini->Hide();
        } else {
            mini->ShowValues();
            if (!mini->IsVisible()) mini->Show();
        }
    }
    editor_.bars->position->ShowValues();
}

void Selection::SizeBoxShow(bool show) {
    if (show && !CurrentActor()) return;
    for (int record = 0; record < static_cast<int>(editActors.size()); ++record) {
        ResizeObject* frame = DragFrame(record);
        if (frame) frame->SetVisible(show);
    }
    if (MiniBar* mini = editor_.bars->mini.get()) mini->SetVisible(show);
    editor_.view->Invalidate();
}

void Selection::ScrollToCurrentActor() {
    const GObject* object = Current().Object();
    if (!object) return;
    const auto offset = [](double start, double extent, double scale, double present, double visible) {
        const double end = start + extent;
        if (end * scale < present) return scale * start - FrameMargin;
        if (start * scale > present + visible) return scale * end + FrameMargin - visible;
        return present;
    };
    const ViewObject& view = *editor_.view;
    const Vector3 scale = view.GetScale(), present = editor_.desk->SceneScrollPosition();
    const Rect open = view.GetUncoveredArea();
    const double x = offset(object->GetX(), object->GetWidth(), scale.x, present.x, open.width);
    const double y = offset(object->GetY(), object->GetHeight(), scale.y, present.y, open.height);
    if (x != present.x || y != present.y) editor_.desk->ScrollScene(x, y);
}

// --- Connecting actors with the mouse ---

namespace {

/// If the actor is a window, turns its title bar and its handle for resizing on or off. They must be off in
/// the editor, because the author moves and resizes the actor itself.
void UseOwnHandles(const GObject& object, bool use) {
    for (GObject* child : object.GetChildren())
        if (child->GetType() == ObjectType::DragBar || child->GetType() == ObjectType::ResizeBar)
            child->ChangeFlags(!use, FLAG_DEAD);
}

} // namespace

void Selection::SetupEditHooks(Actor& actor) {
    GObject* object = actor.FirstObject();
    if (!object) return;
    UseOwnHandles(*object, false);
    // This flag means that the actor ignores the mouse while the scene plays. Clear it in the editor, so that
    // the author can click on the actor. An actor that shows the previous scene keeps it, because it would
    // cover all others.
    if (actor.noMessaging && actor.TypeCode() != ActorTypeCode::LastScene) object->ClearFlags(FLAG_DEAD);
    object->AddMessHandler(ActorMouseHook, &editor_);
    object->AddMessHandler(EditorMainHook, &editor_);
    if (actor.TypeCode() != ActorTypeCode::Text) return;
    if (TextObject* text = static_cast<TextActor&>(actor).GetTextObject()) text->SetEditable(true);
}

void Selection::RemoveEditHooks(Actor& actor) {
    GObject* object = actor.FirstObject();
    if (!object) return;
    UseOwnHandles(*object, true);
    if (actor.noMessaging) object->SetFlags(FLAG_DEAD);
    object->RemoveMessHandler(ActorMouseHook);
    object->RemoveMessHandler(EditorMainHook);
}

void Selection::SetupEditHooks(VisionChapter& scene) {
    for (Actor* actor : scene.Actors()) SetupEditHooks(*actor);
}

void Selection::RemoveEditHooks(VisionChapter& scene) {
    for (Actor* actor : scene.Actors()) RemoveEditHooks(*actor);
}

// --- Switches of the View and Edit menus ---

void Selection::ToggleShowOnlySelectedActors() {
    showOnlySelected = !showOnlySelected;
    editor_.titleBar->SetCheckMark(MenuCommand::ShowOnlySelected, showOnlySelected);
    editor_.scenes->ShowAllActors();
}

void Selection::ShowUnselectedActors() {
    if (showOnlySelected) ToggleShowOnlySelectedActors();
}

void Selection::ToggleShowSelectedActorsPaths() {
    showSelectedPaths = !showSelectedPaths;
    editor_.titleBar->SetCheckMark(MenuCommand::ShowSelectedPaths, showSelectedPaths);
    editor_.pathView->Invalidate();
}

void Selection::SetRotateActorMode(bool on) {
    const bool wasOn = editor_.pathView->Shows(PathViewObject::RotateHandles);
    const bool turns = on && !wasOn;
    editor_.pathView->SetLayerVisible(PathViewObject::RotateHandles, turns);
    editor_.titleBar->SetCheckMark(MenuCommand::RotateActor, turns);
    if (on && wasOn) VeltroGUI::SetCursor(pointer::Arrow);
}

} // namespace ambrel
