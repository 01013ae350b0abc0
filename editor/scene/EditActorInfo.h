#pragma once

namespace ambrel {

class Actor;
class GObject;
class PointEvent;
class StepPath;
class VisionStep;

/// One selected actor, and the point of its path that is being edited. Points count from the start control
/// point, 0; the author edits the points 1 to count - 2.
struct EditActorInfo {
    /// Null in the one record that stands for an empty selection.
    Actor* actor = nullptr;
    int editPoint = -1;    ///< never an end control point
    int controlPoint = -1; ///< any point
    int lookState = 0;

    /// All of these are null, or -1, where there is nothing.
    VisionStep* Step() const;
    GObject* Object() const;
    StepPath* GetStepPath() const;
    PointEvent* EditPointEvent() const;
    PointEvent* GetControlPointEvent() const;
    /// Points that the path has lost since stand for its last one.
    int GetEditPointIndex() const;
    int GetControlPointIndex() const;
    /// -1 for none; otherwise brought into the path.
    void SetEditPathEvent(int point);
};

} // namespace ambrel
