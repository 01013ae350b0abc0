#pragma once

#include "engine/host/Geometry.h"

#include <functional>
#include <map>
#include <vector>

namespace ambrel {

class Actor;
class Command;
class StepPath;
class Vision;
struct PresentationProperties;

/// Adapts the scenes of a presentation to a canvas of another size: the sizes and paths of actors, and the
/// actions that move or resize them. The constructor only calculates the changes, so that callers can save
/// the affected actors before Apply() changes them.
class CanvasFit {
public:
    enum class Scope {
        /// The scenes are added to another presentation. All actors are scaled by the same factor, around the
        /// centre of the canvas.
        Scenes,
        /// Like Scenes, but pictures and films that cover the canvas still cover it afterwards.
        Template,
        /// The canvas itself changes its size. Backgrounds, i.e. pictures with a locked position, still fill
        /// it afterwards. Photographs in its centre still fit into it and keep their proportions. All other
        /// actors stay unchanged.
        Grounds
    };
    /// Calculates the changes from the presentation's own canvas to the canvas of `target`. An actor can show
    /// the final picture of the previous scene. If such an actor covers the canvas, it still covers the
    /// canvas afterwards, whatever `scope` is.
    CanvasFit(Vision& presentation, const PresentationProperties& target, Scope scope);

    /// Returns the actors that Apply() will change.
    std::vector<Actor*> Actors() const;
    /// Changes the actors and actions. Variables used by actions and numbers in scripts stay unchanged.
    void Apply();

private:
    /// How the size and position of an actor change.
    struct Change {
        Vector3 factor;
        bool isShifted = false; ///< true if actions move the actor relative to its current position
    };
    using Axis = double Vector3::*;

    void PlanBackgroundScaling();
    void ForEachMoveOrResize(const std::function<void(Command&, Actor&, Change&)>& visit);
    double CoordinateOnNewCanvas(double place, Axis axis, const Vector3& size, const Change& change) const;
    void FitPathToCanvas(const Actor& actor, const Change& change) const;
    void FitActionToCanvas(Command& command, const Actor& actor, const Change& change);

    Vision& presentation_;
    const Vector3 from_, to_;
    std::map<Actor*, Change> changes_;
};

/// Returns the smallest size with the same proportions that covers the canvas.
Vector3 SizeToCover(const Vector3& size, const Vector3& canvas);

/// Moves the actor and its whole path onto the canvas if the actor would never be visible there. This can
/// happen if the actor was copied from a presentation with another canvas size.
void MoveOntoCanvas(const Actor& actor, const PresentationProperties& from, const PresentationProperties& to);

} // namespace ambrel
