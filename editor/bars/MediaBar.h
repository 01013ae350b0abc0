#pragma once

#include "editor/bars/SettingsBar.h"
#include "engine/actors/MediaActor.h"
#include "engine/gui/controls/CropObject.h"

#include <optional>

namespace ambrel {

/// Crop, volume, speed and cut region of a film or sound file.
class MediaBar : public SettingsBar<MediaActor> {
public:
    using SettingsBar::SettingsBar;
    bool Init() override;
    void Fill() override;

private:
    void ShowLevels();
    void ShowCut(const MediaActor& actor);
    void ChangeCut(MediaActor& actor);
    void FinishCut(MediaActor& actor);
    void Preview(MediaActor& actor);
    /// The path takes as long as the cut.
    void GivePathCutTime(MediaActor& actor);

    CropGadgets crop_;
    GuiPtr<SliderObject> volume_, rate_;
    GuiPtr<TextObject> volumeText_, rateText_;
    GuiPtr<TextObject> cutIn_, cutOut_, duration_;
    GuiPtr<CropObject> strip_;
    GuiPtr<ButtonObject> preview_, pathTime_;
    std::optional<double> lengthBeforeCut_; ///< set while the user drags an end of the cut
};

} // namespace ambrel
