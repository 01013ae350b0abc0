#pragma once

#include "editor/scene/EditActorInfo.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/host/Geometry.h"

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
    ResizeObject* DragFrame(int index) const;

    /// Makes the actor the current one of the present record; null for an empty selection.
    void EditActor(Actor* actor);
    void ResetEditActors();
    void EditNextActor();
    void EditPreviousActor();
    void SelectAllActors();
    /// Only the current actor stays selected.
    void SelectNoActors();
    void SelectActorsFromCord(const Rect& band);
    /// Selects these actors at the points that the records name; without any, none.
    void Restore(std::vector<EditActorInfo> records, int current);
    /// The actor leaves the scene, or its life.
    void Forget(const Actor& actor);

    /// The left mouse button went down on an actor's object. Control adds to the selection or takes away.
    void ActorObjectClicked(GObject* object, double x, double y, bool toggle = false);
    void ActorObjectReleased(GObject* object);
    bool IsDragging() const { return dragging_; }

    /// Makes the point the edited one and fills the bars.
    void EditActorPathClicked(int point, int record);
    /// The point was moved: the actor follows.
    void EditActorPathMoved(int point, int record);
    /// Only notes the point.
    void SetEditPathEvent(int point, int record);
    /// Applies the look of the edited point to the object, and what the mini bar asks for while editing.
    void EditActorUpdateLook(int record);
    /// Places the frames around the selected actors, and the mini bar.
    void SetSelectBox();
    void SizeBoxShow(bool show);

    /// Lets the editor hear the mouse on the actors.
    void SetupEditHooks(Actor& actor);
    void SetupEditHooks(VisionChapter& scene);
    void RemoveEditHooks(Actor& actor);
    void RemoveEditHooks(VisionChapter& scene);

    // Switches of the View and Edit menus

    void ToggleShowOnlySelectedActors();
    void ToggleShowSelectedActorsPaths();
    void SetRotateActorMode(bool on);
    bool showOnlySelected = false;
    bool showSelectedPaths = false;

    /// The gesture that is under way has its step in the history already.
    bool pathUndoTaken = false;
    /// Between a selected object and its frame, in pixels.
    static constexpr int FrameMargin = 6;

private:
    /// What an actor looks like only while it is the current one.
    struct EditLook {
        bool lockedAtFront = false;
        bool embellishmentsCleared = false;
    };

    Editor& editor_;
    std::vector<GuiPtr<ResizeObject>> frames_; ///< one for each record, made when first shown
    Actor* shownActor_ = nullptr;              ///< whose values the bars show
    EditLook editLook_;                        ///< of that actor
    bool dragging_ = false;
};

} // namespace ambrel
