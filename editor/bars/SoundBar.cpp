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
    volumeText_ = MakeLabel(this, 228, row, "255");
    preview_ = MakePictureButton(this, {.x = 265,
                                        .y = row,
                                        .picture = picture::ToolbarIconsBank::PreviewSound,
                                        .toolTip = "Preview the Sound"});
    return true;
}

void SoundBar::ShowVolume() {
    SetLabelText(*volumeText_, WString(static_cast<int>(volume_->GetValue())));
}

void SoundBar::Fill() {
    const auto* actor = CurrentActor<SFXActor>();
    EndPreview(actor);
    if (!actor) return;
    SettingsBar::Fill();
    volume_->SetValue(Current().EditPointEvent()->states.front().volume * FullVolume);
    ShowVolume();
}

void SoundBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    SettingsBar::OnMess(sender, message, p1, p2, p3);
    auto* actor = CurrentActor<SFXActor>();
    if (!actor || !sender) return;
    if (sender == volume_.get() && (message == MSG_SLIDERMOVING || message == MSG_SLIDERMOVED)) {
        ShowVolume();
        editor_.values->EditActorSetVolume(volume_->GetValue() / FullVolume);
    } else if (sender == preview_.get() && message == MSG_PRESSED) {
        const bool endless = actor->IsPlaying() && actor->settings.loop;
        actor->AnimStop();
        if (!endless) BeginPreview(*actor); // from the beginning
    }
}

} // namespace ambrel
