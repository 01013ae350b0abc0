#pragma once

#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/controls/FrameObject.h"

namespace ambrel {

class WindowBaseObject;

/// Lets the user change the size of an object with the mouse.
///
/// In a window, it is invisible. The user drags the edges of the window. If Ctrl is pressed, the opposite
/// edge moves, too.
///
/// In handle mode, it draws a frame with eight handles around an object, but does not change the size itself.
/// Instead, its message handlers receive MSG_PRECHANGE, MSG_DRAG for each movement, and MSG_POSTCHANGE.
/// GetDraggedEdges() tells which edges are dragged.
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
    /// Sets which edges the user can drag. `edges` is a combination of Edge values.
    void SetDraggableEdges(int edges) { edges_ = edges; }
    /// Enlarges the area in which the user can drag the lower right corner.
    void SetLargeResizeCorner(bool grip) { cornerGrip_ = grip; }
    bool IsDragging() const { return capture_.IsActive(); }
    /// Returns the edges that are under the mouse or being dragged, as a combination of Edge values.
    int GetDraggedEdges() const { return grip_; }
    /// True if the user drags the frame itself, not a handle. This moves the object.
    bool IsMoving() const { return handle_ == 0; }

private:
    /// Horizontal and vertical distance by which the dragged edges should move.
    struct Pull {
        double dx;
        double dy;
    };

    bool Takes(Edge edge) const { return (grip_ & edge) != 0; }
    int ResizeEdgesAt(double x, double y) const;
    int HandleAt(double x, double y) const;
    Vector3 ResizeHandlePosition(int index) const;
    void FindEdgesUnderMouse();
    void ShowPointer() const;

    void BeginDrag();
    void Drag();
    Rect PlacementAfterDrag(const Pull& pull) const;
    /// True if the new size and position are allowed. `across` selects the horizontal or the vertical
    /// direction.
    bool IsPlacementAllowed(const Rect& proposal, bool across) const;
    void ResizeParent(const Rect& proposal);

    PressCapture capture_{[this](bool) { SendMess(this, MSG_POSTCHANGE); }};
    int edges_ = AllEdges;
    /// Edges that are under the mouse or being dragged, as a combination of Edge values.
    int grip_ = 0;
    /// Part of the frame that is under the mouse or being dragged. 0 is the frame itself, 1 to 8 are the
    /// handles, clockwise from the upper left. -1 means none.
    int handle_ = -1;
    bool handleMode_ = false;
    bool border_ = false;
    bool hideHandles_ = false;
    bool keepInsideX_ = false;
    bool keepInsideY_ = false;
    bool cornerGrip_ = false;
    int pointerBefore_ = 1;
    /// Where the mouse was pressed, relative to the dragged edges.
    Vector3 anchor_;
};

/// Creates the object with which the user changes the size of a window.
GuiPtr<> MakeResizeHandle(WindowBaseObject& window, const TagList& tags);

} // namespace ambrel
