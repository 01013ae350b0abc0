#pragma once

#include <functional>

namespace ambrel {

class Actor;
class Editor;
class StepPath;

/// Adds, deletes and moves control points of the current actor's path. Every change can be undone.
class ControlPoints {
public:
    static constexpr int MaxControlPoints = 1000002;
    /// Used instead of the second control point in AlignControlPoints to align the whole path.
    static constexpr int AllPoints = -2;

    explicit ControlPoints(Editor& editor) : editor_(editor) {}

    /// Adds a control point after the selected one. If `shareTime` is set, the duration of the path stays the
    /// same.
    void AddControlPoint(bool lockPosition, bool shareTime);
    /// Inserts a control point at this position on the canvas, after the selected one.
    void InsertControlPointAt(double x, double y);
    void DeleteControlPoint();
    /// Moves the control points from `reference` to `other` to the position of `reference`: horizontally,
    /// vertically, or both.
    void AlignControlPoints(int reference, int other, bool alignX, bool alignY);
    void MoveControlPoint(double dx, double dy);
    /// Reverses the order of the control points. The same control point stays selected. Actions move with
    /// their control points. Only the command that restarts the path stays at the end.
    void ReversePath();

    // --- Selecting a control point of all selected actors ---

    /// Selects the control point that lies `step` points after the current actor's, in the paths of all
    /// selected actors. While the page Path is closed, actors that do not move are skipped unless `alsoStill`
    /// is set: their control points lie on top of each other, so the author would not notice the change.
    void SelectNeighbourPoint(int step, bool alsoStill);
    /// Selects this control point in the paths of all selected actors. If a path is shorter, selects its last
    /// one.
    void SelectPoint(int point);

private:
    /// Returns the path of the current actor. If no control point can be added to it, tells the author and
    /// returns null.
    const StepPath* FindExtendablePath() const;
    /// Changes the number or order of control points as one undo step. `change` returns the control point to
    /// select afterwards.
    void ChangeControlPoints(const std::function<int(StepPath&, const Actor&)>& change);

    Editor& editor_;
};

} // namespace ambrel
