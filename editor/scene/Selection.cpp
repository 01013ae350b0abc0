#include "editor/scene/Selection.h"

#include "editor/Editor.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/PropertiesBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/ActorConversions.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/undo/SerialLookup.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

bool Overlaps(const GObject& object, const Rect& band) {
    const auto less = [](double a, double b) { return a < b && !NearlyEqual(a, b); };
    return less(band.x, object.GetX() + object.GetWidth()) && less(object.GetX(), band.x + band.width) &&
           less(band.y, object.GetY() + object.GetHeight()) && less(object.GetY(), band.y + band.height);
}

bool Contains(const Rect& band, const Rect& place) {
    return place.x >= band.x && place.y >= band.y && place.Right() <= band.Right() &&
           place.Bottom() <= band.Bottom();
}

/// Returns the control point that is edited when the actor is selected, or -1 if the actor has no path.
int PointOf(const Actor& actor) {
    return actor.FirstPath() ? actor.GetEditedPathPoint() : -1;
}

} // namespace

Selection::Selection(Editor& editor) : editor_(editor) {}
Selection::~Selection() = default;

int Selection::IndexOf(const Actor* actor) const {
    const auto found = std::find_if(editActors.begin(), editActors.end(),
                                    [actor](const EditActorInfo& each) { return each.actor == actor; });
    return !actor || found == editActors.end() ? -1 : static_cast<int>(found - editActors.begin());
}

void Selection::EditActor(Actor* actor) {
    if (!actor) return SelectNothing();
    if (MakeCurrent(*actor) && editor_.prefs.scrollOnBounds) ScrollToCurrentActor();
}

bool Selection::MakeCurrent(Actor& actor) {
    const CallTrace trace("Selection::MakeCurrent()", this);
    if (editor_.viewMode != ViewMode::Actors) editor_.scenes->EnterEditActorView();
    const int selected = IndexOf(&actor);
    if (selected < 0) ShowUnselectedActors();
    if (selected < 0 && editActors.size() > 1) editActors.resize(1);
    currentIndex = std::max(selected, 0);
    if (Current().actor == &actor && shownActor_ == actor.serial) return false;

    if (shownActor_ != actor.serial) {
        editor_.bars->mini->AllowBarToReappear();
        EndActorEditing();
        editor_.bars->button->SetEditState(STATE_NORMAL);
    }
    GObject* object = actor.FirstObject();
    if (object && !object->IsVisible()) object->Show();
    shownActor_ = actor.serial;
    Current() = {};
    Current().actor = &actor;
    editor_.view->Show();
    editor_.pathView->GObject::Show();
    SetEditPathEvent(PointOf(actor), currentIndex);
    ShowActorAtEditedPoint(currentIndex);

    if (editor_.desk->guiShown) editor_.bars->selector->Show();
    editor_.bars->RefreshPropertiesBar(&actor);
    SetSelectBox();
    if (auto* list = static_cast<ComboObject*>(editor_.toolButtonsBar->Button(ToolButtonsBar::GotoActor))) {
        list->SelectItemId(PointerToMessageParam(&actor));
    }
    if (!ToolsFor(&actor).turns) SetRotateActorMode(false);
    editor_.conversions->UpdateActorToolsItems(&actor);
    editor_.desk->SetViewToolBarHeight();
    return true;
}

void Selection::SelectNothing() {
    EndActorEditing();
    ShowUnselectedActors();
    editActors.assign(1, {});
    currentIndex = 0;
    editor_.bars->HideActorBars();
    const bool inserting = editor_.viewMode != ViewMode::Storyboard && editor_.desk->guiShown;
    editor_.objectBar->SetVisible(inserting);
    editor_.pathView->Hide();
    editor_.bars->UpdateVisibleBars();
    editor_.conversions->UpdateActorToolsItems(nullptr);
    SetSelectBox();
}

void Selection::EndActorEditing() {
    Actor* actor = shownActor_ ? FindActorBySerial(*editor_.presentation, shownActor_) : nullptr;
    const bool lookChanged = std::exchange(editLook_, false);
    shownActor_ = 0;
    if (editor_.bars->mini) editor_.bars->mini->StopKeepingActorInFront();
    if (!actor || !actor->FirstObject()) return;
    if (actor->TypeCode() == ActorTypeCode::Text) {
        TextObject* text = static_cast<TextActor*>(actor)->GetTextObject();
        if (text && text->IsEditing()) text->ExitEditFocus(true);
    }
    FX* look = actor->FirstObject()->FindFX(STATE_NORMAL);
    if (look && look->GetFadeEnabled()) look->SetFadeEnabled(false);
    if (lookChanged) actor->ShowAtPathPoint(PointOf(*actor));
}

void Selection::ResetEditActors() {
    EndActorEditing();
    editActors.assign(1, {});
    currentIndex = 0;
    frames_.clear();
    editor_.conversions->UpdateActorToolsItems(nullptr);
    if (editor_.bars->mini) editor_.bars->mini->Hide();
}

void Selection::Append(Actor& actor) {
    if (!editActors.back().actor) editActors.pop_back();
    editActors.emplace_back().actor = &actor;
}

void Selection::SelectAllActors() {
    if (!editor_.currentChapter) return;
    const UndoHistory::SelectionStep step(*editor_.undo);
    const Actor* previous = CurrentActor();
    ShowUnselectedActors();
    editActors.assign(1, {});
    for (Actor* actor : editor_.currentChapter->Actors()) {
        GObject* object = actor->FirstObject();
        if (!object || actor->TypeCode() == ActorTypeCode::LastScene) continue;
        object->Show();
        Append(*actor);
    }
    ChooseCurrentActor(previous);
    // Send key presses to the scene, so that they apply to all selected actors.
    SetActivePanel(editor_.view.get());
}

