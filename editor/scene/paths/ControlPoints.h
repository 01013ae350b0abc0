#pragma once

#include <functional>

namespace ambrel {

class Actor;
class Editor;
class StepPath;

/// Renames the scripts of an actor's control points after points were added, removed or reordered, because
/// the names contain the numbers of the points. Scripts of removed points are deleted. All this becomes part
/// of the newest undo step. For `oldIndex`, see ActorTimes::ChangePoints().
void RenumberPointScripts(Editor& editor, const Actor& actor, const std::function<int(int point)>& oldIndex);

/// Adds, deletes and moves control points of the current actor's path. Every change can be undone.
class ControlPoints {
public:
    static constexpr int MaxControlPoints = 1000002;
    /// Value for the parameter `other` of AlignControlPoints(). It means that all control points of the path
    /// are aligned.
    static constexpr int AllPoints = -2;

    explicit ControlPoints(Editor& editor) : editor_(editor) {}

    /// Adds a control point after the selected one. If `shareTime` is true, the duration of the path does not
    /// change, unless the new point is added at an end of the path.
    void AddControlPoint(bool lockPosition, bool shareTime);
    /// Inserts a control point at this position on the canvas, after the selected one.
    void InsertControlPointAt(double x, double y);
    void DeleteControlPoint();
    /// Aligns the control point `other`, and all control points between it and `reference`, with `reference`.
    /// `alignX` gives them its x position, and `alignY` its y position.
    void AlignControlPoints(int reference, int other, bool alignX, bool alignY);
    void MoveControlPoint(double dx, double dy);
    /// Reverses the direction in which the actor moves along its path.
    void ReversePath();

    // --- Selecting a control point of all selected actors ---

    /// Selects the next control point of the current actor's path if `step` is 1, or the previous one if it
    /// is -1. In the paths of all other selected actors, selects the control point with the same index.
    ///
    /// If `alsoStill` is false, actors that do not move are skipped, unless the author has opened the page
    /// Path.
    void SelectNeighbourPoint(int step, bool alsoStill);
    /// Selects the control point with the index `point` in the paths of all selected actors. In shorter
    /// paths, selects the last one.
    void SelectPoint(int point);

private:
    /// Returns the path of the current actor. If no control point can be added to the path, shows a message
    /// and returns null.
    const StepPath* FindExtendablePath() const;
    /// Adds an undo step, and calls `change` to add, remove or reorder control points. `change` returns the
    /// index of the control point to select. For `oldIndex`, see ActorTimes::ChangePoints().
    void ChangeControlPoints(const std::function<int(StepPath&, const Actor&)>& change,
                             const std::function<int(int point)>& oldIndex);

    Editor& editor_;
};

} // namespace ambrel
