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

/// Sets what the selected actors have at their edited points: place, size, rotation and looks. Unset
/// components (COORD_UNSET) stay as they are. Every change can be taken back.
class ActorValues {
public:
    explicit ActorValues(Editor& editor) : editor_(editor) {}

    // Place and size

    /// Where the actor stands at its edited point, exactly; its object stands on whole pixels.
    Rect PlaceOf(int record) const;
    /// Whether its locks allow it: an actor that keeps its size keeps its place, too, when it is sized.
    bool TakesPlace(int record, const Rect& place) const;
    /// Moves or sizes the actor and its path. What can be taken back is up to the caller. A text that wraps
    /// makes its own height: then the `fixed` part of its box stays, from 0 for the upper left corner to 1.
    /// A single actor on a path is moved at its edited point only. While the page Path is closed, an actor
    /// that stands still and several actors are moved with their whole paths.
    void SetPlace(int record, const Rect& place, const Vector3& fixed = {}, bool wholePath = false);
    /// The same as an undo step of its own, or as part of a gesture.
    void Arrange(int record, const Rect& place, bool wholePath = false);
    /// The nearest place on the grid, while there is one.
    Vector3 OnGrid(const Vector3& place) const;

    /// Turns further by degrees around X and Y, and to an angle in radians around Z.
    void UpdateActorRotate(double dx, double dy, double angleZ, int record);
    void UpdateActorLocalPos(double dx, double dy, double dz, int record);

    // As numbers; rotations in radians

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
    /// They keep their order among themselves.
    void EditActorMoveZToFront();
    void EditActorMoveZToBack();
    void EditActorChangeControlPointElasticity(double elasticity);

    // Looks: ActorLooks.cpp

    /// Changes the looks at the edited points, and marks these `property` bits as set there.
    void ChangeLooks(uint32_t properties, const std::function<void(ActorState&)>& change);
    void EditActorSetAlpha(int alpha, bool shadow);
    void EditActorSetCrop(const Rect& crop);
    void EditActorSetSpeed(int speed);
    void EditActorSetVolume(double volume);
    void EditActorSetRate(double rate);

private:
    void SetPart(PathTriple triple, double Vector3::*part, double value);
    /// `depth` returns the new depth for the one at which an actor is drawn at its edited point.
    void MoveInDepth(const std::function<double(const Actor& actor, double depth)>& depth, bool allPoints);
    /// The different depths at which the actors are drawn at their edited points, from back to front.
    std::vector<double> Depths() const;
    /// True if a new place applies to all points: the page Path is closed, and the actor stands still or is
    /// one of several.
    bool MovesAsAWhole(const StepPath& path) const;
    void MoveTo(int record, const Vector3& centre, bool wholePath);
    /// A model goes on filling its frame as much as before: it comes nearer as the frame grows.
    void SetSize(int record, const Vector3& size);
    void ChangeValue(int record, PathTriple triple, const Vector3& value);

    Editor& editor_;
};

} // namespace ambrel