void Selection::SelectActorsFromCord(const Rect& band) {
    if (!editor_.currentChapter) return;
    const UndoHistory::SelectionStep step(*editor_.undo);
    const Actor* previous = CurrentActor();
    if (!platform::IsHeld(platform::key::Control)) editActors.assign(1, {});
    for (Actor* actor : editor_.currentChapter->Actors()) {
        const GObject* object = actor->FirstObject();
        if (!object || !object->IsVisible() || !Overlaps(*object, band) || IndexOf(actor) >= 0) continue;
        if (actor->TypeCode() == ActorTypeCode::LastScene) continue; // This actor is invisible in the editor.
        // Only select a locked actor if it is completely inside the rectangle that the author has drawn.
        // Otherwise, it is probably a background, and the author wants to select the actors in front of it.
        if (!actor->positionLocked || Contains(band, object->GetPlacement())) Append(*actor);
    }
    if (!editActors.front().actor && editor_.currentChapter->GetFirstActor()) {
        ShowUnselectedActors();
        Append(*editor_.currentChapter->GetFirstActor());
    }
    ChooseCurrentActor(previous);
}

void Selection::SelectNoActors() {
    if (!editor_.currentChapter) return;
    const UndoHistory::SelectionStep step(*editor_.undo);
    Actor* remaining = CurrentActor() ? CurrentActor() : editor_.currentChapter->GetFirstActor();
    editActors.assign(1, {});
    if (remaining) Append(*remaining);
    ChooseCurrentActor(remaining);
}

void Selection::ChooseCurrentActor(const Actor* preferred) {
    currentIndex = std::max(IndexOf(preferred), 0);
    for (int record = 0; record < static_cast<int>(editActors.size()); ++record) {
        if (const Actor* actor = editActors[record].actor) SetEditPathEvent(PointOf(*actor), record);
    }
    EditActor(CurrentActor());
    UpdateSelectionDisplay();
}

void Selection::UpdateSelectionDisplay() {
    editor_.bars->mini->AllowBarToReappear();
    SetSelectBox();
    if (showOnlySelected) editor_.scenes->ShowAllActors();
    SendGUIMessage(editor_.bars->timeLine.get(), nullptr, MSG_SELECTION);
}

void Selection::EditNeighbourActor(int step) {
    const VisionChapter* scene = editor_.currentChapter;
    if (!scene || !scene->GetActorCount()) return;
    const int count = scene->GetActorCount();
    const int position = scene->IndexOfActor(CurrentActor());
    Actor* next = scene->GetActor(position < 0 ? 0 : (position + step + count) % count);
    const UndoHistory::SelectionStep undo(*editor_.undo);
    editActors.resize(1);
    currentIndex = 0;
    EditActor(next);
    UpdateSelectionDisplay();
}

void Selection::Restore(std::vector<EditActorInfo> records, int current) {
    if (records.empty()) records.emplace_back();
    if (std::ranges::any_of(records, [this](const auto& record) { return IndexOf(record.actor) < 0; }))
        ShowUnselectedActors();
    editActors = std::move(records);
    currentIndex = std::clamp(current, 0, static_cast<int>(editActors.size()) - 1);
    for (int record = 0; record < static_cast<int>(editActors.size()); ++record) {
        SetEditPathEvent(editActors[record].controlPoint, record);
        ShowActorAtEditedPoint(record);
    }
    EditActor(CurrentActor());
    UpdateSelectionDisplay();
}

void Selection::RemoveFromSelection(const Actor& actor) {
    if (shownActor_ == actor.serial) EndActorEditing();
    const int record = IndexOf(&actor);
    if (record < 0) return;
    editActors.erase(editActors.begin() + record);
    if (record < static_cast<int>(frames_.size())) frames_.erase(frames_.begin() + record);
    if (editActors.empty()) editActors.emplace_back();
    if (currentIndex > record || currentIndex == static_cast<int>(editActors.size())) --currentIndex;
}

void Selection::SelectOnly(Actor& actor) {
    editActors = {editActors[std::max(IndexOf(&actor), 0)]};
    currentIndex = 0;
    EditActor(&actor);
    SetSelectBox();
}

bool Selection::ActorObjectClicked(GObject* object, bool toggle) {
    if (!editor_.currentChapter || editor_.presentation->IsScenePlaying()) return false;
    Actor* actor = editor_.currentChapter->FindActorFromGObject(object);
    if (!actor) return false;
    object->Show();
    editor_.bars->mini->AllowBarToReappear();
    const int selected = IndexOf(actor);
    toggle |= platform::IsHeld(platform::key::Control);
    const bool adds = toggle || platform::IsHeld(platform::key::Shift);
    if (selected < 0 && adds) {
        Append(*actor);
        EditActor(actor);
    } else if (!toggle) {
        EditActor(actor);
    } else if (editActors.size() > 1) {
        const Actor* previous = CurrentActor();
        editActors.erase(editActors.begin() + selected);
        currentIndex = std::max(IndexOf(previous), 0);
        EditActor(CurrentActor());
    }
    SetSelectBox();
    editor_.undo->EndCombinedUndoStep();
    return actor->IsHit();
}

} // namespace ambrel
