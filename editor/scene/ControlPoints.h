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
    /// Value for the parameter `other` of AlignControlPoints. All control points of the path are then
    /// aligned.
    static constexpr int AllPoints = -2;

    explicit ControlPoints(Editor& editor) : editor_(editor) {}

    /// Adds a control point after the selected one. If `shareTime` is set, the duration of the path stays the
    /// same.
    void AddControlPoint(bool lockPosition, bool shareTime);
    /// Inserts a control point at this position on the canvas, after the selected one.
    void InsertControlPointAt(double x, double y);
    void DeleteControlPoint();
    /// Aligns all control points from `reference` to `other` with the control point `reference`. They get its
    /// x position if `alignX` is set, and its y position if `alignY` is set.
    void AlignControlPoints(int reference, int other, bool alignX, bool alignY);
    void MoveControlPoint(double dx, double dy);
    /// Reverses the order of the control points, so that the actor moves in the opposite direction. The
    /// commands of a control point move with it. Only the command that restarts the path stays at the end.
    void ReversePath();

    // --- Selecting a control point of all selected actors ---

    /// In the paths of all selected actors, selects the control point that lies `step` points after the
    /// current actor's selected one.
    ///
    /// If an actor stands still, all its control points have the same position, and the author would not
    /// notice the change. So such actors are skipped, unless the page Path is open or `alsoStill` is set.
    void SelectNeighbourPoint(int step, bool alsoStill);
    /// Selects the control point with the index `point` in the paths of all selected actors. If a path has
    /// fewer control points, selects its last one.
    void SelectPoint(int point);

private:
    /// Returns the path of the current actor. If no control point can be added to the path, shows a message
    /// and returns null.
    const StepPath* FindExtendablePath() const;
    /// Changes the number or order of control points as one undo step. The function `change` makes the change
    /// and returns the index of the control point to select.
    void ChangeControlPoints(const std::function<int(StepPath&, const Actor&)>& change);

    Editor& editor_;
};

} // namespace ambrel
