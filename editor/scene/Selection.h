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

/// Which actors of the edited scene are selected, and which of them is the current one, whose values the bars
/// show. Nobody else changes that.
class Selection {
public:
    explicit Selection(Editor& editor);
    ~Selection();

    /// Never empty: without a selection there is one record without an actor.
    std::vector<EditActorInfo> editActors{1};
    int currentIndex = 0;
    EditActorInfo& Current() { return editActors[currentIndex]; }
    /// Null when nothing is selected.
    Actor* CurrentActor() { return Current().actor; }
    /// -1 for an actor that is not selected.
    int IndexOf(const Actor* actor) const;
    /// Null for an actor that has never been framed.
    ResizeObject* DragFrame(int index) const;

    // --- Selection.cpp: who is selected ---

    /// Makes the actor the current one. The others stay selected if it was one of them, else they do not.
    /// Null empties the selection.
    void EditActor(Actor* actor);
    /// Nothing is selected, and nothing is remembered of what was.
    void ResetEditActors();
    void EditNextActor() { EditNeighbour(1); }
    void EditPreviousActor() { EditNeighbour(-1); }
    void SelectAllActors();
    /// Only the current actor stays selected.
    void SelectNoActors();
    void SelectActorsFromCord(const Rect& band);
    /// Selects these actors at the points that the records name; without any, none.
    void Restore(std::vector<EditActorInfo> records, int current);
    /// The actor leaves the scene, or its life.
    void Forget(const Actor& actor);

    void SelectOnly(Actor& actor);
    /// Whoever has chosen another actor tells those who show the selected ones.
    void SelectionChanged();
    /// The left mouse button went down on an actor's object. Shift adds the actor to the selection, Control
    /// adds or removes it. Without these keys, a click on one of several selected actors keeps the others
    /// selected, because they may be dragged together. True when the mouse may drag it now.
    bool ActorObjectClicked(GObject* object, bool toggle = false);

    // --- SelectionView.cpp: the edited points, and how selected actors look ---

    /// Makes the point the edited one and fills the bars.
    void EditActorPathClicked(int point, int record);
    /// Only notes the point.
    void SetEditPathEvent(int point, int record);
    /// Shows the actor as it is at its edited point, but for what the mini bar asks for while editing.
    void EditActorUpdateLook(int record);
    /// After a change of an actor that need not be selected; the others stand as they do at their path's end.
    void ShowChanged(Actor& actor);
    /// Places the frames around the selected actors, and the mini bar.
    void SetSelectBox();
    /// The same for one actor that has moved or changed.
    void SetSelectBox(int record);
    void SizeBoxShow(bool show);

    /// Lets the editor hear the mouse on the actors.
    void SetupEditHooks(Actor& actor);
    void SetupEditHooks(VisionChapter& scene);
    void RemoveEditHooks(Actor& actor);
    void RemoveEditHooks(VisionChapter& scene);

    // Switches of the View and Edit menus

    void ToggleShowOnlySelectedActors();
    /// Shows all actors again. Called when another actor or scene is selected.
    void EndShowOnlySelected();
    void ToggleShowSelectedActorsPaths();
    void SetRotateActorMode(bool on);
    bool showOnlySelected = false;
    bool showSelectedPaths = false;

    /// The serial number of the text actor whose text has changed since the author entered it.
    uint64_t typedText = 0;
    /// Between a selected object and its frame, in pixels.
    static constexpr int FrameMargin = 6;

private:
    void SelectNothing();
    void EditNeighbour(int step);
    void Append(Actor& actor);
    /// Makes the actor current, wherever it stands now, or else another one.
    void EditOneOf(const Actor* preferred);
    /// The actor that was current looks as it does in the scene again.
    void LeaveShownActor();

    void ShowAtEditPoint(int record);
    void PlaceFrame(int record);
    void ScrollToCurrent();

    Editor& editor_;
    std::vector<GuiPtr<ResizeObject>> frames_; ///< as the records, made when first shown
    uint64_t shownActor_ = 0;                  ///< whose values the bars show
    bool editLook_ = false;                    ///< it looks as the mini bar asks
};

} // namespace ambrel
