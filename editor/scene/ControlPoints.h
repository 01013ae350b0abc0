#pragma once

#include <functional>

namespace ambrel {

class Actor;
class Editor;
class StepPath;

/// Adds, deletes and moves points of the current actor's path. Every change can be taken back.
class ControlPoints {
public:
    static constexpr int MaxControlPoints = 1000002;
    /// In place of a second point: all points.
    static constexpr int WholePath = -2;

    explicit ControlPoints(Editor& editor) : editor_(editor) {}

    /// Behind the selected one. `shareTime` splits the time of its segment.
    void AddControlPoint(bool lockPosition, bool shareTime);
    /// At a place on the canvas.
    void InsertControlPointAt(double x, double y);
    void DeleteControlPoint();
    /// The points from the reference to the other one take its place, or a part of it.
    void AlignControlPoints(int reference, int other, bool alignX, bool alignY);
    void MoveControlPoint(double dx, double dy);
    /// The same point stays selected. Programs go with their points, except that the actor still restarts its
    /// path at the end.
    void ReversePath();

    // Selecting a point of all selected actors

    /// Selects the point that lies `step` points after the current actor's. While the page Path is closed,
    /// actors that stand still take part only if `alsoStill` is set: their points lie on top of each other,
    /// so nobody would notice.
    void StepPoint(int step, bool alsoStill);
    /// Paths with fewer points get their own last one.
    void SelectPoint(int point);

private:
    /// Null, and the user knows why, when the path holds no more points.
    const StepPath* PathWithRoom() const;
    /// Points come, go or turn round. `change` returns the one to edit then.
    void ChangePoints(const std::function<int(StepPath&, const Actor&)>& change);

    Editor& editor_;
};

} // namespace ambrel
