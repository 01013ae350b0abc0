#include "samples/common/Studio.h"

#include "engine/gui/base/TagList.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/files/Files.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/publishing/Publish.h"
#include "platform/desktop/Events.h"

#include <stdexcept>

namespace ambrel {

Studio::Studio(int canvasWidth, int canvasHeight) : desktopInUse_(desktop_) {
    presentation.properties.canvasWidth = canvasWidth;
    presentation.properties.canvasHeight = canvasHeight;
    Preferences().SetDefaults();
    for (const int key : std::initializer_list<int>{'q', platform::key::Escape})
        presentation.programs.GetProgram(MakeEventCode(EventKind::Key, key))
            .AddCommand(command::EndPresentation);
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

void Studio::SavePackedPresentation(const WString& file) {
    DeleteFileForced(file); // delete an older file, because the user cannot be asked whether to replace it
    PublishSettings settings{.type = PublishType::SingleFile, .fileName = file};
    if (CreatePackage(settings, presentation) != PublishResult::Done)
        throw std::runtime_error("cannot write " + file.ToUtf8());
}

VisionChapter& Studio::AddScene(const WString& name) {
    return *presentation.Scenes().at(presentation.AddChapter(name));
}

Actor& Studio::Add(VisionChapter& scene, ActorTypeCode type, const WString& name, const WString& content,
                   double x, double y) {
    Actor* actor = scene.AddActor(type, content);
    if (!actor) throw std::runtime_error("cannot make actor " + name.ToUtf8());
    actor->SetName(name);
    StepPath& path = *actor->FirstPath();
    path.SetPositionRange(0, path.GetLastPointIndex(), {x, y, COORD_UNSET});
    return *actor;
}

void Studio::AddSceneBackground(VisionChapter& scene, const WString& name, const WString& file) {
    const PresentationProperties& canvas = presentation.properties;
    Actor& ground =
        Add(scene, ActorTypeCode::Image, name, file, canvas.canvasWidth / 2.0, canvas.canvasHeight / 2.0);
    ground.positionLocked = true;
    FinishPath(ground);
}

Actor& Studio::AddText(VisionChapter& scene, const WString& name, const WString& markup, double x, double y) {
    Actor& text = Add(scene, ActorTypeCode::Text, name, markup, 0, 0);
    StepPath& path = *text.FirstPath();
    path.SetPositionRange(0, path.GetLastPointIndex(),
                          {x + text.FirstObject()->GetWidth() / 2, y, COORD_UNSET});
    FinishPath(text);
    return text;
}

ButtonActor& Studio::AddButton(VisionChapter& scene, const WString& caption, const Rect& place) {
    auto& button = static_cast<ButtonActor&>(Add(scene, ActorTypeCode::Button, caption, u"",
                                                 place.x + place.width / 2, place.y + place.height / 2));
    const struct {
        Colour inside, light, dark;
        const char16_t* colour;
    } looks[] = {
        {{47, 91, 156}, {128, 168, 224}, {16, 32, 64}, u"FFFFFF"},
        {{50, 70, 230}, {150, 170, 255}, {16, 24, 90}, u"FFFF00"},
        {{30, 50, 120}, {16, 24, 60}, {90, 120, 190}, u"D2D200"},
    };
    for (int state = 0; state < 3; ++state) {
        ButtonStateAppearance look = button.GetStateAppearance(state);
        look.insideColour = looks[state].inside;
        look.highColour = looks[state].light;
        look.lowColour = looks[state].dark;
        look.format = WString(u"|F'Tahoma'10:|C") + looks[state].colour + u"|A";
        look.text = caption;
        button.SetStateAppearance(state, look);
    }
    StepPath& path = *button.FirstPath();
    path.SetSizeRange(0, path.GetLastPointIndex(), {place.width, place.height, COORD_UNSET});
    FinishPath(button);
    return button;
}

void AddCommand(Program& program, CommandCode code, const CommandFields& fields) {
    Command& added = *program.GetCommandPtr(program.AddCommand(code));
    for (const auto& [field, value] : fields) added.Set(field, value);
}

void On(Actor& actor, EventCode event, CommandCode code, const CommandFields& fields) {
    AddCommand(actor.Programs().GetProgram(event), code, fields);
}

void MoveAlongCurve(Actor& actor, const std::vector<Vector3>& points, double seconds) {
    StepPath& path = *actor.FirstPath();
    const int count = static_cast<int>(points.size());
    while (path.PointCount() < count + 2) path.InsertPoint(2, points.front(), false);
    // Mark the size and rotation at control point 1, the start of the path, as set. They apply to all points
    // of the path that have no values of their own.
    path.GetPointEvent(1)->keyed |= property::Size | property::Rotation | property::LocalPosition;
    // Set the points between which the actor moves: from the second to the last but one point of the path.
    // The first and the last point only influence the direction there.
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

void MoveAlongStops(Actor& actor, const std::vector<Stop>& stops) {
    std::vector<Vector3> places;
    double seconds = 0;
    for (const Stop& stop : stops) places.push_back(stop.place), seconds += stop.seconds;
    MoveAlongCurve(actor, places, seconds);
    StepPath& path = *actor.FirstPath();
    path.SetElasticity(0);
    path.SetEvenSpeed(false);
    for (int i = 0; i < static_cast<int>(stops.size()); ++i) {
        if (i + 1 < static_cast<int>(stops.size())) path.SetSegmentTime(i + 1, stops[i].seconds);
        SetAlpha(actor, i, stops[i].alpha);
    }
    FinishPath(actor);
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

void FinishPath(Actor& actor) {
    actor.FirstPath()->EvaluateAll();
}

} // namespace ambrel
