#include "editor/scene/SceneActors.h"

#include "editor/Editor.h"
#include "editor/scene/Selection.h"
#include "engine/presentation/VisionChapter.h"

#include <cstdlib>

namespace ambrel {

Actor* SceneActors::AddActor(ActorTypeCode, const WString&, bool) {
    return {};
}
Actor* SceneActors::AddActorByFileName(const WString&) {
    return {};
}
void SceneActors::EditActorDelete() {}
void SceneActors::EditActorToNextZ(Actor&) {}
void SceneActors::ChangeActorName(const WString&, Actor*, VisionChapter*, bool) {}
void SceneActors::ChangeActor() {}
void SceneActors::ChangeActorFile(Actor&, const WString&) {}
void SceneActors::TemplateActor() {}
std::unique_ptr<Actor> SceneActors::DetachActorFromScene(Actor& actor, VisionChapter& scene) {
    actor.ShowStepObjects(false);
    editor_.selection->RemoveEditHooks(actor);
    editor_.selection->Forget(actor);
    return scene.DetachActor(&actor);
}

Actor& SceneActors::AttachActorToScene(std::unique_ptr<Actor> actor, VisionChapter& scene, int index) {
    scene.MakeActorNameUnique(*actor);
    Actor& attached = scene.AttachActor(std::move(actor), index);
    if (&scene == editor_.currentChapter) {
        editor_.selection->SetupEditHooks(attached);
    }
    return attached;
}

bool SceneActors::SelectImageFile(WString&) {
    return {};
}
bool SceneActors::SelectSoundFile(WString&) {
    return {};
}
bool SceneActors::SelectMediaFile(WString&) {
    return {};
}
bool SceneActors::Select3DFile(WString&) {
    return {};
}
bool SceneActors::SelectButtonImageFile(WString&) {
    return {};
}
bool SceneActors::SelectBackgroundFile(WString&) {
    return {};
}

} // namespace ambrel
