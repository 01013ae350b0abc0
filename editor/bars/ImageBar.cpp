#include "editor/bars/ImageBar.h"

#include "editor/Editor.h"
#include "engine/actors/ImageActor.h"
#include "engine/gui/graphic/ImageObject.h"

namespace ambrel {

bool ImageBar::Init() {
    constexpr double row = 16;
    crop_.Create(this, row, "Crop Image");
    AddCaption(414, row, "Normalize");
    normalize_ = MakeSpin(
        this,
        {.x = 414, .y = row, .width = 60, .toolTip = "How much colors may differ from the transparent one"});
    greyScale_ = MakeCheckBox(this, {.x = 492, .y = row, .text = "GreyScale"});
    return true;
}

void ImageBar::Fill() {
    const auto* actor = CurrentActor<ImageActor>();
    if (!actor) return;
    crop_.Fill(*actor, Current().EditPointEvent()->states.front());
    normalize_->SetValue(actor->transparentTolerance, 0, false);
    greyScale_->SetCheckState(actor->greyScale);

    // The pictures of a bank are shown as they are.
    const auto* picture = static_cast<const ImageObject*>(actor->FirstObject());
    const bool usable = picture && !picture->GetBank();
    crop_.SetEnabled(usable);
    SetEnabled(*normalize_, usable);
    SetEnabled(*greyScale_, usable);
}

void ImageBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    PropertyBar::OnMess(sender, message, p1, p2, p3);
    auto* actor = CurrentActor<ImageActor>();
    if (!actor || !sender) return;
    if (crop_.Take(sender, message)) {
        crop_.Change(editor_, *actor);
    } else if (message == MSG_RELEASED && sender == greyScale_.get()) {
        StoreSettings(*actor);
        actor->greyScale = greyScale_->GetCheckState();
        actor->ApplyFilters();
    } else if (message == MSG_VALUECHANGED && sender == normalize_.get()) {
        StoreSettings(*actor, sender);
        actor->transparentTolerance = static_cast<uint32_t>(normalize_->GetValue());
        actor->ApplyFilters();
    } else {
        return;
    }
    ActorChanged();
    Fill();
}

} // namespace ambrel
