#pragma once

#include "engine/gui/controls/FrameObject.h"

namespace ambrel {

/// Lets the user resize something with the mouse.
///
/// Over a window it is invisible: only bands along the edges take the mouse, and they resize the parent
/// within its limits. In its handle mode it shows a border with eight handles and reports what is dragged
/// with MSG_DRAG; away from the handles it moves.
class ResizeObject : public FrameObject {
public:
    enum Edge { Left = 1, Right = 2, Top = 4, Bottom = 8, AllEdges = 15 };

    static constexpr TagKey<bool> KeepInsideX{189}, KeepInsideY{190};
    static constexpr TagKey<bool> HandleMode{10001}, Border{10002}, HideHandles{10006};

    ResizeObject();
    ~ResizeObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Draw() override;
    bool HitTest(int message, double x, double y) override;
    void Resize(const Rect& placement) override;

    /// Resizes the parent, within the parent's limits, instead of itself.
    void SetClampToLimits(bool clamp) { resizesParent_ = clamp; }
    void SetHideHandles(bool hide) { hideHandles_ = hide; }
    /// Which edges can be taken.
    void SetEdges(int edges) { edges_ = edges; }
    /// The lower right corner can be taken in a larger square.
    void SetCornerGrip(bool grip) { cornerGrip_ = grip; }
    bool IsDragging() const { return dragging_; }
    bool IsMoving() const { return moving_; }
    void MoveTo(double x, double y) { SetPosition(x, y); }

    /// What MSG_DRAG carries: p1 points to the area inside the border, p2 to a Rect with the new position.

private:
    static constexpr int Size = 6; ///< of handles and edge bands

    struct Grip {
        bool left = false, right = false, top = false, bottom = false;
        bool Any() const { return left || right || top || bottom; }
    };

    Grip GripAt(double x, double y) const;
    int HandleAt(double x, double y) const;
    Vector3 HandlePosition(int index) const;
    void Classify();
    void SetPointer() const;
    void Hover();
    void Leave();
    void BeginDrag();
    void Drag();
    void EndDrag();
    bool Propose(double& dx, double& dy, Rect& result) const;
    bool FitsHorizontally(const Rect& proposed) const;
    bool FitsVertically(const Rect& proposed) const;
    void KeepProportions(Rect& proposed) const;
    void Apply(const Rect& proposed);
    void Report();

    Grip grip_;
    int edges_ = AllEdges;
    int handle_ = -1; ///< 0 the body, 1 to 8 a handle
    bool hover_ = false;
    bool dragging_ = false;
    bool moving_ = false;
    bool rotating_ = false;
    bool handleMode_ = false;
    bool border_ = false;
    bool hideHandles_ = false;
    bool resizesParent_ = false;
    bool keepInsideX_ = false;
    bool keepInsideY_ = false;
    bool cornerGrip_ = false;
    int pointerBefore_ = 1;
    Vector3 anchor_; ///< the press, from the edges that were taken
    Vector3 start_;
};

} // namespace ambrel
