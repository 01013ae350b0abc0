#pragma once

#include "editor/bars/SettingsBar.h"
#include "engine/actors/ImageActor.h"

namespace ambrel {

/// How the frames of an animated picture play.
class AnimationBar : public SettingsBar<ImageActor> {
public:
    using SettingsBar::SettingsBar;
    bool Init() override;
    void Fill() override;

private:
    SpinObject *start_ = nullptr, *repeat_ = nullptr, *end_ = nullptr, *speed_ = nullptr;
};

} // namespace ambrel
