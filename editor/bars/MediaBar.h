#pragma once

#include "editor/bars/CropGadgets.h"
#include "editor/bars/PropertyBar.h"
#include "engine/gui/controls/CropObject.h"

namespace ambrel {

class MediaActor;

/// Crop, volume, speed and cut region of a film or sound file.
class MediaBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    void ShowLevels();
    void ShowCut(const MediaActor& actor);
    void ChangeCut(MediaActor& actor, int handle);
    void Preview(MediaActor& actor);
    /// The path takes as long as the cut.
    void GivePathCutTime(MediaActor& actor);

    CropGadgets crop_;
    GuiPtr<CheckBoxObject> loop_;
    GuiPtr<SliderObject> volume_, rate_;
    GuiPtr<TextObject> volumeText_, rateText_;
    GuiPtr<TextObject> cutIn_, cutOut_, duration_;
    GuiPtr<CropObject> strip_;
    GuiPtr<ButtonObject> preview_, pathTime_;
};

} // namespace ambrel
