#include "editor/scene/SceneActors.h"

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
void SceneActors::DetachActorFromScene(Actor&, VisionChapter&) {}
void SceneActors::AttachActorToScene(std::unique_ptr<Actor>, VisionChapter&) {}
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
