#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/FileNotes.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/SongSequence.h"
#include "editor/scene/storyboard/JoinQuestions.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/SceneUndoItems.h"
#include "engine/actors/ActorFactory.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/controls/requesters/LongWork.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <utility>

namespace ambrel {

namespace {

/// Returns the new position of a dropped object, whose centre is normally at `middle`. If the object is
/// exactly as wide or as high as the canvas, it is moved so that no part of it is outside of the canvas.
Rect PlaceAround(const Vector3& middle, const GObject& object, const Vector3& canvas) {
    const double width = object.GetWidth(), height = object.GetHeight();
    Rect place{middle.x - width / 2, middle.y - height / 2, COORD_UNSET, COORD_UNSET};
    const bool justFits =
        width <= canvas.x && height <= canvas.y && (width == canvas.x || height == canvas.y);
    if (justFits) {
        place.x = std::clamp(place.x, 0.0, canvas.x - width);
        place.y = std::clamp(place.y, 0.0, canvas.y - height);
    }
    return place;
}

bool IsStillPicture(const Actor& actor) {
    return actor.TypeCode() == ActorTypeCode::Image && !ImageActor::IsAnimationFile(actor.GetFileName());
}

/// Returns the files that an actor can show or play. Shows one message about all others.
std::vector<WString> UsableFiles(std::vector<WString> files) {
    const auto isUsable = [](const WString& file) {
        return ActorFactory::NewActor(file) != ActorTypeCode::None;
    };
    const auto others = std::stable_partition(files.begin(), files.end(), isUsable);
    const WString list = ListFiles("No actor can show or play these files:", {others, files.end()});
    const char* const advice = std::any_of(others, files.end(), DirExists)
                                   ? "\n\nTo add the files in a folder, open the folder and drag the files."
                                   : "\n\nIf they are pictures, save them as JPEG.";
    if (!list.IsEmpty()) PostNotification({list + advice, "Ok", "File Error"});
    files.erase(others, files.end());
    return files;
}

/// Returns the duration in seconds for the new scene of a dropped photograph. It is copied from an existing
/// scene with a photograph. Returns nothing if there is none, or if most of these scenes do not end by
/// themselves.
std::optional<double> TimeOfPhotographs(const Vision& presentation) {
    double time = 0;
    int ending = 0, waiting = 0;
    for (const auto& scene : presentation.Scenes()) {
        double longest = 0;
        for (const Actor* actor : scene->Actors())
            if (IsStillPicture(*actor)) longest = std::max(longest, actor->PathTime());
        if (longest == 0) continue;
        if (scene->endRule == EndRule::AtOnce) {
            time = longest;
            ++ending;
        } else {
            ++waiting;
        }
    }
    return ending > waiting ? std::optional(time) : std::nullopt;
}

/// Returns the last song in the scene that continues in all later scenes. Returns null if there is none.
Actor* FindBackgroundSong(const VisionChapter& scene) {
    Actor* song = nullptr;
    for (Actor* actor : scene.Actors())
        if (actor->persistence == Actor::Persistence::Always && IsOnlyHeard(*actor)) song = actor;
    return song;
}

/// Returns the scene to which songs for the whole presentation are added.
VisionChapter& SceneForSongs(const Vision& presentation) {
    VisionChapter* found = presentation.Scenes().front().get();
    for (const auto& scene : presentation.Scenes())
        if (FindBackgroundSong(*scene)) found = scene.get();
    return *found;
}

} // namespace

void SceneActors::Drop(const Vector3& place, const WString& fileName) {
    dropped_.push_back(fileName);
    if (dropped_.size() > 1 || isAddingDropped_) return;
    QueueDeferredCall([this, place] {
        const ScopedValue adding(isAddingDropped_, true);
        AddDroppedFiles(place, std::exchange(dropped_, {}));
        // Files that were dropped in the meantime get their own scenes, because the new thumbnails may now be
        // at the place of the mouse.
        constexpr Vector3 nowhere{-1, -1, 0};
        while (!dropped_.empty()) AddDroppedFiles(nowhere, std::exchange(dropped_, {}));
    });
}

void SceneActors::AddDroppedFiles(Vector3 place, const std::vector<WString>& files) {
    if (editor_.presentationLocked) return;
    const UndoHistory::OneStep whole(*editor_.undo);
    std::vector<WString> together = UsableFiles(files), apart;
    if (together.empty()) return;
    bool isForAllScenes = false;
    if (editor_.viewMode == ViewMode::Actors) {
        editor_.view->UnmapPoint(place.x, place.y, Mapping::Position);
        place.RoundToInt();
    } else {
        if (VisionChapter* scene = editor_.storyboard->SceneAt(place.x, place.y)) {
            editor_.scenes->EditChapter(scene);
            isForAllScenes = FindBackgroundSong(*scene);
        } else {
            const auto isSeen = [](const WString& file) {
                const ActorTypeCode kind = ActorFactory::NewActor(file);
                return kind == ActorTypeCode::Image || kind == ActorTypeCode::Threed ||
                       IsInFileGroup(file, filegroup::Movie);
            };
            const auto seen = std::stable_partition(together.begin(), together.end(), std::not_fn(isSeen));
            apart.assign(seen, together.end());
            together.erase(seen, together.end());
            // If the presentation has several scenes, the songs continue in all later scenes. If it has only
            // one, this scene lasts until the songs have ended.
            const auto& scenes = editor_.presentation->Scenes();
            isForAllScenes = !apart.empty() || scenes.size() > 1;
            if (apart.empty() && isForAllScenes)
                editor_.scenes->EditChapter(&SceneForSongs(*editor_.presentation));
        }
        place = {editor_.presentation->CanvasWidth() / 2.0, editor_.presentation->CanvasHeight() / 2.0, 0};
    }

    const auto& scenes = editor_.presentation->Scenes();
    const size_t first = scenes.size();
    ScenesUndoItem::Order before = ScenesUndoItem::SceneOrderOf(*editor_.presentation);
    if (!apart.empty())
        AddScenesForFiles(apart);
    else if (scenes.empty())
        editor_.scenes->AddDefaultScene();
    if (scenes.size() > first) {
        editor_.undo->AddUndoItem(
            std::make_unique<ScenesUndoItem>("Undo Add Chapter", editor_, std::move(before)));
        editor_.currentChapter = scenes[first].get(); // Songs are added to the first new scene.
    }
    const bool hasSong = AddToEditedScene(place, together, isForAllScenes);
    if (apart.empty()) return;
    editor_.scenes->EnterEditChapterView();
    editor_.storyboard->ShowScene(scenes.back().get());
    // Music from earlier scenes would play at the same time as the new songs. Ask the author whether it must
    // also play in the new scenes.
    if (hasSong)
        AskAboutPersistentActors(editor_, static_cast<int>(first), static_cast<int>(scenes.size() - first));
}

void SceneActors::AddScenesForFiles(const std::vector<WString>& files) {
    const std::optional<double> time = TimeOfPhotographs(*editor_.presentation);
    LongWork progress("Adding Scenes...", files.size());
    for (const WString& file : files) {
        VisionChapter& scene =
            editor_.scenes->AddDefaultScene(GetPathFileName(GetPathWithoutExtension(file)));
        if (time) scene.endRule = EndRule::AtOnce;
        const Actor* actor = CreateActor(ActorFactory::NewActor(file), file);
        if (scene.endRule == EndRule::AtOnce && actor && IsStillPicture(*actor))
            actor->FirstPath()->SetPathTime(time.value_or(SlideSeconds));
        scene.SetPurgeState(true);
        // While the author was asked where a missing file is, the thumbnail of the empty scene may have been
        // drawn.
        editor_.storyboard->FindOrCreateThumbnail(&scene)->InvalidatePicture();
        VeltroGUI::dropUnusedBitmaps();
        if (!progress.Step()) break;
    }
}

bool SceneActors::AddToEditedScene(const Vector3& place, const std::vector<WString>& files,
                                   bool isForAllScenes) {
    if (files.empty()) return false;
    const Vector3 canvas{double(editor_.presentation->CanvasWidth()),
                         double(editor_.presentation->CanvasHeight()), 0};
    // Distance in pixels between pictures that were dropped together. Without it, they would hide each other.
    constexpr double step = 20;
    double shift = 0;
    Actor* song = isForAllScenes ? FindBackgroundSong(*editor_.currentChapter) : nullptr;
    for (const WString& file : files) {
        Actor* actor = AddActor(ActorFactory::NewActor(file), file);
        if (!actor) continue;
        if (IsOnlyHeard(*actor)) {
            if (isForAllScenes) actor->persistence = Actor::Persistence::Always;
            if (song) PlayAfter(editor_, *song, *actor);
            song = actor;
        }
        const GObject* object = actor->FirstObject();
        if (!object) continue;
        Rect wanted = PlaceAround(place, *object, canvas);
        const Vector3 snapped = editor_.values->NearestGridPosition({wanted.x + shift, wanted.y + shift, 0});
        shift += step;
        wanted.x = snapped.x;
        wanted.y = snapped.y;
        editor_.values->MoveAndResize(editor_.selection->currentIndex, wanted);
    }
    return song;
}

} // namespace ambrel
