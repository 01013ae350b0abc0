#include "engine/actors/WindowActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

std::unique_ptr<Actor> WindowActor::Clone() const {
    std::unique_ptr<WindowActor> copy(new WindowActor(*this));
    copy->CopyObjectsFrom(*this);
    return copy;
}

GObject* WindowActor::MakeActorStepGObject(VisionStep& step) {
    auto object = NewObject<WindowObject>(
        Host().View(),
        {tag::X(100), tag::Y(100), tag::Width(400), tag::Height(260), tag::Z(depth::Actors), tag::MinWidth(0),
         tag::MinHeight(0), tag::DragBar(true), tag::Dead(noMessaging), tag::SourceKey(Colour(0, 0, 0))});
    if (!object) return nullptr;
    AddObjectAtCanvasCentre(step, std::move(object), Host());
    RefreshAppearance();
    return step.GetObject();
}

} // namespace ambrel
