#pragma once

#include "editor/scene/paths/PathPainter.h"
#include "editor/scene/paths/RotationRing.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/input/PressCapture.h"

namespace ambrel {

class Actor;
class Bank;
class Editor;
class StepPath;
struct PictureCell;

/// Draws the path of the current actor in front of the scene, or the paths of all selected actors if the
/// author has chosen this in the View menu. The author can drag the control points of the current actor's
/// path.
///
/// Sends MSG_PRESSED when a control point is clicked, MSG_PRECHANGE before it is moved, and MSG_POSTCHANGE
/// after it was moved.
class PathViewObject : public GObject {
public:
    enum Layer : uint32_t {
        Points = 0x1,
        /// Also shows the first and the last control point. They only shape the curve, and the actor does not
        /// reach them.
        EndPoints = 0x2,
        SegmentTimes = 0x8,
        SegmentTweens = 0x20,
        PathTicks = 0x40,
        PathShadow = 0x80,
        RotateHandles = 0x100,
    };
    /// The value for which a graph is drawn.
    enum class Graph { None, Time, X, Y, Z };

    explicit PathViewObject(Editor& editor) : editor_(editor) {}
    ~PathViewObject() override { Uninitialise(); }

    // --- Creation and options: PathViewObject.cpp ---

    /// Creates the object with the options from the user's preferences.
    bool Create(GObject* parent, const TagList& tags = {}) override;
    bool SetToolTip(const WString& text) override;
    const WString* GetToolTip() const override { return toolTip_.IsEmpty() ? nullptr : &toolTip_; }

    void SetLayerVisible(Layer layer, bool show);
    bool Shows(Layer layer) const { return (show_ & layer) != 0; }
    /// Shows a graph of the next value in `Graph`, e.g. Y after X. After the last one, hides the graph.
    void ShowNextGraph();

    void SetSelectedPoint(int point);
    int GetSelectedPoint() const { return selectedPoint_; }
    /// Returns the index of the control point under the mouse, or -1.
    int GetPointUnderMouse() const { return pointUnderMouse_; }
    bool IsDragging() const { return drag_.IsActive(); }
    /// Cancels dragging, and undoes the changes that were made by it.
    void Cancel();

    // --- Drawing: PathViewDraw.cpp ---

    void Draw() override;

    // --- Mouse input: PathViewInput.cpp ---

    bool HitTest(int message, double x, double y) override;
    /// Always true, because the object covers the whole view. HitTest() finds out whether the mouse is on a
    /// path.
    bool ContainsPoint(double, double) const override { return true; }
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    /// Returns the path of the current actor, or null if there is none.
    StepPath* EditedPath() const;
    /// Returns the mouse position in pixels, relative to the view.
    Vector3 MouseInView() const;
    RotationRing RotationRingOf(const StepPath& path) const;

    void DrawPath(Bitmap& target, const StepPath& path, const Actor& actor);
    void DrawPoint(Bitmap& target, const StepPath& path, const Actor& actor, int point) const;
    void DrawPointLabels(Bitmap& target, const StepPath& path, const Actor& actor, int point,
                         const Vector3& at) const;
    void DrawGraph(Bitmap& target, const StepPath& path);
    void DrawMark(Bitmap& target, const StepPath& path, int point, const Vector3& at) const;
    void DrawPicture(Bitmap& target, const PictureCell& picture, const Vector3& centre) const;

    bool IsOnMotionlessActor(double x, double y) const;
    int PointAt(double x, double y) const;
    void SetPointUnderMouse(int point);
    WString DescribePoint(const StepPath& path, int point) const;
    void Press();
    void MovePointToMouse();
    void LockToAxis(Vector3& to);
    void RotateByMouse();
    void Release();
    void SelectPointUnderMouse();

    Editor& editor_;
    Bank* pictures_ = nullptr;
    uint32_t show_ = Points;
    Graph graph_ = Graph::None;
    int selectedPoint_ = -1;
    int pointUnderMouse_ = -1;
    WString toolTip_;
    PathPainter painter_;

    PressCapture drag_{[this](bool) { Release(); }};
    /// Index of the control point that is being dragged. -1 if a handle for rotation is dragged instead.
    int draggedPoint_ = -1;
    /// True if the dragged control point has moved.
    bool moved_ = false;
    /// Distance from the mouse to the centre of the dragged control point.
    Vector3 grab_;
    /// The handle for rotation that is under the mouse or being dragged.
    RotationRing::Handle handle_ = RotationRing::None;
    Vector3 lastMouse_;
    /// Position of the dragged control point before it was moved.
    Vector3 start_;
    enum class AxisLock { None, Horizontal, Vertical } axisLock_ = AxisLock::None;
};

} // namespace ambrel
