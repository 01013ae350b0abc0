#pragma once

#include "editor/bars/SettingsBar.h"
#include "engine/actors/ImageActor.h"

namespace ambrel {

/// Settings for cropping, grey scale and transparent colours of a picture.
class ImageBar : public SettingsBar<ImageActor> {
public:
    using SettingsBar::SettingsBar;
    bool Init() override;
    void ShowValues() override;

private:
    CropGadgets crop_;
    SpinObject* normalize_ = nullptr;
    CheckBoxObject* greyScale_ = nullptr;
};

} // namespace ambrel
