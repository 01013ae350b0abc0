#include "engine/presentation/ActorPictures.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/presentation/VisionChapter.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Scenes whose actors' pictures are available for filling texts. The current scene is the last one.
std::vector<const VisionChapter*> offeredScenes;

/// Returns the picture of an actor for filling a text. Returns null if this actor is being drawn already,
/// because texts may be filled with each other or with themselves.
Bitmap* PictureOfActor(const WString& name) {
    static std::vector<const Actor*> drawn;
    const Actor* actor = offeredScenes.empty() ? nullptr : offeredScenes.back()->FindActorByName(name);
    GObject* object = actor ? actor->FirstObject() : nullptr;
    if (!object || std::ranges::find(drawn, actor) != drawn.end()) return nullptr;
    struct Drawing {
        explicit Drawing(const Actor* actor) { drawn.push_back(actor); }
        ~Drawing() { drawn.pop_back(); }
    };
    const Drawing drawing(actor);
    if (auto* media = dynamic_cast<MediaObject*>(object)) {
        media->UpdateFrame();
        return media->GetFrame();
    }
    // Get the bitmap that the object really shows. Usually, several objects share the bitmap of a file. If
    // the picture is cropped or filtered, the object has its own bitmap.
    if (auto* image = dynamic_cast<ImageObject*>(object)) {
        const Bitmap* picture = image->GetPictureWithFilters();
        return picture ? const_cast<Bitmap*>(picture) : image->GetShownBitmap();
    }
    object->RefreshContent();
    return object->GetBitmap();
}

} // namespace

void RegisterActorPictures(const VisionChapter& scene) {
    UnregisterActorPictures(scene);
    offeredScenes.push_back(&scene);
    TextureSource::Find = PictureOfActor;
}

void UnregisterActorPictures(const VisionChapter& scene) {
    std::erase(offeredScenes, &scene);
}

} // namespace ambrel
