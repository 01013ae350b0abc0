#pragma once

#include "editor/bars/PropertyBar.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/controls/menus/MenuObject.h"

namespace ambrel {

class ResizeObject;

/// The small bar beside the current actor. Shows the position and locks of the actor, and has buttons for
/// frequent changes.
///
/// The bar is also a handle for moving the selected actors. Sends MSG_PRECHANGE when a drag begins, MSG_DRAG
/// while the mouse moves, and MSG_POSTCHANGE when the drag ends. The p1 of MSG_DRAG points to a Vector3: the
/// distance from the start of the drag, in canvas coordinates.
class MiniBar : public PropertyBar {
public:
    /// Width in pixels. The bar is only wider if its text is very long.
    static constexpr double UsualWidth = 233;

    using PropertyBar::PropertyBar;
    ~MiniBar() override { Uninitialise(); }
    bool Init() override;
    /// Updates the position and the locks that the bar shows. Places the bar above the frame of the current
    /// actor, or below it if the bar would cover fewer other actors there.
    void ShowValues() override;
    /// Moves the bar. Keeps it inside the view and away from the other bars.
    void Resize(const Rect& placement) override;
    /// Shows the bar. Does nothing after HideUntilSelection(), until the author selects an actor.
    void Show() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void TimerProc() override;
    /// Draws the whole bar, including parts that lie outside the canvas.
    void Draw() override;

    /// True if the author has switched off the transparency of the current actor for editing. The actor is
    /// still transparent when the scene plays.
    bool ShowsActorOpaque() const { return plainLook_->IsToggled(); }
    bool KeepsActorInFront() const { return keepFront_->IsToggled(); }
    void StopKeepingActorInFront() { keepFront_->SetToggled(false); }

    /// Hides the bar until AllowBarToReappear() is called. This happens when the author clicks or selects an
    /// actor.
    void HideUntilSelection();
    void AllowBarToReappear() { isDismissed_ = false; }

    /// Executes an entry of the menus for alignment and size.
    void ExecuteMenuEntry(int command);

private:
    GuiPtr<ButtonObject> MakeButton(double x, const PictureCell& picture, ButtonObject::Kind kind,
                                    const char* toolTip, std::function<void()> released);
    GuiPtr<CheckBoxObject> MakeLockCheckBox(double x, const PictureCell& open, const PictureCell& locked,
                                            const char* toolTip, bool Actor::*locks);

    bool CanEditValues() const override { return true; }
    void SetActorLock(bool Actor::*lock, bool on);
    void OpenSizeMenu();
    /// Multiplies the width and height of the current actor by these factors. Does nothing if the actor would
    /// become too large.
    void ScaleActor(double across, double down);
    void Centre(bool across, bool down);
    void ResizeAroundCentre(const Vector3& size);
    /// Moves and sizes the current actor if its locks allow it.
    void MoveAndResize(const Rect& place);

    double YPositionBesideFrame(const ResizeObject& frame);
    Rect MoveOutOfBars(Rect place) const;
    int CountActorsAt(const Rect& place) const;

    void BeginDrag();
    void Drag();
    void EndDrag();
    Rect AreaBelowBars() const;
    void MoveActors();
    Vector3 FramePositionOnCanvas() const;
    void KeepMouseInView();
    void ScrollAtEdges();

    GuiPtr<ButtonObject> align_, size_, keepFront_, plainLook_;
    GuiPtr<CheckBoxObject> moveLock_, sizeLock_;
    GuiPtr<MenuObject> alignMenu_, sizeMenu_;
    GuiPtr<TextObject> position_;

    bool isBelow_ = false; ///< true if the bar is below the actor's frame
    bool isDismissed_ = false;

    PressCapture drag_{[this](bool) { EndDrag(); }};
    Vector3 frame_; ///< position of the actor's frame while the bar is dragged, in pixels of the view
    Vector3 start_; ///< position of the frame on the canvas when the drag began
    Vector3 lastMouse_;
    Vector3 scroll_; ///< direction in which the view scrolls during a drag
};

} // namespace ambrel
