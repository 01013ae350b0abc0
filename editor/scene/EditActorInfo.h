#pragma once

namespace ambrel {

class Actor;
class GObject;
class PointEvent;
class StepPath;
class VisionStep;

/// A selected actor and the control point of its path that is being edited.
///
/// The first control point of a path and the last one only shape the curve. The actor moves from the second
/// control point to the last but one.
struct EditActorInfo {
    /// The selected actor. Null if nothing is selected.
    Actor* actor = nullptr;
    /// The edited control point of the path. Never the first or the last one, because the actor does not
    /// reach them.
    int editPoint = -1;
    /// The selected control point of the path. It can be the first or the last one, too.
    int controlPoint = -1;
    int lookState = 0;

    /// The following functions return null or -1 if no actor is selected, or if the actor has no path or no
    /// control point is selected.
    VisionStep* Step() const;
    GObject* Object() const;
    StepPath* GetStepPath() const;
    PointEvent* EditedPointEvent() const;
    PointEvent* GetControlPointEvent() const;
    /// Returns the index of the edited control point. If the path has become shorter and no longer contains
    /// it, returns the last one that the actor reaches.
    int GetEditPointIndex() const;
    int GetControlPointIndex() const;
    /// Selects a control point of the path. -1 selects none. If `point` is too large, selects the last
    /// control point.
    void SetEditPathEvent(int point);
};

} // namespace ambrel
