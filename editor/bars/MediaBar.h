#pragma once

#include "editor/bars/SettingsBar.h"
#include "engine/actors/MediaActor.h"
#include "engine/gui/controls/CropObject.h"

#include <optional>

namespace ambrel {

/// Settings for cropping, volume, speed, start and end of a film or sound.
class MediaBar : public SettingsBar<MediaActor> {
public:
    using SettingsBar::SettingsBar;
    bool Init() override;
    void ShowValues() override;

private:
    void ShowVolumeAndRate();
    void ShowPlayedRange(const MediaActor& actor);
    void ChangePlayedRange(MediaActor& actor);
    void ApplyTrimmedRange(MediaActor& actor);
    void Preview(MediaActor& actor);
    /// Sets the duration of the actor's path to that of the played part of the film or sound.
    void SetPathTimeFromMedia(MediaActor& actor);

    CropGadgets crop_;
    GuiPtr<SliderObject> volume_, rate_;
    GuiPtr<TextObject> volumeText_, rateText_;
    GuiPtr<TextObject> cutIn_, cutOut_, duration_;
    GuiPtr<CropObject> strip_;
    GuiPtr<ButtonObject> preview_, pathTime_;
    /// Length of the played part of the film or sound before the current drag. Only set while the user drags.
    std::optional<double> lengthBeforeCut_;
};

} // namespace ambrel
