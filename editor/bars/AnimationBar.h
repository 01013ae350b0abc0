#pragma once

#include "editor/bars/SettingsBar.h"
#include "engine/actors/ImageActor.h"

namespace ambrel {

/// Settings for playing an animated picture.
class AnimationBar : public SettingsBar<ImageActor> {
public:
    using SettingsBar::SettingsBar;
    bool Init() override;
    void ShowValues() override;

private:
    SpinObject *start_ = nullptr, *repeat_ = nullptr, *end_ = nullptr, *speed_ = nullptr;
};

} // namespace ambrel
