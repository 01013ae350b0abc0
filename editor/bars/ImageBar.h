#pragma once

#include "editor/bars/CropGadgets.h"
#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// Crop, grey scale and transparent colours of a picture.
class ImageBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    CropGadgets crop_;
    GuiPtr<SpinObject> normalize_;
    GuiPtr<CheckBoxObject> greyScale_;
};

} // namespace ambrel
