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

/// Changes the position, size, rotation and appearance of the selected actors at the control points that the
/// author is editing. Values that are COORD_UNSET stay unchanged. Every change can be undone.
class ActorValues {
public:
    explicit ActorValues(Editor& editor) : editor_(editor) {}

    // --- Position and size ---

    /// Returns the exact position and size of a selected actor. On the screen, they are rounded to whole
    /// pixels. `record` is the index of the actor in Selection::editActors.
    Rect ActorRect(int record) const;
    /// Returns false if the author has locked the position or size of the actor, and `place` would change it.
    bool MayMoveTo(int record, const Rect& place) const;
    /// Moves or resizes an actor without adding an undo step. If `wholePath` is true, its whole path moves
    /// with it, unless the author has opened the page Path.
    ///
    /// The height of a text with word wrap depends on the number of lines, so it can differ from `place`.
    /// `fixed` says which edges of the text are placed exactly: 0 means the left or upper edge, and 1 the
    /// right or lower one.
    void SetActorRect(int record, const Rect& place, const Vector3& fixed = {}, bool wholePath = false);
    /// Moves or resizes an actor, and adds an undo step. While the author drags the mouse, all changes belong
    /// to one step.
    void MoveAndResize(int record, const Rect& place, bool wholePath = false);
    /// Returns the nearest position on the grid, or `place` itself if the grid is switched off.
    Vector3 NearestGridPosition(const Vector3& place) const;

    /// Turns an actor by `dx` and `dy` degrees around the X and Y axes. `angleZ` is its new angle around the
    /// Z axis, in radians.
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

    /// Moves the selected actors nearer or, if `dz` is negative, back. If `allPoints` is false, only moves
    /// the edited control points, and leaves out actors whose position is locked.
    void EditActorMoveZ(double dz, bool allPoints);
    /// Moves the selected actors in front of all others. Among the selected actors, the order stays the same.
    void EditActorMoveZToFront();
    void EditActorMoveZToBack();
    void EditActorChangeControlPointElasticity(double elasticity);

    // --- Appearance of the selected actors: functions in ActorLooks.cpp ---

    /// Changes the appearance of the selected actors at their edited control points. `change` is called to
    /// set the new values. `properties` says which values it sets, as flags.
    void ChangeAppearance(uint32_t properties, const std::function<void(ActorState&)>& change);
    void EditActorSetAlpha(int alpha, bool shadow);
    void EditActorSetCrop(const Rect& crop);
    void EditActorSetSpeed(int speed);
    void EditActorSetVolume(double volume);
    void EditActorSetRate(double rate);

private:
    /// Changes a value of all selected actors that are not locked. `newValue` is called with the present
    /// value of each actor.
    void ChangeVectorComponent(PathTriple triple, double Vector3::*part,
                               const std::function<double(double present)>& newValue);
    void SetVectorComponent(PathTriple triple, double Vector3::*part, double value);
    /// Changes the depth of the selected actors with their whole paths. `depth` is called with the present
    /// depth of each actor, and returns the new one.
    void MoveInDepth(const std::function<double(const Actor& actor, double depth)>& depth);
    /// Returns the depths of the selected actors, from back to front. A depth that several actors share is
    /// contained once.
    std::vector<double> SelectedActorDepths() const;
    /// True if the whole path moves when the author moves the actor, and not only one control point.
    bool MovesAllControlPoints(const StepPath& path) const;
    void MoveTo(int record, const Vector3& centre, bool wholePath);
    /// Changes the size of an actor. If it is a 3D model, the distance is changed, too, so that the model
    /// fills the same part of the actor.
    void SetSize(int record, const Vector3& size);
    void ChangeActorValue(int record, PathTriple triple, const Vector3& value);

    Editor& editor_;
};

} // namespace ambrel
