#include "engine/presentation/ActorPictures.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/presentation/VisionChapter.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Scenes that were passed to RegisterActorPictures(), in this order. Only pictures of actors in the last one
/// can fill the letters of texts.
std::vector<const VisionChapter*> offeredScenes;

/// Returns the picture of an actor, so that the letters of a text can be filled with it. Returns null while
/// this actor itself is being drawn. Otherwise, two texts that are filled with each other would cause an
/// endless recursion.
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
    // Use the whole picture, mirrored or grey if the author has chosen this. If there is no picture file,
    // e.g. for a text, use what the object shows.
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
