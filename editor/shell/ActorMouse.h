#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/host/Geometry.h"
#include "engine/path/StepPath.h"

#include <functional>
#include <vector>

namespace ambrel {

class Editor;

/// Moves, resizes and rotates the selected actors with the mouse. The author can drag an actor, the frame
/// around it, or the mini bar.
///
/// Every change is calculated from the state that the actors had when the mouse button was pressed.
/// Otherwise, many small rounding errors would add up.
class ActorMouse {
public:
    explicit ActorMouse(Editor& editor) : editor_(editor) {}
    /// Must be called when the view of the scene has been created.
    void Init();

    void OnActor(GObject& object, int message);
    void OnSelectionFrameMessage(int record, int message);
    void OnMiniBarMessage(int message, MessParam p1);
    /// Undoes all changes since the mouse button was pressed. The mouse then has no effect until the button
    /// is pressed again.
    void Cancel() { End(true); }

private:
    /// The state of a selected actor when the mouse button was pressed.
    struct Start {
        int record;
        GuiRef<> object;
        Rect place;
        StepPath path;
        /// Width in pixels at which the actor's text is wrapped. 0 without word wrap.
        int textWidth;
    };

    void Begin();
    void End(bool cancelled = false);
    void Press(GObject& object);
    void Release(bool released);
    /// Returns true if the mouse has moved since the button was pressed. Very small movements do not count.
    bool HasMouseMoved();
    void DragActor();
    void DragFrame(int record);
    const Start* DragStartOf(int record) const;
    /// Moves all selected actors by the distance `way`. The actor with the index `record` is aligned to the
    /// grid, and all others move by the same distance.
    void Move(int record, Vector3 way);
    /// Resizes the selected actors. `grip` says which edges of the frame the author drags, as flags.
    void Size(int record, int grip);
    void RotateByMouse(int record);
    /// Restores the state that the selected actors had when the mouse button was pressed. If `any` is true,
    /// then calls `change` for each of them. Pass false if the author has dragged the mouse back to where he
    /// pressed the button.
    void Change(bool any, const std::function<void(const Start&)>& change);

    Editor& editor_;
    GuiPtr<> offCanvas_; ///< receives the mouse input outside of the canvas, and passes it to selected actors
    PressCapture actorPress_{[this](bool released) { Release(released); }};
    /// True if the mouse can drag the clicked actor.
    bool drags_ = false;
    std::vector<Start> starts_;
    /// Position of the mouse on the canvas when its button was pressed.
    Vector3 press_;
    /// Position of the mouse on the screen when its button was pressed.
    Vector3 pressedPixel_;
    /// True if the mouse has moved too far for a click since its button was pressed.
    bool moved_ = false;
    /// True if the author drags the frame of an actor while Alt is held. This rotates the actor.
    bool turns_ = false;
    /// True if an actor has changed since the mouse press.
    bool changed_ = false;
    /// True if the user has dragged the mouse back to its original position.
    bool isBack_ = false;
    /// True if this is the second click of a double click.
    bool second_ = false;
    /// True if a click on an actor deselects all others. This only happens when the button is released and
    /// the mouse has not moved.
    bool chooses_ = false;
};

} // namespace ambrel
