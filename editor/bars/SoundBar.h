#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// Volume and loop of a sound.
class SoundBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    void ShowVolume();

    GuiPtr<CheckBoxObject> loop_;
    GuiPtr<SliderObject> volume_;
    GuiPtr<TextObject> volumeText_;
    GuiPtr<ButtonObject> preview_;
};

} // namespace ambrel
