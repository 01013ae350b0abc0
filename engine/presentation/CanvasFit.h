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

/// What becomes of a presentation's scenes on another canvas: of everything that has a size there, or that
/// actions give one. Its first half only looks, so that others can keep what the second one changes.
class CanvasFit {
public:
    enum class Scope {
        Scenes,   ///< they join others: all by one factor, around the middle of the canvas
        Template, ///< the same, but pictures and films that cover the canvas go on covering it
        /// The canvas itself changes. Backgrounds, which are pictures with a locked place, go on filling it.
        /// Photographs in its middle go on fitting into it, in their own shape. Everything else stays.
        Grounds
    };
    /// From the presentation's own canvas to that of the other properties. In every scope, pictures of the
    /// last scene that cover the canvas go on covering it.
    CanvasFit(Vision& presentation, const PresentationProperties& target, Scope scope);

    /// Those that change.
    std::vector<Actor*> Actors() const;
    /// Variables of actions and numbers in scripts stay as they are.
    void Apply();

private:
    /// How an actor changes.
    struct Change {
        Vector3 factor;
        bool isShifted = false; ///< by actions, which then lead on from wherever it is
    };
    using Axis = double Vector3::*;

    void PlanGrounds();
    void ForEachAction(const std::function<void(Command&, Actor&, Change&)>& visit);
    double NewPlace(double place, Axis axis, const Vector3& size, const Change& change) const;
    void FitPath(const Actor& actor, const Change& change) const;
    void FitAction(Command& command, const Actor& actor, const Change& change);

    Vision& presentation_;
    const Vector3 from_, to_;
    std::map<Actor*, Change> changes_;
};

/// The least size of the same shape that covers the canvas.
Vector3 SizeToCover(const Vector3& size, const Vector3& canvas);

/// An actor that came from another canvas and would never be seen on this one is moved onto it, with its
/// whole path.
void BringIntoSight(const Actor& actor, const PresentationProperties& from, const PresentationProperties& to);

} // namespace ambrel
