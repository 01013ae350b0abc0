#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/host/Geometry.h"

#include <vector>

namespace ambrel {

class Editor;

/// Moves and sizes the selected actors with the mouse: by the actors themselves, by their frames, or by the
/// mini bar. All of them change by as much as the one that is dragged, counted from where they stood at the
/// press.
class ActorMouse {
public:
    explicit ActorMouse(Editor& editor) : editor_(editor) {}

    void OnActor(GObject& object, int message, MessParam p1, MessParam p2);
    void OnFrame(int record, int message, MessParam p1, MessParam p2);
    void OnMiniBar(int message, MessParam p1);
    /// A frame or the mini bar has the mouse; other commands wait.
    bool IsFrameDragged() const;

private:
    /// Where a selected actor's object stood at the press.
    struct Start {
        GuiRef<> object;
        Rect place;
    };

    void Begin();
    void End();
    void Press(GObject& object, MessParam p1, MessParam p2);
    void Release(GObject& object);
    void DragActor();
    void DragFrame(int record, const Rect& inside, const Rect& position);
    /// Unset components stay.
    void ChangeAll(const Rect& by, bool ignoreMoveLock);

    Editor& editor_;
    std::vector<Start> starts_; ///< one for each record of the selection
    Vector3 press_;             ///< on the canvas
    bool moved_ = false;        ///< far enough to be more than a click
    bool chooses_ = false;      ///< a mere click leaves only the actor that was pressed selected
    bool miniBarDragged_ = false;
};

} // namespace ambrel
