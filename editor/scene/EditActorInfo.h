#pragma once

namespace ambrel {

class Actor;
class GObject;
class PointEvent;
class StepPath;
class VisionStep;

/// A selected actor and the control point of its path that is being edited. The first and the last control
/// point (0 and count - 1) only determine the curve at the ends of the path. The actor moves between the
/// others.
struct EditActorInfo {
    /// The selected actor. Null if nothing is selected.
    Actor* actor = nullptr;
    /// The edited control point of the path. Never the first or the last one, because the actor does not
    /// reach them.
    int editPoint = -1;
    /// The selected control point of the path. It can be the first or the last one, too.
    int controlPoint = -1;
    int lookState = 0;

    /// The following functions return null or -1 if there is no selected actor, path or control point.
    VisionStep* Step() const;
    GObject* Object() const;
    StepPath* GetStepPath() const;
    PointEvent* EditedPointEvent() const;
    PointEvent* GetControlPointEvent() const;
    /// Returns the edited control point. If the path has become shorter, returns its last point.
    int GetEditPointIndex() const;
    int GetControlPointIndex() const;
    /// Selects a control point of the path. If `point` is too large, selects the last one. -1 means none.
    void SetEditPathEvent(int point);
};

} // namespace ambrel
