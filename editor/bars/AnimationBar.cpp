#include "editor/bars/AnimationBar.h"

#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"

namespace ambrel {

bool AnimationBar::Init() {
    constexpr double row = 17;
    const auto spin = [&](const char* caption, double x, const char* toolTip, auto changed) {
        SpinObject* made = AddSpin({.x = x, .y = row, .width = 60, .toolTip = toolTip}, changed);
        AddCaption(x, row, caption, made);
        return made;
    };
    start_ = spin("Start", 7, "First Frame", &ImageSettings::startFrame);
    repeat_ = spin("Repeat", 77, "Stored in the file, but has no effect\nwhile the animation plays",
                   &ImageSettings::repeatFrame);
    end_ = spin("End", 147, "Last Frame", &ImageSettings::endFrame);
    speed_ = spin("Speed", 217, "Frames per Second", [this](const SpinObject& changed) {
        editor_.values->EditActorSetSpeed(static_cast<int>(changed.GetValue()));
    });
    AddCheckBox({.x = 295, .y = row, .text = "Loop"}, &ImageSettings::loop);
    AddCheckBox({.x = 365, .y = row, .text = "Ping Pong"}, &ImageSettings::pingPong);
    return true;
}

void AnimationBar::ShowValues() {
    const auto* actor = CurrentActor<ImageActor>();
    if (!actor) return;
    SettingsBar::ShowValues();
    for (SpinObject* frame : {start_, repeat_, end_})
        frame->SetRange(0, std::max(100, actor->GetLastFrame()), 1);
    const auto orLast = [actor](uint32_t frame) { return frame == 0 ? actor->GetLastFrame() : frame; };
    start_->ShowUnlimitedValue(actor->settings.startFrame);
    repeat_->ShowUnlimitedValue(orLast(actor->settings.repeatFrame));
    end_->ShowUnlimitedValue(orLast(actor->settings.endFrame));
    speed_->ShowUnlimitedValue(Current().EditedPointEvent()->states.front().speed);
}

} // namespace ambrel
