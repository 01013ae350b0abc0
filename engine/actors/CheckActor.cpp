#include "engine/actors/CheckActor.h"

#include "assets/Pictures.h"
#include "engine/actors/Placeholder.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

std::unique_ptr<Actor> CheckActor::Clone() const {
    std::unique_ptr<CheckActor> copy(new CheckActor(*this));
    copy->CopyObjectsFrom(*this);
    return copy;
}

GObject* CheckActor::MakeActorStepGObject(VisionStep& step) {
    TagList tags{tag::X(100), tag::Y(100), tag::Width(23), tag::Height(15), tag::Z(depth::Actors),
                 tag::SourceKey(TransparentControlColour), tag::UseSourceKey(true),
                 // AlwaysRedraw(false) gives the check box its own bitmap, which is needed for fading.
                 tag::AlwaysRedraw(false), tag::Dead(noMessaging)};
    if (Bank* bank = guiSettings.controlBank) {
        tags.Add(tag::PictureOptionsForStates(bank, picture::ControlBank::Unchecked))
            .Add(CheckBoxObject::TickImages(bank, picture::ControlBank::Checked));
    }
    auto object = NewObject<CheckBoxObject>(Host().View(), tags);
    return object ? AddObjectAtCanvasCentre(step, std::move(object), Host()) : nullptr;
}

std::function<void()> CheckActor::SaveForRestore() {
    return [this] {
        auto* box = static_cast<CheckBoxObject*>(FirstObject());
        if (!box) return;
        box->SetCheckState(0);
        box->SetState(STATE_NORMAL);
    };
}

} // namespace ambrel
