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

/// The selected actors of the edited scene. One of them is the current actor. The property bars show its
/// values.
class Selection {
public:
    explicit Selection(Editor& editor);
    ~Selection();

    /// The selected actors. If nothing is selected, there is one element without an actor.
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

    /// Makes an actor the current one, and scrolls to it if the author has chosen this in the preferences. If
    /// the actor was not selected before, it becomes the only selected one. If `actor` is null, nothing is
    /// selected afterwards.
    void EditActor(Actor* actor);
    /// Like EditActor(), but never scrolls. Returns false if the actor already was the current one.
    bool MakeCurrent(Actor& actor);
    /// Deselects all actors and deletes their frames.
    void ResetEditActors();
    void EditNextActor() { EditNeighbourActor(1); }
    void EditPreviousActor() { EditNeighbourActor(-1); }
    void SelectAllActors();
    /// Deselects all actors except the current one.
    void SelectNoActors();
    void SelectActorsFromCord(const Rect& band);
    /// Selects the given actors and control points. `current` is the index of the current actor. If `records`
    /// is empty, nothing is selected afterwards.
    void Restore(std::vector<EditActorInfo> records, int current);
    /// Removes an actor from the selection. Must be called before the actor is removed from the scene or
    /// deleted.
    void RemoveFromSelection(const Actor& actor);

    void SelectOnly(Actor& actor);
    /// Must be called when the selection has changed. Updates the frames around the selected actors, and the
    /// property bars.
    void UpdateSelectionDisplay();
    /// Must be called when the left mouse button is pressed on an actor. If the actor is not selected yet,
    /// selects it and deselects all others. With Shift, adds it to the selection. With Control, or if
    /// `toggle` is true, adds or removes it. Returns true if the mouse can now drag the actor.
    bool ActorObjectClicked(GObject* object, bool toggle = false);

    // --- Edited control points and display of selected actors: functions in SelectionView.cpp ---

    /// Selects a control point of the selected actor with the index `record`. Updates the actor and the bars.
    void EditActorPathClicked(int point, int record);
    /// Selects a control point without updating the actor and the bars.
    void SetEditPathEvent(int point, int record);
    /// Shows an actor as it is at its edited control point. If the author has chosen this in the mini bar,
    /// the actor is shown opaque or in front of all others.
    void EditActorUpdateLook(int record);
    /// Must be called after an actor was changed. Updates its display, even if it is not selected.
    void UpdateActorDisplay(Actor& actor);
    /// Places the frames around the selected actors, and the mini bar beside the current one.
    void SetSelectBox();
    /// Places the frame around one selected actor. Must be called after the actor was moved or changed.
    void SetSelectBox(int record);
    void SizeBoxShow(bool show);

    /// Makes actors react to the mouse while the scene is edited.
    void SetupEditHooks(Actor& actor);
    void SetupEditHooks(VisionChapter& scene);
    void RemoveEditHooks(Actor& actor);
    void RemoveEditHooks(VisionChapter& scene);

    // --- Switches of the View and Edit menus ---

    void ToggleShowOnlySelectedActors();
    /// Shows all actors again if the author has hidden those that are not selected. Called when he selects
    /// another actor or scene.
    void ShowUnselectedActors();
    void ToggleShowSelectedActorsPaths();
    void SetRotateActorMode(bool on);
    bool showOnlySelected = false;
    bool showSelectedPaths = false;

    /// Serial number of the text actor that the author is changing. 0 if he has not typed anything yet.
    uint64_t typedText = 0;
    /// True if the text actor will be named after its text when the author has finished typing.
    bool renamesTypedText = false;
    /// Distance between a selected object and its frame, in pixels.
    static constexpr int FrameMargin = 6;

private:
    void SelectNothing();
    void EditNeighbourActor(int step);
    void Append(Actor& actor);
    /// Makes `preferred` the current actor. If it is not selected, makes the first selected actor the current
    /// one.
    void ChooseCurrentActor(const Actor* preferred);
    /// Called when the current actor changes. Ends editing of its text. If the actor was shown opaque or in
    /// front, shows it as it really is.
    void EndActorEditing();

    void ShowActorAtEditedPoint(int record);
    void UpdateSelectionFrame(int record);
    void ScrollToCurrentActor();

    Editor& editor_;
    /// The frames around the selected actors, in the order of `editActors`. Each frame is created when it is
    /// first shown.
    std::vector<GuiPtr<ResizeObject>> frames_;
    uint64_t shownActor_ = 0; ///< serial number of the actor whose values the bars show
    /// True if the current actor is shown opaque or in front, although it is not so in the scene.
    bool editLook_ = false;
};

} // namespace ambrel
