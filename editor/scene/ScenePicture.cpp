#include "editor/scene/ScenePicture.h"

#include "editor/Editor.h"
#include "editor/scene/Selection.h"
#include "engine/actors/MediaActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/CallTrace.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

#include <utility>
#include <vector>

namespace ambrel {

namespace {

/// Loads a scene for as long as it lives. Actors that had no objects before have none after it.
class LoadedScene {
public:
    LoadedScene(VisionChapter& scene, ViewObject& view) : scene_(scene), wasPurged_(scene.IsPurged()) {
        if (!wasPurged_) return;
        for (Actor* actor : scene.Actors())
            if (!actor->FirstObject()) unmade_.push_back(actor);
        // Its photographs are read as large as they are painted, whatever the author looks at closely.
        view.PushView();
        scene_.SetPurgeState(false);
        view.PopView();
    }
    ~LoadedScene() {
        if (!wasPurged_) return;
        for (Actor* actor : unmade_) {
            if (actor->TypeCode() == ActorTypeCode::Media) ForgetLength(static_cast<MediaActor&>(*actor));
            for (const auto& step : actor->Steps()) step->SetObject(nullptr);
        }
        scene_.SetPurgeState(true);
    }
    LoadedScene(const LoadedScene&) = delete;
    LoadedScene& operator=(const LoadedScene&) = delete;

private:
    /// Without its object, a film that plays to its end would be saved as one that was cut there.
    static void ForgetLength(MediaActor& film) {
        const MediaObject* object = film.GetMediaObject();
        if (object && film.settings.rangeEnd == object->GetDuration()) film.settings.rangeEnd = 0;
    }

    VisionChapter& scene_;
    const bool wasPurged_;
    std::vector<Actor*> unmade_;
};

/// The view paints its ground in this colour for as long as it lives.
class Ground {
public:
    explicit Ground(const Colour& colour) : before_(vscreen.GetScreen()->GetBackgroundColour()) {
        vscreen.GetScreen()->SetBackgroundColour(colour);
    }
    ~Ground() { vscreen.GetScreen()->SetBackgroundColour(before_); }
    Ground(const Ground&) = delete;
    Ground& operator=(const Ground&) = delete;

private:
    const Colour before_;
};

/// Leaves only the scene's own objects on the view.
class BareView {
public:
    BareView(ViewObject& view, const VisionChapter& scene)
        : view_(view), hidden_(!view.IsVisible()), grid_(view.GetShowGrid()), bounds_(view.GetShowBounds()),
          boundsOverChildren_(view.GetBoundsOverChildren()) {
        for (GObject* child : view.GetChildren()) {
            if (child->TestFlags(FLAGS_INVISIBLE) || IsShown(*child, scene)) continue;
            child->SetFlags(FLAG_SUPPRESSED);
            suppressed_.emplace_back(child);
        }
        view.ClearFlags(FLAG_HIDDEN);
        view.SetShowGrid(false);
        view.SetShowBounds(false);
        view.SetFillStage(true);
    }
    ~BareView() {
        for (const GuiRef<>& child : suppressed_) {
            if (child) child->ClearFlags(FLAG_SUPPRESSED);
        }
        view_.ChangeFlags(hidden_, FLAG_HIDDEN);
        view_.SetShowGrid(grid_);
        view_.SetShowBounds(bounds_, boundsOverChildren_);
        view_.SetFillStage(vscreen.sceneEditing);
    }
    BareView(const BareView&) = delete;
    BareView& operator=(const BareView&) = delete;

private:
    static bool IsShown(const GObject& object, const VisionChapter& scene) {
        const Actor* actor = scene.FindActorFromGObject(&object);
        if (!actor) return false;
        switch (actor->TypeCode()) {
        case ActorTypeCode::LastScene:
        case ActorTypeCode::Sound: return false;
        case ActorTypeCode::Media:
            return static_cast<const MediaActor*>(actor)->GetMediaObject()->GetKind() !=
                   MediaObject::Kind::Sound;
        default: return true;
        }
    }

    ViewObject& view_;
    const bool hidden_;
    const bool grid_;
    const bool bounds_;
    const bool boundsOverChildren_;
    std::vector<GuiRef<>> suppressed_;
};

/// Every actor at its snapshot point.
void PutActorsInPlace(VisionChapter& scene) {
    scene.ResetAllActorObjectPositions();
    for (Actor* actor : scene.Actors()) {
        const StepPath* path = actor->FirstPath();
        if (!path || !actor->FirstObject()) continue;
        // The mouse may have left a button in its bright look.
        if (actor->TypeCode() == ActorTypeCode::Button &&
            actor->FirstObject()->GetState() == STATE_HIGHLIGHTED)
            actor->FirstObject()->SetState(STATE_NORMAL);
        Rect depth;
        depth.z = path->GetPosition(actor->GetSnapshotPoint()).z;
        actor->FirstObject()->Resize(depth);
    }
}

} // namespace

void PaintScene(Editor& editor, VisionChapter& scene, Bitmap& canvas) {
    const CallTrace trace("PaintScene()", &scene);
    Screen* screen = vscreen.GetScreen();
    if (!screen || !editor.view) return;
    const AllMediaShown allMedia;
    const LoadedScene loaded(scene, *editor.view);
    PutActorsInPlace(scene);
    scene.ShowOrHideActorObjects(true);
    scene.UpdateActorTextures();
    {
        const BareView bare(*editor.view, scene);
        const Ground ground(scene.backgroundColour);
        editor.view->PaintOn(canvas);
    }
    const bool isOnStage = &scene == editor.currentChapter && editor.viewMode == ViewMode::Actors;
    if (isOnStage) {
        // Who is edited stands at the edited point again, and the others where they were.
        for (Actor* actor : scene.Actors()) editor.selection->ShowChanged(*actor);
    } else {
        scene.ShowOrHideActorObjects(false);
    }
    screen->InvalidateTree();
}

void PaintCanvas(Editor& editor, Bitmap& canvas) {
    {
        const BareView bare(*editor.view, *editor.currentChapter);
        editor.view->PaintOn(canvas);
    }
    vscreen.GetScreen()->InvalidateTree();
}

} // namespace ambrel
