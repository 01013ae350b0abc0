#pragma once

namespace ambrel {

class Actor;
class GObject;
class PointEvent;
class StepPath;
class VisionStep;

/// A selected actor, and the control point of its path that the author is editing.
///
/// The first and the last control point of a path only shape the curve. The actor moves from the second one
/// to the last but one.
struct EditActorInfo {
    /// The selected actor. Null if nothing is selected.
    Actor* actor = nullptr;
    /// The control point that is selected in the path. It can also be the first or the last one.
    int controlPoint = -1;
    int lookState = 0;

    /// These functions return null or -1 if there is no actor, no path or no control point.
    VisionStep* Step() const;
    GObject* Object() const;
    StepPath* GetStepPath() const;
    PointEvent* EditedPointEvent() const;
    PointEvent* GetControlPointEvent() const;
    /// Returns the index of the control point at which the actor is shown and edited. The actor does not
    /// reach the first and the last one of the path. If one of these is selected, returns its neighbour.
    int GetEditPointIndex() const;
    int GetControlPointIndex() const;
    /// Selects a control point of the path, or none if `point` is -1. If `point` is too large, selects the
    /// last one.
    void SetEditPathEvent(int point);
};

} // namespace ambrel
