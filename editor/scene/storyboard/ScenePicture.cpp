#include "editor/scene/storyboard/ScenePicture.h"

#include "editor/Editor.h"
#include "editor/bars/ActorTimes.h"
#include "editor/scene/Selection.h"
#include "engine/actors/MediaActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <vector>

namespace ambrel {

namespace {

/// Loads the pictures of a scene if they are not loaded yet. The destructor unloads them again.
class LoadedScene {
public:
    LoadedScene(VisionChapter& scene, ViewObject& view) : scene_(scene), wasPurged_(scene.IsPurged()) {
        if (!wasPurged_) return;
        for (Actor* actor : scene.Actors())
            if (!actor->FirstObject()) unmade_.push_back(actor);
        // Pictures are loaded only as large as they are displayed. Set the zoom to the original size
        // meanwhile, because the editor may show the scene smaller.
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
    /// Must be called before the film's object is deleted. If the film plays to the end of its file, stores 0
    /// as its end, which means the same. Without this call, the film would be saved as if the author had cut
    /// it.
    static void ForgetLength(MediaActor& film) {
        const MediaObject* object = film.GetMediaObject();
        if (object && film.settings.rangeEnd == object->GetDuration()) film.settings.rangeEnd = 0;
    }

    VisionChapter& scene_;
    const bool wasPurged_;
    std::vector<Actor*> unmade_;
};

/// Changes the background colour of the screen. The destructor restores the old colour.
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

/// Hides everything in the view that does not belong to the scene, e.g. selection frames. The destructor
/// shows it again.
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

/// Shows each actor as it is at the control point that the author has chosen for thumbnails. Films show the
/// picture at which they start, even if the author has moved to another position.
void PutActorsInPlace(VisionChapter& scene) {
    scene.ResetAllActorObjectPositions();
    for (Actor* actor : scene.Actors()) {
        const StepPath* path = actor->FirstPath();
        if (!path || !actor->FirstObject()) continue;
        // Show buttons in their normal state. One may be highlighted, because the mouse is over it.
        if (actor->TypeCode() == ActorTypeCode::Button &&
            actor->FirstObject()->GetState() == STATE_HIGHLIGHTED)
            actor->FirstObject()->SetState(STATE_NORMAL);
        if (actor->TypeCode() == ActorTypeCode::Media)
            static_cast<MediaActor*>(actor)->GetMediaObject()->ShowFirstPicture();
    }
}

/// True if an actor that stays on is invisible in `scene`, because it has ended its path invisibly, or
/// because actions for the start of its scenes have hidden it.
bool IsHiddenInLaterScene(Actor& actor, const VisionChapter& scene) {
    if (actor.FirstPath() && !ActorTimes(actor).IsShownAtEnd()) return true;
    const Vision& presentation = scene.Presentation();
    const int last = presentation.FindChapterIndexByName(scene.GetName());
    bool isHidden = false;
    for (int i = presentation.FindChapterIndexByName(actor.homeScene->GetName()); i <= last; ++i) {
        const VisionChapter& each = *presentation.Scenes()[i];
        const Program* birth = each.programs.FindProgram(event::Birth);
        // If the scene has an actor with the same name, its actions mean this other actor.
        if (!birth || (&each != actor.homeScene && each.FindActorByName(actor.Name()))) continue;
        for (const Command& command : *birth) {
            if (command.Text(CommandField::ActorName) != actor.Name()) continue;
            if (command.Is(command::Hide)) isHidden = true;
            if (command.Is(command::Show) || command.Is(command::Effect)) isHidden = false;
        }
    }
    return isHidden;
}

/// True if the picture of `scene` must show this actor of another scene. Actors that stay on until their path
/// ends are left out, because they may have ended before.
bool IsShownInLaterScene(Actor& actor, const VisionChapter& scene) {
    using enum Actor::Persistence;
    return actor.persistence != None && actor.persistence != UntilPathEnds &&
           actor.TypeCode() != ActorTypeCode::Sound && scene.Presentation().ScenesToCome(actor, scene) >= 0 &&
           !IsHiddenInLaterScene(actor, scene);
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
        // The actors were moved for the picture. Move them back to the control points that the author is
        // editing.
        for (Actor* actor : scene.Actors()) editor.selection->UpdateActorDisplay(*actor);
    } else {
        scene.ShowOrHideActorObjects(false);
    }
    screen->InvalidateTree();
}

void PaintSceneWithContinuingActors(Editor& editor, const VisionChapter& scene, Bitmap& canvas) {
    VisionChapter copy(scene);
    int count = 0;
    for (const auto& other : scene.Presentation().Scenes())
        for (Actor* actor : other->Actors())
            if (other.get() != &scene && IsShownInLaterScene(*actor, scene))
                copy.AttachActor(actor->Clone(), count++);
    // Of actors with the same depth, the one whose object was created last is in front. Therefore, let
    // PaintScene() create all objects anew, those of the other scenes first.
    for (Actor* actor : copy.Actors())
        for (const auto& step : actor->Steps()) step->SetObject(nullptr);
    PaintScene(editor, copy, canvas);
}

void PaintCanvas(Editor& editor, Bitmap& canvas) {
    {
        const BareView bare(*editor.view, *editor.currentChapter);
        editor.view->DrawCanvasOnto(canvas);
    }
    vscreen.GetScreen()->InvalidateTree();
}

} // namespace ambrel
