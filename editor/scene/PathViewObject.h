#pragma once

#include "editor/scene/PathPainter.h"
#include "editor/scene/RotationRing.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/PressCapture.h"

namespace ambrel {

class Actor;
class Bank;
class Editor;
class StepPath;
struct PictureCell;

/// Draws the paths of the selected actors over the scene, and lets the mouse move their points.
///
/// The path that is edited is that of the current selection; the path view never keeps one. Its hook hears
/// MSG_PRESSED when a point is taken, MSG_PRECHANGE before each move and MSG_POSTCHANGE after it; the point
/// is GetSelectedPoint().
class PathViewObject : public GObject {
public:
    enum Layer : uint32_t {
        Points = 0x1,
        EndPoints = 0x2, ///< the control points before the start and behind the end
        SegmentTimes = 0x8,
        SegmentTweens = 0x20,
        PathTicks = 0x40,
        PathShadow = 0x80,
        RotateHandles = 0x100,
    };
    /// A value along the path, drawn as a graph.
    enum class Graph { None, Time, X, Y, Z };

    explicit PathViewObject(Editor& editor) : editor_(editor) {}
    ~PathViewObject() override { Uninitialise(); }

    // --- PathViewObject.cpp ---

    /// Shows what the preferences ask for.
    bool Create(GObject* parent, const TagList& tags = {}) override;
    bool SetToolTip(const WString& text) override;
    const WString* GetToolTip() const override { return toolTip_.IsEmpty() ? nullptr : &toolTip_; }

    void SetShow(Layer layer, bool show);
    bool Shows(Layer layer) const { return (show_ & layer) != 0; }
    /// The next value; after the last one, no graph.
    void StepGraph();

    void SetSelectedPoint(int point);
    int GetSelectedPoint() const { return selectedPoint_; }
    /// -1 when the mouse is on no point.
    int GetPointUnderMouse() const { return pointUnderMouse_; }
    bool IsDragging() const { return drag_.IsActive(); }
    /// What is dragged is back where it was taken, and stays there.
    void Cancel();

    // --- Drawing: PathViewDraw.cpp ---

    void Draw() override;

    // --- The mouse: PathViewInput.cpp ---

    bool HitTest(int message, double x, double y) override;
    /// Everywhere: HitTest decides.
    bool ContainsPoint(double, double) const override { return true; }
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    /// Null when there is nothing to edit.
    StepPath* EditPath() const;
    /// Where the mouse is, in pixels of the view.
    Vector3 MouseInView() const;
    RotationRing Ring(const StepPath& path) const;

    void DrawPath(Bitmap& target, const StepPath& path, const Actor& actor);
    void DrawPoint(Bitmap& target, const StepPath& path, const Actor& actor, int point) const;
    void DrawLabels(Bitmap& target, const StepPath& path, const Actor& actor, int point,
                    const Vector3& at) const;
    void DrawGraph(Bitmap& target, const StepPath& path);
    void DrawMark(Bitmap& target, const StepPath& path, int point, const Vector3& at) const;
    void DrawPicture(Bitmap& target, const PictureCell& picture, const Vector3& centre) const;

    bool IsOnStillActor(double x, double y) const;
    int PointAt(double x, double y) const;
    void SetPointUnderMouse(int point);
    WString Describe(const StepPath& path, int point) const;
    void Press();
    void MovePoint();
    void LockToAxis(Vector3& to);
    void Turn();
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
    int draggedPoint_ = -1;                            ///< -1 while a rotation handle is dragged
    bool moved_ = false;                               ///< it has left its place
    Vector3 grab_;                                     ///< from the mouse to the middle of the point
    RotationRing::Handle handle_ = RotationRing::None; ///< under the mouse, or dragged
    Vector3 lastMouse_;
    Vector3 start_; ///< of the dragged point
    enum class AxisLock { None, Horizontal, Vertical } axisLock_ = AxisLock::None;
};

} // namespace ambrel
