#include "engine/presentation/playing/ExpectedPictures.h"

#include "engine/actors/ActorKinds.h"
#include "engine/actors/ImageActor.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/screen/WholePixels.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/VisionChapter.h"

namespace ambrel {

PicturesAhead::Expected ExpectedPictureOf(const Actor& actor, const WString& file) {
    const StepPath* path = actor.FirstPath();
    Vector3 size = path ? path->GetSize(1) : Vector3{};
    if (const GObject* view = actor.Host().View()) size *= view->GetScale();
    const Rect shown = RoundToWholePixels({0, 0, size.x, size.y});
    const platform::Size largest = actor.GetLargestSize(file);
    PixelFilter filter;
    if (actor.TypeCode() == ActorTypeCode::Image)
        filter = static_cast<const ImageActor&>(actor).GetTransparencyFilter();
    return {
        file,  static_cast<int>(shown.width), static_cast<int>(shown.height), largest.width, largest.height,
        filter};
}

std::vector<PicturesAhead::Expected> PicturesAtSceneStart(const VisionChapter& scene) {
    std::vector<PicturesAhead::Expected> pictures;
    for (const Actor* actor : scene.Actors()) {
        if (!FindActorKind(actor->TypeCode())->showsPictures) continue;
        for (const ActorFile& file : actor->GetFiles())
            pictures.push_back(ExpectedPictureOf(*actor, file.name));
    }
    return pictures;
}

} // namespace ambrel
