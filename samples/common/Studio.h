#pragma once

#include "engine/actors/ButtonActor.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaybackHost.h"
#include "platform/desktop/ScriptedDesktop.h"

#include <utility>
#include <vector>

namespace ambrel {

/// Creates presentations without a window. Its functions do what an author does by mouse in the editor.
/// Viewers can end the presentations with Escape and Q.
class Studio : public PlaybackHost {
public:
    /// Size of the canvas in pixels.
    Studio(int canvasWidth, int canvasHeight);
    ~Studio() override;

    GObject* View() override { return view_.get(); }

    Vision presentation;
    /// Saves the presentation with its pictures and sounds in one file.
    void SavePackedPresentation(const WString& file);

    VisionChapter& AddScene(const WString& name);
    /// Adds an actor with its centre at (x, y).
    Actor& Add(VisionChapter& scene, ActorTypeCode type, const WString& name, const WString& content,
               double x, double y);
    /// Adds a picture whose position is locked in the editor. Actors that are added later are in front of it.
    void AddSceneBackground(VisionChapter& scene, const WString& name, const WString& file);
    /// Adds a text with its left edge at x and its centre at height y.
    Actor& AddText(VisionChapter& scene, const WString& name, const WString& markup, double x, double y);
    /// Adds a blue push button.
    ButtonActor& AddButton(VisionChapter& scene, const WString& caption, const Rect& place);

private:
    platform::ScriptedDesktop desktop_;
    platform::DesktopInUse desktopInUse_;
    GuiPtr<ViewObject> view_;
};

using CommandFields = std::vector<std::pair<CommandField, CommandValue>>;
void AddCommand(Program& program, CommandCode code, const CommandFields& fields = {});
/// Adds a command to an event of the actor.
void On(Actor& actor, EventCode event, CommandCode code, const CommandFields& fields = {});

/// Moves the actor's centre along a curve through the points.
void MoveAlongCurve(Actor& actor, const std::vector<Vector3>& points, double seconds);
/// A position on a path, the time to the next one, and the transparency at this position.
struct Stop {
    Vector3 place;
    double seconds = 0;
    int alpha = 0;
};
/// Moves the actor in straight lines from stop to stop. FinishPath need not be called afterwards.
void MoveAlongStops(Actor& actor, const std::vector<Stop>& stops);
/// Sets the transparency at a point of the actor's path. `point` is its index in the list passed to
/// MoveAlongCurve or MoveAlongStops. An `alpha` of 1 is nearly invisible, 0 is opaque.
void SetAlpha(Actor& actor, int point, int alpha);
/// Makes a colour of the actor's picture transparent.
void SetTransparent(Actor& actor, const Colour& colour);
/// Calculates the values, e.g. sizes, at control points of the actor's path where none were set. Must be
/// called after all other changes of the path.
void FinishPath(Actor& actor);

} // namespace ambrel
