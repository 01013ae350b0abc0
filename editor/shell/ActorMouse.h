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

/// Moves, sizes and turns the selected actors with the mouse: by the actors themselves, by their frames, or
/// by the mini bar. Whatever happens is counted from the press, so that only the place of the mouse matters,
/// not its way there.
class ActorMouse {
public:
    explicit ActorMouse(Editor& editor) : editor_(editor) {}

    void OnActor(GObject& object, int message);
    void OnFrame(int record, int message);
    void OnMiniBar(int message, MessParam p1);
    /// All is as it was at the press, and stays so until the next one.
    void Cancel() { End(true); }

private:
    /// A selected actor at the press.
    struct Start {
        int record;
        GuiRef<> object;
        Rect place;
        StepPath path;
        int textWidth; ///< where it wraps a text
    };

    void Begin();
    void End(bool cancelled = false);
    void Press(GObject& object);
    void Release(bool released);
    /// A press with hardly any way is a click.
    bool IsDrag();
    void DragActor();
    void DragFrame(int record);
    const Start* StartOf(int record) const;
    /// By as much as `record`, which alone has to fit the grid.
    void Move(int record, Vector3 way);
    /// By the edges that were taken.
    void Size(int record, int grip);
    void Turn(int record);
    /// Changes every actor as it was at the press. Without `any` change the mouse is back where it was.
    void Change(bool any, const std::function<void(const Start&)>& change);

    Editor& editor_;
    PressCapture actorPress_{[this](bool released) { Release(released); }};
    bool drags_ = false; ///< the pressed actor follows the mouse
    std::vector<Start> starts_;
    Vector3 press_;        ///< on the canvas
    Vector3 pressedPixel_; ///< of the screen
    bool moved_ = false;   ///< far enough to be more than a click
    bool turns_ = false;   ///< a handle, with Alt
    bool changed_ = false; ///< since the press
    bool isBack_ = false;  ///< where it came from
    bool second_ = false;  ///< the press, of a double click
    bool chooses_ = false; ///< a mere click leaves only the actor that was pressed selected
};

} // namespace ambrel
