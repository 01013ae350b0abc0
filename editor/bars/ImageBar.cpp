#include "editor/bars/ImageBar.h"

#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "engine/actors/ImageActor.h"
#include "engine/gui/graphic/ImageObject.h"

namespace ambrel {

bool ImageBar::Init() {
    constexpr double row = 16;
    crop_ = MakeCheckBox(this, {.x = 7, .y = row, .text = "Crop Image"});
    margins_.Create(this, 110, row);
    AddCaption(414, row, "Normalize");
    normalize_ = MakeSpin(this, {.x = 414, .y = row, .width = 60});
    greyScale_ = MakeCheckBox(this, {.x = 492, .y = row, .text = "GreyScale"});
    return true;
}

void ImageBar::Fill() {
    const auto* actor = static_cast<const ImageActor*>(CurrentActor(ActorTypeCode::Image));
    if (!actor) return;
    crop_->SetCheckState(actor->cropOn);
    margins_.Show(actor->cropOn ? Current().EditPointEvent()->states.front().crop : actor->crop);
    normalize_->SetValue(actor->transparentTolerance, 0, false);
    greyScale_->SetCheckState(actor->greyScale);

    // The pictures of a bank are shown as they are.
    const auto* picture = static_cast<const ImageObject*>(actor->FirstObject());
    const bool usable = picture && !picture->GetBank();
    margins_.SetEnabled(usable);
    for (GObject* gadget : std::initializer_list<GObject*>{crop_.get(), normalize_.get(), greyScale_.get()})
        SetEnabled(*gadget, usable);
}

void ImageBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    PropertyBar::OnMess(sender, message, p1, p2, p3);
    auto* actor = static_cast<ImageActor*>(CurrentActor(ActorTypeCode::Image));
    if (!actor || !sender) return;
    const bool cropChanged = (message == MSG_RELEASED && sender == crop_.get()) ||
                             (message == MSG_VALUECHANGED && margins_.Take(sender));
    if (cropChanged) {
        actor->cropOn = crop_->GetCheckState();
        actor->crop = margins_.GetCrop();
    } else if (message == MSG_RELEASED && sender == greyScale_.get()) {
        actor->greyScale = greyScale_->GetCheckState();
    } else if (message == MSG_VALUECHANGED && sender == normalize_.get()) {
        actor->transparentTolerance = static_cast<uint32_t>(normalize_->GetValue());
    } else {
        return;
    }
    actor->ApplyFilters();
    // Playing takes the crop from the points of the path.
    if (cropChanged && actor->cropOn) editor_.values->EditActorSetCrop(actor->crop);
    ActorChanged();
    Fill();
}

} // namespace ambrel
