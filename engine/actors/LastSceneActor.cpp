#include "engine/actors/LastSceneActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

std::unique_ptr<Actor> LastSceneActor::Clone() const {
    std::unique_ptr<LastSceneActor> copy(new LastSceneActor(*this));
    copy->CopyObjectsFrom(*this);
    return copy;
}

GObject* LastSceneActor::MakeActorStepGObject(VisionStep& step) {
    constexpr double smallSize = 100;
    const double width = fitToCanvas ? Host().CanvasWidth() : smallSize;
    const double height = fitToCanvas ? Host().CanvasHeight() : smallSize;
    auto object = NewObject<ImageObject>(
        Host().View(), {tag::Z(depth::LastScene), tag::Width(width), tag::Height(height), tag::Dead(true),
                        tag::AlwaysRedraw(true), ImageObject::Picture(CopyPicture())});
    return object ? AddObjectAtCanvasCentre(step, std::move(object), Host()) : nullptr;
}

void LastSceneActor::ClearChapterDeath(SceneHost& host) {
    std::unique_ptr<Bitmap>& picture = host.LastScenePicture();
    if (!picture) {
        picture = std::make_unique<Bitmap>();
        picture->Create(
            {.width = static_cast<int>(host.CanvasWidth()), .height = static_cast<int>(host.CanvasHeight())});
    }
    picture->FillRect(Rect(0, 0, picture->GetWidth(), picture->GetHeight()), Colour(0, 0, 0));
}

/// Returns a copy of the saved picture. The original changes when the next scene is prepared, while this
/// scene is still visible.
std::shared_ptr<Bitmap> LastSceneActor::CopyPicture() const {
    if (!Host().LastScenePicture()) ClearChapterDeath(Host());
    auto copy = std::make_shared<Bitmap>();
    copy->CloneFrom(*Host().LastScenePicture());
    return copy;
}

void LastSceneActor::UpdateFromLastScene() {
    if (GObject* object = FirstObject()) static_cast<ImageObject*>(object)->ShowBitmap(CopyPicture());
}

void LastSceneActor::ShowAtPathPoint(int point) {
    Actor::ShowAtPathPoint(point);
    // While the author edits, there is no previous scene, so this object shows a black picture. Make black
    // transparent, so that the picture does not hide the other actors.
    GObject* object = FirstObject();
    if (object && !Host().IsPresentationPlaying()) object->ChangeFXFlags(true, LOOK_SRCKEY);
}

void LastSceneActor::PrepareObjectsForDisplay() {
    UpdateFromLastScene();
    // Turn off the transparent colour, so that black areas of the picture are visible while the presentation
    // plays.
    if (GObject* object = FirstObject()) object->ChangeFXFlags(false, LOOK_SRCKEY);
}

} // namespace ambrel
