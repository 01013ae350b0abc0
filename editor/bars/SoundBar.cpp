#include "editor/bars/SoundBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"

namespace ambrel {

bool SoundBar::Init() {
    constexpr double row = 16;
    AddCheckBox({.x = 7, .y = row, .text = "Loop"}, &SoundSettings::loop);
    AddCaption(80, row, "Volume");
    volume_ = MakeSlider(this, {.x = 80, .y = row});
    const auto setVolume = [this] {
        ShowVolume();
        editor_.values->EditActorSetVolume(volume_->GetValue() / FullVolume);
    };
    controls_.On(volume_, {.changing = setVolume, .changed = setVolume});
    volumeText_ = MakeLabel(this, 228, row, "255");
    preview_ = MakePictureButton(this, {.x = 265,
                                        .y = row,
                                        .picture = picture::ToolbarIconsBank::PreviewSound,
                                        .toolTip = "Preview the Sound"});
    controls_.On(preview_, {.pressed = [this] { Preview(); }});
    return true;
}

void SoundBar::ShowVolume() {
    SetLabelText(*volumeText_, WString(static_cast<int>(volume_->GetValue())));
}

void SoundBar::Preview() {
    auto* actor = CurrentActor<SFXActor>();
    if (!actor) return;
    const bool endless = actor->IsPlaying() && actor->settings.loop;
    actor->AnimStop();
    // If a repeating sound is playing, the button only stops it. Any other sound is played from the start.
    if (!endless) PlayActorPreview(*actor);
}

void SoundBar::ShowValues() {
    const auto* actor = CurrentActor<SFXActor>();
    StopActorPreview(actor);
    if (!actor) return;
    SettingsBar::ShowValues();
    volume_->SetValue(Current().EditedPointEvent()->states.front().volume * FullVolume);
    ShowVolume();
}

} // namespace ambrel
