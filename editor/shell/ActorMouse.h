#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/gui/base/PressCapture.h"
#include "engine/host/Geometry.h"
#include "engine/path/StepPath.h"

#include <functional>
#include <vector>

namespace ambrel {

class Editor;

/// Moves, resizes and rotates the selected actors with the mouse. The user drags the actors, their frames or
/// the mini bar. Each mouse movement is applied to the state at the mouse press, not to the result of the
/// previous movement. So rounding errors do not add up.
class ActorMouse {
public:
    explicit ActorMouse(Editor& editor) : editor_(editor) {}
    /// Must be called when the view of the scene has been created.
    void Init();

    void OnActor(GObject& object, int message);
    void OnSelectionFrameMessage(int record, int message);
    void OnMiniBarMessage(int message, MessParam p1);
    /// Undoes all changes since the mouse press. The mouse then changes nothing until the button is pressed
    /// again.
    void Cancel() { End(true); }

private:
    /// State of a selected actor at the mouse press.
    struct Start {
        int record;
        GuiRef<> object;
        Rect place;
        StepPath path;
        /// Width in pixels at which the actor's text is wrapped.
        int textWidth;
    };

    void Begin();
    void End(bool cancelled = false);
    void Press(GObject& object);
    void Release(bool released);
    /// Returns true if the mouse has moved since the press. Very small movements are ignored, because they
    /// also happen during a click.
    bool HasMouseMoved();
    void DragActor();
    void DragFrame(int record);
    const Start* DragStartOf(int record) const;
    /// Moves all selected actors by the same distance. Only the actor with the index `record` is aligned to
    /// the grid.
    void Move(int record, Vector3 way);
    /// Resizes the selected actors. `grip` contains flags for the edges of the frame that the user drags.
    void Size(int record, int grip);
    void RotateByMouse(int record);
    /// Calls `change` for each selected actor with its state at the mouse press. `any` must be false if the
    /// mouse is back at its original position, so that nothing has changed.
    void Change(bool any, const std::function<void(const Start&)>& change);

    Editor& editor_;
    GuiPtr<> offCanvas_; ///< gets the mouse input for selected actors outside the canvas
    PressCapture actorPress_{[this](bool released) { Release(released); }};
    /// True if the clicked actor moves with the mouse.
    bool drags_ = false;
    std::vector<Start> starts_;
    /// Position of the mouse press on the canvas.
    Vector3 press_;
    /// Position of the mouse press on the screen.
    Vector3 pressedPixel_;
    /// True if the mouse has moved so far since the press that the press is not a click.
    bool moved_ = false;
    /// True if the user drags a frame with Alt pressed, which rotates the actor.
    bool turns_ = false;
    /// True if an actor has changed since the mouse press.
    bool changed_ = false;
    /// True if the user has dragged the mouse back to its original position.
    bool isBack_ = false;
    /// True if the mouse press is the second one of a double click.
    bool second_ = false;
    /// True if releasing the mouse without movement deselects all actors except the clicked one.
    bool chooses_ = false;
};

} // namespace ambrel
