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
    TagList tags{tag::X(100),       tag::Y(100),           tag::Width(400),
                 tag::Height(260),  tag::Z(depth::Actors), tag::MinWidth(0),
                 tag::MinHeight(0), tag::DragBar(true),    tag::Dead(noMessaging)};
    auto object = NewObject<WindowObject>(Host().View(), tags.Add(appearances_.Tags()));
    if (!object) return nullptr;
    AddObjectAtCanvasCentre(step, std::move(object), Host());
    RefreshAppearance();
    return step.GetObject();
}

void WindowActor::SetStateAppearance(int state, const ButtonStateAppearance& appearance) {
    appearances_.Set(*this, state, appearance);
}

void WindowActor::RefreshAppearance() {
    for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
        // Only use the appearance if the author has changed it. Otherwise, the window keeps its normal
        // appearance.
        if (appearances_[state] != ButtonStateAppearance()) appearances_.Show(*this, state);
    }
    MakeGadgetColourTransparent(*this);
}

std::vector<ActorFile> WindowActor::GetFiles() const {
    std::vector<ActorFile> files = Actor::GetFiles();
    appearances_.AddButtonPictureFiles(files, GetPublishFolder());
    return files;
}

} // namespace ambrel
