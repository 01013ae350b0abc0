#pragma once

#include "engine/host/Geometry.h"
#include "engine/path/Path.h"

#include <functional>

namespace ambrel {

class Editor;
class GObject;
class StepPath;
struct ActorState;

/// Sets what the selected actors have at their edited points: place, size, rotation and looks. Unset
/// components (COORD_UNSET) stay as they are. Every change can be taken back.
class ActorValues {
public:
    explicit ActorValues(Editor& editor) : editor_(editor) {}

    // With the mouse

    /// Moves and sizes an actor's object, as far as grid and locks allow, and takes its path along.
    void SetActorObjectRect(GObject& object, const Rect& place, int record, bool updateFrame = true,
                            bool ignoreMoveLock = false);
    /// Takes the path along to where the object is now; its size too, if that is what the author changed.
    void UpdateActorResize(const Rect& objectRect, bool markSize, int record);
    void CentrePathPointOnGObject(StepPath& path, int point, const Rect& objectRect);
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
    void SizeWrappedText(Rect place, const Rect& wanted, int record);
    void SetPart(PathTriple triple, double Vector3::*part, double value);
    /// `depth` gives the new depth of an edited point.
    void MoveInDepth(const std::function<double(double)>& depth, bool allPoints);
    /// A model goes on filling its frame: it comes nearer as the frame grows.
    void SetSize(int record, const Vector3& size);
    void ChangeValue(int record, PathTriple triple, const Vector3& value);

    Editor& editor_;
};

} // namespace ambrel
