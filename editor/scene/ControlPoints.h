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

    /// Selects the next or previous point of the current path.
    void StepControlPoint(int step);
    /// The same for all selected actors: they go to the same point.
    void StepAllControlPoints(int step);

private:
    /// Null, and the user knows why, when the path holds no more points.
    const StepPath* PathWithRoom() const;
    /// Points come, go or turn round. `change` returns the one to edit then.
    void ChangePoints(const std::function<int(StepPath&, const Actor&)>& change);

    Editor& editor_;
};

} // namespace ambrel
