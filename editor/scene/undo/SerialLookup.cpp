#include "editor/scene/undo/SerialLookup.h"

#include "engine/presentation/Vision.h"

namespace ambrel {

VisionChapter* FindSceneBySerial(const Vision& presentation, uint64_t serial) {
    for (const auto& scene : presentation.Scenes()) {
        if (scene->serial == serial) return scene.get();
    }
    return nullptr;
}

Actor* FindActorBySerial(const Vision& presentation, uint64_t serial) {
    for (const auto& scene : presentation.Scenes()) {
        for (Actor* actor : scene->Actors()) {
            if (actor->serial == serial) return actor;
        }
    }
    return nullptr;
}

} // namespace ambrel
