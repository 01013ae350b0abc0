#include "editor/bars/ImageBar.h"

#include "engine/gui/graphic/ImageObject.h"

namespace ambrel {

bool ImageBar::Init() {
    constexpr double row = 16;
    crop_.Create(*this, row, "Crop Image", [this] { ChangeCrop(crop_); });
    normalize_ = AddSpin(
        {.x = 414, .y = row, .width = 60, .toolTip = "How much a color may differ from the transparent one"},
        &ImageSettings::transparentTolerance);
    AddCaption(414, row, "Normalize", normalize_);
    greyScale_ = AddCheckBox({.x = 492, .y = row, .text = "GreyScale"}, &ImageSettings::greyScale);
    return true;
}

void ImageBar::ShowValues() {
    const auto* actor = CurrentActor<ImageActor>();
    if (!actor) return;
    SettingsBar::ShowValues();
    crop_.ShowValues(actor->settings.crop, Current().EditedPointEvent()->states.front());

    // Pictures from a picture bank (a file with several pictures) cannot be cropped or corrected.
    const auto* picture = static_cast<const ImageObject*>(actor->FirstObject());
    const bool usable = picture && !picture->GetBank();
    crop_.SetEnabled(usable);
    normalize_->SetEnabled(usable);
    greyScale_->SetEnabled(usable);
}

} // namespace ambrel
