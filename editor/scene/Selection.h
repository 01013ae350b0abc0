#pragma once

#include "editor/scene/EditActorInfo.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/host/Geometry.h"

#include <cstdint>
#include <vector>

namespace ambrel {

class Editor;
class ResizeObject;
class VisionChapter;

/// The selected actors of the edited scene. One of them is the current actor, whose values the property bars
/// show. Only this class changes the selection.
class Selection {
public:
    explicit Selection(Editor& editor);
    ~Selection();

    /// One record for each selected actor. Never empty: if nothing is selected, there is one record without
    /// an actor.
    std::vector<EditActorInfo> editActors{1};
    int currentIndex = 0;
    EditActorInfo& Current() { return editActors[currentIndex]; }
    /// Returns the current actor, or null if nothing is selected.
    Actor* CurrentActor() { return Current().actor; }
    /// Returns the index of an actor in `editActors`, or -1 if the actor is not selected.
    int IndexOf(const Actor* actor) const;
    /// Returns the frame around a selected actor, or null if it has not been created yet.
    ResizeObject* DragFrame(int index) const;

    // --- Changing the selection: functions in Selection.cpp ---

    /// Makes an actor the current one. If the actor was not selected, deselects all others. Null deselects
    /// all actors.
    void EditActor(Actor* actor);
    /// Deselects all actors and deletes their frames.
    void ResetEditActors();
    void EditNextActor() { EditNeighbourActor(1); }
    void EditPreviousActor() { EditNeighbourActor(-1); }
    void SelectAllActors();
    /// Deselects all actors except the current one.
    void SelectNoActors();
    void SelectActorsFromCord(const Rect& band);
    /// Selects the actors and control points in `records`. If `records` is empty, deselects all actors.
    void Restore(std::vector<EditActorInfo> records, int current);
    /// Removes an actor from the selection. Must be called before the actor leaves the scene or is destroyed.
    void RemoveFromSelection(const Actor& actor);

    void SelectOnly(Actor& actor);
    /// Updates the selection frames and the property bars. Must be called when the selection has changed.
    void UpdateSelectionDisplay();
    /// Must be called when the left mouse button is pressed on an actor. Selects the actor, and deselects the
    /// others if it was not selected yet. With Shift, the actor is added to the selection. With Control, or
    /// if `toggle` is set, it is added or removed. Returns true if the mouse can drag the actor.
    bool ActorObjectClicked(GObject* object, bool toggle = false);

    // --- Edited control points and display of selected actors: functions in SelectionView.cpp ---

    /// Selects a control point of the actor with the index `record`. Updates the actor and the bars.
    void EditActorPathClicked(int point, int record);
    /// Like EditActorPathClicked, but does not update the actor and the bars.
    void SetEditPathEvent(int point, int record);
    /// Shows an actor as it looks at its edited control point. If the author has chosen so in the mini bar,
    /// it is shown without transparency or in front of the others.
    void EditActorUpdateLook(int record);
    /// Updates the display of an actor after a change, even if the actor is not selected.
    void UpdateActorDisplay(Actor& actor);
    /// Places the frames around the selected actors, and the mini bar beside the current one.
    void SetSelectBox();
    /// Places the frame around one selected actor. Must be called after the actor was moved or changed.
    void SetSelectBox(int record);
    void SizeBoxShow(bool show);

    /// Connects actors with the functions that handle the mouse while the scene is edited.
    void SetupEditHooks(Actor& actor);
    void SetupEditHooks(VisionChapter& scene);
    void RemoveEditHooks(Actor& actor);
    void RemoveEditHooks(VisionChapter& scene);

    // --- Switches of the View and Edit menus ---

    void ToggleShowOnlySelectedActors();
    /// Shows all actors again if only the selected actors were visible. Called when another actor or scene is
    /// selected.
    void ShowUnselectedActors();
    void ToggleShowSelectedActorsPaths();
    void SetRotateActorMode(bool on);
    bool showOnlySelected = false;
    bool showSelectedPaths = false;

    /// Serial number of the text actor that the author is editing. 0 until he changes the text.
    uint64_t typedText = 0;
    /// True if this actor is named after its text when the author has finished typing.
    bool renamesTypedText = false;
    /// Distance between a selected object and its frame, in pixels.
    static constexpr int FrameMargin = 6;

private:
    void SelectNothing();
    void EditNeighbourActor(int step);
    void Append(Actor& actor);
    /// Makes `preferred` the current actor if it is selected, otherwise the first selected actor.
    void ChooseCurrentActor(const Actor* preferred);
    /// Ends editing of the current actor: stops text editing, and shows the actor with its real transparency
    /// and depth again.
    void EndActorEditing();

    void ShowActorAtEditedPoint(int record);
    void UpdateSelectionFrame(int record);
    void ScrollToCurrentActor();

    Editor& editor_;
    std::vector<GuiPtr<ResizeObject>> frames_; ///< in the order of `editActors`; created when first shown
    uint64_t shownActor_ = 0;                  ///< serial number of the actor whose values the bars show
    bool editLook_ = false; ///< true if the current actor is shown opaque or in front only for editing
};

} // namespace ambrel
