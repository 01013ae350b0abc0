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
    /// Makes the actor's path last as long as the played part of the film or sound.
    void SetPathTimeFromMedia(MediaActor& actor);

    CropGadgets crop_;
    GuiPtr<SliderObject> volume_, rate_;
    GuiPtr<TextObject> volumeText_, rateText_;
    GuiPtr<TextObject> cutIn_, cutOut_, duration_;
    GuiPtr<CropObject> strip_;
    GuiPtr<ButtonObject> preview_, pathTime_;
    /// While the user drags the start or end of a film or sound, contains the original length of the played
    /// part. Otherwise empty.
    std::optional<double> lengthBeforeCut_;
};

} // namespace ambrel
