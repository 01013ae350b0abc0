#pragma once

#include "engine/host/Geometry.h"
#include "engine/path/Path.h"

#include <functional>
#include <vector>

namespace ambrel {

class Actor;
class Editor;
class StepPath;
struct ActorState;

/// Changes position, size, rotation and appearance of the selected actors at their edited control points.
/// Components with the value COORD_UNSET change nothing. Every change can be undone.
class ActorValues {
public:
    explicit ActorValues(Editor& editor) : editor_(editor) {}

    // --- Position and size ---

    /// Returns the exact rectangle of a selected actor at its edited control point. On the screen, the actor
    /// is drawn at whole pixels. `record` is the actor's index in Selection::editActors.
    Rect ActorRect(int record) const;
    /// True if the locks of the actor allow moving or resizing it to `place`.
    bool MayMoveTo(int record, const Rect& place) const;
    /// Moves or resizes an actor without adding an undo step.
    ///
    /// If the actor moves along a path, only the edited control point changes. The whole path changes if the
    /// page Path is closed and the actor does not move, several actors are selected, or `wholePath` is set.
    ///
    /// The height of a text with word wrap depends on its lines and may differ from `place`. Then, the point
    /// `fixed` of its box stays in place: 0 is the left or upper edge, 1 the right or lower edge.
    void SetActorRect(int record, const Rect& place, const Vector3& fixed = {}, bool wholePath = false);
    /// Like SetActorRect, but adds an undo step. All calls during one mouse gesture share one step.
    void MoveAndResize(int record, const Rect& place, bool wholePath = false);
    /// Returns the nearest position on the grid, or `place` itself if the grid is switched off.
    Vector3 NearestGridPosition(const Vector3& place) const;

    /// Turns an actor by `dx` and `dy` degrees around the X and Y axes. Sets its rotation around the Z axis
    /// to `angleZ`, in radians.
    void UpdateActorRotate(double dx, double dy, double angleZ, int record);
    void UpdateActorLocalPos(double dx, double dy, double dz, int record);

    // --- Single values of the selected actors; rotations in radians ---

    void EditActorSetX(double x);
    void EditActorSetY(double y);
    void EditActorSetZ(double z);
    void EditActorSetW(double width);
    void EditActorSetH(double height);
    void EditActorSetD(double depth);
    void EditActorSetXRot(double angle);
    void EditActorSetYRot(double angle);
    void EditActorSetZRot(double angle);
    void EditActorLocX(double x);
    void EditActorLocY(double y);
    void EditActorLocZ(double z);

    void EditActorMoveZ(double dz, bool allPoints);
    /// Moves the selected actors in front of all others. Their order among themselves stays the same.
    void EditActorMoveZToFront();
    void EditActorMoveZToBack();
    void EditActorChangeControlPointElasticity(double elasticity);

    // --- Appearance of the selected actors: functions in ActorLooks.cpp ---

    /// Changes the appearance of the selected actors at their edited control points. The function `change`
    /// sets the new values. `properties` contains a flag for each property that it sets.
    void ChangeAppearance(uint32_t properties, const std::function<void(ActorState&)>& change);
    void EditActorSetAlpha(int alpha, bool shadow);
    void EditActorSetCrop(const Rect& crop);
    void EditActorSetSpeed(int speed);
    void EditActorSetVolume(double volume);
    void EditActorSetRate(double rate);

private:
    void SetVectorComponent(PathTriple triple, double Vector3::*part, double value);
    /// Changes the depth of the selected actors. The function `depth` receives the present depth of an actor
    /// and returns the new one.
    void MoveInDepth(const std::function<double(const Actor& actor, double depth)>& depth, bool allPoints);
    /// Returns the depths of the selected actors at their edited control points, from back to front. If
    /// several actors have the same depth, it is returned once.
    std::vector<double> SelectedActorDepths() const;
    /// True if all control points of the path move when the author moves the actor. This is the case if the
    /// page Path is closed, and the actor stands still or several actors are selected.
    bool MovesAllControlPoints(const StepPath& path) const;
    void MoveTo(int record, const Vector3& centre, bool wholePath);
    /// Changes the size of an actor. If the frame of a 3D model grows, the model moves nearer, so that it
    /// still fills the frame.
    void SetSize(int record, const Vector3& size);
    void ChangeActorValue(int record, PathTriple triple, const Vector3& value);

    Editor& editor_;
};

} // namespace ambrel
