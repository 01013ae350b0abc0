#pragma once

#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/PressCapture.h"

namespace ambrel {

class WindowBaseObject;

/// Lets the user resize something with the mouse. Control moves the opposite edge as well, Shift keeps the
/// proportions.
///
/// Over a window it is invisible: only bands along the edges take the mouse, and they resize the parent
/// within its limits. In its handle mode it shows a border with eight handles and reports what is dragged
/// with MSG_DRAG: p1 points to the area inside the border, p2 to a Rect with the new position. The border
/// between the handles moves, and with Alt the main screen hears MSG_ROTATE, whose p1 points to the mouse's
/// way as a double.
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

    /// Resizes the parent, within the parent's limits, instead of itself.
    void SetClampToLimits(bool clamp) { resizesParent_ = clamp; }
    void SetHideHandles(bool hide) { hideHandles_ = hide; }
    /// Which edges can be taken.
    void SetEdges(int edges) { edges_ = edges; }
    /// The lower right corner can be taken in a larger square.
    void SetCornerGrip(bool grip) { cornerGrip_ = grip; }
    bool IsDragging() const { return capture_.IsActive(); }
    bool IsMoving() const { return moving_; }
    void MoveTo(double x, double y) { SetPosition(x, y); }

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
    void KeepProportions(Rect& proposal) const;
    void Apply(const Rect& proposal);
    void Report();

    PressCapture capture_{*this};
    int edges_ = AllEdges;
    int grip_ = 0;    ///< edges under the mouse, or taken
    int handle_ = -1; ///< 0 the border between the handles, 1 to 8 a handle, clockwise from the upper left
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
    Vector3 anchor_; ///< the press, measured from the edges that were taken
    Vector3 grab_;   ///< the press, measured from the object's position
    double lastX_ = 0;
};

/// Makes the handles of resizable windows.
GuiPtr<> MakeResizeHandle(WindowBaseObject& window, const TagList& tags);

} // namespace ambrel
