#pragma once

#include "engine/actors/ButtonActor.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/presentation/PlaybackHost.h"
#include "engine/presentation/Vision.h"
#include "platform/ScriptedDesktop.h"

#include <utility>
#include <vector>

namespace ambrel {

/// A place to make presentations without a window: an unseen display, and short words for what an author
/// does by mouse in the editor. Escape and the key q end what is made here.
class Studio : public PlaybackHost {
public:
    /// `canvas` in pixels.
    Studio(int canvasWidth, int canvasHeight);
    ~Studio() override;

    GObject* View() override { return view_.get(); }

    Vision presentation;
    /// In one file that holds its pictures and sounds, too.
    void SavePacked(const WString& file);

    VisionChapter& AddScene(const WString& name);
    /// An actor whose centre stands at the point.
    Actor& Add(VisionChapter& scene, ActorTypeCode type, const WString& name, const WString& content,
               double x, double y);
    /// A picture behind all else, which the mouse does not move.
    void AddGround(VisionChapter& scene, const WString& name, const WString& file);
    /// With its left edge at x and its middle at y.
    Actor& AddText(VisionChapter& scene, const WString& name, const WString& markup, double x, double y);
    /// A push button in the colours of the suite.
    ButtonActor& AddButton(VisionChapter& scene, const WString& caption, const Rect& place);

private:
    platform::ScriptedDesktop desktop_;
    platform::DesktopInUse desktopInUse_;
    GuiPtr<ViewObject> view_;
};

using CommandFields = std::vector<std::pair<CommandField, CommandValue>>;
void AddCommand(Program& program, CommandCode code, const CommandFields& fields = {});
/// What the actor does at an event.
void On(Actor& actor, EventCode event, CommandCode code, const CommandFields& fields = {});

/// Sends the actor along a curve through the points, its centre first, in that many seconds.
void Travel(Actor& actor, const std::vector<Vector3>& points, double seconds);
/// A place on the way, the time to the next one, and the transparency there.
struct Stop {
    Vector3 place;
    double seconds = 0;
    int alpha = 0;
};
/// Sends the actor from stop to stop in straight lines, and calls FinishPath.
void Follow(Actor& actor, const std::vector<Stop>& stops);
/// Transparency at a point of the curve: 1 can barely be seen, 0 is solid.
void SetAlpha(Actor& actor, int point, int alpha);
/// Pixels of the colour are left out of the actor's picture.
void SetTransparent(Actor& actor, const Colour& colour);
/// To be called when all points are set.
void FinishPath(Actor& actor);

} // namespace ambrel
