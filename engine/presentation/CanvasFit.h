#pragma once

#include "engine/host/Geometry.h"

#include <functional>
#include <map>
#include <optional>
#include <vector>

namespace ambrel {

class Actor;
class Command;
class StepPath;
class Vision;
class VisionChapter;
struct Expression;
struct PresentationProperties;

/// Adapts the scenes of a presentation to another canvas size. Changes the sizes and paths of actors, the
/// actions that move or resize actors, and the conditions that compare the position of the mouse with a
/// number. The constructor only calculates the changes, and Apply() makes them. In between, callers can save
/// the affected actors for undo.
class CanvasFit {
public:
    enum class Scope {
        /// The scenes are added to another presentation. All actors are scaled by the same factor, around the
        /// centre of the canvas.
        Scenes,
        /// Like Scenes, but pictures and films that cover the canvas still cover it afterwards.
        Template,
        /// The canvas of the presentation itself gets another size. Backgrounds, i.e. pictures with a locked
        /// position, still fill the canvas afterwards. Centred photographs still fit into it and keep their
        /// proportions. All other actors stay unchanged, unless ScaleOtherActors() is called.
        Grounds
    };
    /// Calculates the changes from the presentation's present canvas size to the canvas size in `target`.
    CanvasFit(Vision& presentation, const PresentationProperties& target, Scope scope);

    /// Returns true if there are visible actors that Apply() will not change although the canvas size
    /// changes.
    bool HasOtherActors() const;
    /// Calculates the changes of all other actors as in the scope Template.
    void ScaleOtherActors() { PlanScaling(Scope::Template); }
    /// Forgets all changes. Must be called if the canvas keeps its size.
    void Cancel() { changes_.clear(); }
    /// Returns the actors that Apply() will change.
    std::vector<Actor*> Actors() const;
    /// Changes the actors, actions and conditions. Positions and sizes from variables are not changed, and
    /// neither are scripts.
    void Apply();

private:
    /// How the size and position of an actor change.
    struct Change {
        Vector3 factor;
        bool isShifted = false; ///< true if actions move the actor relative to its current position
        /// True if actions give the text other font sizes. Its letters must then be scaled as a picture,
        /// because these sizes stay the same.
        bool getsOtherFonts = false;
    };
    using Axis = double Vector3::*;

    void PlanScaling(Scope scope);
    void PlanBackgroundScaling();
    void ForEachCommand(const std::function<void(Command&, const VisionChapter*)>& visit);
    void ForEachAction(const std::function<void(Command&, Actor&, Change&)>& visit);
    double CoordinateOnNewCanvas(double place, Axis axis, const Vector3& size, const Change& change) const;
    void FitPathToCanvas(const Actor& actor, const Change& change) const;
    void FitActionToCanvas(Command& command, const Actor& actor, const Change& change);
    void FitConditionToCanvas(Expression& condition) const;

    Vision& presentation_;
    const Vector3 from_, to_;
    std::map<Actor*, Change> changes_;
    /// The factor by which whole scenes are scaled. Has no value if actors beside the backgrounds keep their
    /// sizes.
    std::optional<double> sceneFactor_;
};

/// Returns the smallest size with the same proportions that covers the canvas.
Vector3 SizeToCover(const Vector3& size, const Vector3& canvas);

/// Moves the actor and its whole path onto the canvas if the actor would never be visible there. This can
/// happen if the actor was copied from a presentation with another canvas size.
void MoveOntoCanvas(const Actor& actor, const PresentationProperties& from, const PresentationProperties& to);

} // namespace ambrel
