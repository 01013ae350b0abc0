#include "samples/common/Studio.h"

#include "engine/gui/base/Preferences.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/TagList.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/path/StepPath.h"

#include <stdexcept>

namespace ambrel {

Studio::Studio(int canvasWidth, int canvasHeight) : desktopInUse_(desktop_) {
    presentation.properties.canvasWidth = canvasWidth;
    presentation.properties.canvasHeight = canvasHeight;
    Preferences().SetDefaults();
    vscreen.Initialise();
    if (!VeltroGUI::InitDisplay()) throw std::runtime_error("no display");
    vscreen.canvasWidth = canvasWidth;
    vscreen.canvasHeight = canvasHeight;
    view_ = NewObject<ViewObject>(vscreen.GetScreen(), {tag::Width(canvasWidth), tag::Height(canvasHeight)});
    PlaybackHost::Install(this);
}

Studio::~Studio() {
    presentation.Reset();
    PlaybackHost::Install(nullptr);
    view_.reset();
    vscreen.CloseAll();
}

VisionChapter& Studio::AddScene(const WString& name) {
    return *presentation.Scenes().at(presentation.AddChapter(name));
}

Actor& Studio::Add(VisionChapter& scene, ActorTypeCode type, const WString& name, const WString& content, double x,
                   double y) {
    Actor* actor = scene.AddActor(type, content);
    if (!actor) throw std::runtime_error("cannot make actor " + name.ToUtf8());
    actor->SetName(name);
    StepPath& path = *actor->FirstPath();
    path.SetPositionRange(0, path.GetLastPointIndex(), {x, y, COORD_UNSET});
    return *actor;
}

void Travel(Actor& actor, const std::vector<Vector3>& points, double seconds) {
    StepPath& path = *actor.FirstPath();
    const int count = static_cast<int>(points.size());
    while (path.PointCount() < count + 2) path.InsertPoint(2, points.front(), false);
    // What is set at the first point holds for all others that say nothing of their own.
    path.GetPointEvent(1)->keyed |= property::Size | property::Rotation | property::LocalPosition;
    // The curve runs from the second point to the last but one; the end points only shape it.
    for (int i = 0; i < count; ++i) {
        Vector3 place = points[i];
        place.z = path.GetPosition(1).z;
        path.SetPosition(i + 1, place);
        path.GetPointEvent(i + 1)->keyed |= property::Position;
        if (i == 0) path.SetPosition(0, place);
        if (i == count - 1) path.SetPosition(count + 1, place);
    }
    path.SetPathTime(seconds);
}

void SetAlpha(Actor& actor, int point, int alpha) {
    PointEvent& event = *actor.FirstPath()->GetPointEvent(point + 1);
    event.keyed |= property::Alpha;
    for (ActorState& state : event.states) state.alpha = alpha;
}

void SetTransparent(Actor& actor, const Colour& colour) {
    PointEvent& event = *actor.FirstPath()->GetPointEvent(1);
    event.keyed |= property::Transparency | property::KeyColour;
    for (ActorState& state : event.states) {
        state.flags |= ActorState::Transparent;
        state.keyColour = colour.argb & 0xFFFFFF;
    }
}

void FinishPath(Actor& actor) { actor.FirstPath()->EvaluateAll(); }

} // namespace ambrel
