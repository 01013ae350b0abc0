#pragma once

#include "engine/gui/base/GObject.h"

namespace ambrel {

class Editor;
class StepPath;

/// Draws the paths of the selected actors over the scene, and lets the mouse move their points.
///
/// Its hook hears MSG_PRESSED when a point is taken, MSG_PRECHANGE before each move and MSG_POSTCHANGE after
/// it; p3 is the point.
class PathViewObject : public GObject {
public:
    enum Show : uint32_t {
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
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void Draw() override;
    bool HitTest(int message, double x, double y) override;
    bool ContainsPoint(double x, double y) const override;
    const WString* GetToolTip() const override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    void SetShow(Show part, bool show);
    bool Shows(Show part) const { return (show_ & part) != 0; }
    void StepGraph();

    /// The path that is edited; null for none.
    void SetEditPath(StepPath* path);
    void SetSelectedPoint(int point);
    int GetSelectedPoint() const { return selectedPoint_; }
    /// -1 when the mouse is on no point.
    int GetPointUnderMouse() const { return pointUnderMouse_; }

    static Rect GetPathBounds(const StepPath& path, bool withCurve, bool withEndPoints);

private:
    Editor& editor_;
    StepPath* editPath_ = nullptr;
    uint32_t show_ = EndPoints;
    Graph graph_ = Graph::None;
    int selectedPoint_ = -1;
    int pointUnderMouse_ = -1;
    WString toolTip_;
};

} // namespace ambrel
