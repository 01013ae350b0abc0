#pragma once

#include "editor/bars/SettingsBar.h"
#include "engine/actors/SFXActor.h"

namespace ambrel {

/// Volume and loop of a sound.
class SoundBar : public SettingsBar<SFXActor> {
public:
    using SettingsBar::SettingsBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    void ShowVolume();

    GuiPtr<SliderObject> volume_;
    GuiPtr<TextObject> volumeText_;
    GuiPtr<ButtonObject> preview_;
};

} // namespace ambrel
