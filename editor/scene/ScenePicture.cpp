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

/// If a scene is not loaded, loads it while an object of this class exists. The destructor deletes the
/// objects that were created for the scene.
class LoadedScene {
public:
    LoadedScene(VisionChapter& scene, ViewObject& view) : scene_(scene), wasPurged_(scene.IsPurged()) {
        if (!wasPurged_) return;
        for (Actor* actor : scene.Actors())
            if (!actor->FirstObject()) unmade_.push_back(actor);
        // `SetPurgeState` loads the pictures, but only as large as they are displayed. The editor may be
        // zoomed out, so `PushView` first sets the original size.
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
    /// Resets the end of a film to 0, which means "play to the end", if it is equal to the film's length.
    /// Otherwise, the film would be saved as if the author had cut it. Must be called before the film's
    /// object is deleted, because only the object knows the length.
    static void ForgetLength(MediaActor& film) {
        const MediaObject* object = film.GetMediaObject();
        if (object && film.settings.rangeEnd == object->GetDuration()) film.settings.rangeEnd = 0;
    }

    VisionChapter& scene_;
    const bool wasPurged_;
    std::vector<Actor*> unmade_;
};

/// Changes the background colour of the screen while this object exists.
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

/// Hides all objects in the view except those of the scene while this object exists.
class BareView {
public:
    BareView(ViewObject& view, const VisionChapter& scene)
        : view_(view), hidden_(!view.IsVisible()), grid_(view.GetShowGrid()), bounds_(view.GetShowBounds()),
          boundsOverChildren_(view.AreBoundsOverChildren()) {
        for (GObject* child : view.GetChildren()) {
            if (child->TestFlags(FLAGS_INVISIBLE) || IsShown(*child, scene)) continue;
            child->SetFlags(FLAG_SUPPRESSED);
            suppressed_.emplace_back(child);
        }
        view.ClearFlags(FLAG_HIDDEN);
        view.SetShowGrid(false);
        view.SetShowBounds(false);
        view.SetDrawCanvasBackground(true);
    }
    ~BareView() {
        for (const GuiRef<>& child : suppressed_) {
            if (child) child->ClearFlags(FLAG_SUPPRESSED);
        }
        view_.ChangeFlags(hidden_, FLAG_HIDDEN);
        view_.SetShowGrid(grid_);
        view_.SetShowBounds(bounds_, boundsOverChildren_);
        view_.SetDrawCanvasBackground(vscreen.sceneEditing);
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
            return static_cast<const MediaActor*>(actor)->GetMediaObject()->GetMediaKind() !=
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

/// Moves each actor to the control point that the author has chosen for thumbnails.
void PutActorsInPlace(VisionChapter& scene) {
    scene.ResetAllActorObjectPositions();
    for (Actor* actor : scene.Actors()) {
        const StepPath* path = actor->FirstPath();
        if (!path || !actor->FirstObject()) continue;
        // Show buttons in their normal state. They may be highlighted at the moment, because the mouse is
        // over them.
        if (actor->TypeCode() == ActorTypeCode::Button &&
            actor->FirstObject()->GetState() == STATE_HIGHLIGHTED)
            actor->FirstObject()->SetState(STATE_NORMAL);
        Rect depth;
        depth.z = path->GetPosition(actor->GetSnapshotPathPoint()).z;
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
        editor.view->DrawCanvasOnto(canvas);
    }
    const bool isOnStage = &scene == editor.currentChapter && editor.viewMode == ViewMode::Actors;
    if (isOnStage) {
        // The actors were moved to draw the picture of the scene. Move them back. Selected actors return to
        // the control point that the author is editing.
        for (Actor* actor : scene.Actors()) editor.selection->UpdateActorDisplay(*actor);
    } else {
        scene.ShowOrHideActorObjects(false);
    }
    screen->InvalidateTree();
}

void PaintCanvas(Editor& editor, Bitmap& canvas) {
    {
        const BareView bare(*editor.view, *editor.currentChapter);
        editor.view->DrawCanvasOnto(canvas);
    }
    vscreen.GetScreen()->InvalidateTree();
}

} // namespace ambrel
