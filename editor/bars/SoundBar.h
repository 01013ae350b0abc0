#pragma once

#include "editor/bars/SettingsBar.h"
#include "engine/actors/SFXActor.h"

namespace ambrel {

/// Settings for volume and repetition of a sound.
class SoundBar : public SettingsBar<SFXActor> {
public:
    using SettingsBar::SettingsBar;
    bool Init() override;
    void ShowValues() override;

private:
    void ShowVolume();
    void Preview();

    GuiPtr<SliderObject> volume_;
    GuiPtr<TextObject> volumeText_;
    GuiPtr<ButtonObject> preview_;
};

} // namespace ambrel
