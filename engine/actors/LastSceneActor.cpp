#include "engine/actors/LastSceneActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/FX.h"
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

/// Returns a copy of the picture of the previous scene. A copy is needed because the original is overwritten
/// at the end of this scene, while this actor is still visible.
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
    // In the editor, there is no previous scene, so the picture is black. Make black transparent, so that the
    // picture does not hide the other actors.
    GObject* object = FirstObject();
    if (object && !Host().IsPresentationPlaying()) object->ChangeFXFlags(true, LOOK_SRCKEY);
}

void LastSceneActor::PrepareObjectsForDisplay() {
    UpdateFromLastScene();
    // The presentation plays, so show the black areas of the picture, too.
    if (GObject* object = FirstObject()) object->ChangeFXFlags(false, LOOK_SRCKEY);
}

bool LastSceneActor::SetNonGFXPurgeState(bool purge) {
    if (!purge) {
        // An actor that stays on from an earlier scene keeps its picture.
        if (!ContinuesAcrossScenes()) UpdateFromLastScene();
    } else if (GObject* object = FirstObject()) {
        static_cast<ImageObject*>(object)->ShowBitmap(nullptr);
    }
    return true;
}

} // namespace ambrel
