#pragma once

#include "editor/bars/PropertyBar.h"
#include "engine/gui/base/PressCapture.h"
#include "engine/gui/controls/MenuObject.h"

namespace ambrel {

class ResizeObject;

/// The small bar that accompanies the current actor on the scene: place and locks at a glance, and what is
/// done to actors most often.
///
/// It is also a handle for moving the selected actors. Its hook hears MSG_PRECHANGE when a drag begins,
/// MSG_POSTCHANGE when it ends, and in between MSG_DRAG, whose p1 points to a Vector3: how far
/// the frame has come on the canvas since.
class MiniBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    ~MiniBar() override { Uninitialise(); }
    bool Init() override;
    /// Stands above the current actor's frame, or below it if it would cover fewer other actors there. Shows
    /// the actor's place and locks.
    void Fill() override;
    /// Stays inside the view and clear of the other bars.
    void Resize(const Rect& placement) override;
    /// Does nothing while the bar is dismissed.
    void Show() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void TimerProc() override;
    /// Also beside the canvas.
    void Draw() override;

    /// What the author wants while editing only.
    bool ClearsEmbellishments() const { return plainLook_->IsToggled(); }
    bool LocksAtFront() const { return keepFront_->IsToggled(); }
    void EndLockAtFront() { keepFront_->SetToggled(false); }

    /// Hides the bar until the author clicks or selects an actor, which calls Recall.
    void Dismiss();
    void Recall() { isDismissed_ = false; }

    /// What an entry of its menus does.
    void Choose(int command);

private:
    GuiPtr<ButtonObject> MakeButton(double x, const PictureCell& picture, ButtonObject::Kind kind,
                                    const char* toolTip, std::function<void()> released);
    GuiPtr<CheckBoxObject> MakeLock(double x, const PictureCell& open, const PictureCell& locked,
                                    const char* toolTip, bool Actor::*locks);

    bool CanChange() const override { return true; }
    void SetLock(bool Actor::*lock, bool on);
    void OpenSizeMenu();
    /// By whole factors, unless a side gets too long.
    void Grow(double across, double down);
    void Centre(bool across, bool down);
    void ChangeSize(const Vector3& size);
    /// Moves and sizes the current actor, as far as his locks allow.
    void Arrange(const Rect& place);

    double HeightBeside(const ResizeObject& frame);
    int CountActorsAt(const Rect& place) const;

    void BeginDrag();
    void Drag();
    void EndDrag();
    Rect Room() const;
    void MoveActors();
    Vector3 FrameOnCanvas() const;
    void HoldMouse();
    void ScrollAtEdges();

    GuiPtr<ButtonObject> align_, size_, keepFront_, plainLook_;
    GuiPtr<CheckBoxObject> moveLock_, sizeLock_;
    GuiPtr<MenuObject> alignMenu_, sizeMenu_;
    GuiPtr<TextObject> position_;

    bool isBelow_ = false; ///< the frame
    bool isDismissed_ = false;

    PressCapture drag_{[this](bool) { EndDrag(); }};
    Vector3 frame_; ///< where the frame shall be, in pixels of the view
    Vector3 start_; ///< the same at the press, on the canvas
    Vector3 lastMouse_;
    Vector3 scroll_; ///< direction in which the view follows
};

} // namespace ambrel
