#pragma once

#include "engine/gui/base/PressCapture.h"
#include "engine/gui/controls/FrameObject.h"

namespace ambrel {

class WindowBaseObject;

/// Lets the user resize something with the mouse.
///
/// Over a window it is invisible: only bands along the edges take the mouse, and they resize the parent
/// within its limits. Control moves the opposite edge as well.
///
/// In its handle mode it shows a border with eight handles, and whoever it frames decides what they do: its
/// hooks hear MSG_DRAG whenever the mouse moves, between MSG_PRECHANGE and MSG_POSTCHANGE, and it says only
/// where it was taken.
class ResizeObject : public FrameObject {
public:
    enum Edge { Left = 1, Right = 2, Top = 4, Bottom = 8, AllEdges = 15 };

    static constexpr TagKey<bool> KeepInsideX{189}, KeepInsideY{190};
    static constexpr TagKey<bool> HandleMode{10001}, Border{10002}, HideHandles{10006};

    ResizeObject();
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Draw() override;
    bool HitTest(int message, double x, double y) override;
    void Resize(const Rect& placement) override;

    void SetHideHandles(bool hide) { hideHandles_ = hide; }
    /// Which edges can be taken.
    void SetEdges(int edges) { edges_ = edges; }
    /// The lower right corner can be taken in a larger square.
    void SetCornerGrip(bool grip) { cornerGrip_ = grip; }
    bool IsDragging() const { return capture_.IsActive(); }
    /// The edges that were taken.
    int GetGrip() const { return grip_; }
    /// By the border between the handles, that is.
    bool IsMoving() const { return handle_ == 0; }

private:
    /// The wanted change of the edges that were taken.
    struct Pull {
        double dx;
        double dy;
    };

    bool Takes(Edge edge) const { return (grip_ & edge) != 0; }
    int GripAt(double x, double y) const;
    int HandleAt(double x, double y) const;
    Vector3 HandlePosition(int index) const;
    void Classify();
    void ShowPointer() const;

    void BeginDrag();
    void Drag();
    Rect Proposal(const Pull& pull) const;
    /// Along one axis.
    bool Fits(const Rect& proposal, bool across) const;
    void ResizeParent(const Rect& proposal);

    PressCapture capture_{[this](bool) { SendMess(this, MSG_POSTCHANGE); }};
    int edges_ = AllEdges;
    int grip_ = 0;    ///< edges under the mouse, or taken
    int handle_ = -1; ///< 0 the border between the handles, 1 to 8 a handle, clockwise from the upper left
    bool handleMode_ = false;
    bool border_ = false;
    bool hideHandles_ = false;
    bool keepInsideX_ = false;
    bool keepInsideY_ = false;
    bool cornerGrip_ = false;
    int pointerBefore_ = 1;
    Vector3 anchor_; ///< the press, measured from the edges that were taken
};

/// Makes the handles of resizable windows.
GuiPtr<> MakeResizeHandle(WindowBaseObject& window, const TagList& tags);

} // namespace ambrel
