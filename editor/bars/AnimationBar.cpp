#include "editor/bars/AnimationBar.h"

#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"

namespace ambrel {

bool AnimationBar::Init() {
    constexpr double row = 17;
    const auto spin = [&](const char* caption, double x, const char* toolTip, auto changed) {
        AddCaption(x, row, caption);
        return AddSpin({.x = x, .y = row, .width = 60, .toolTip = toolTip}, changed);
    };
    const auto changeFrames = [this](const SpinObject& changed) {
        const auto frame = [](const SpinObject* shown) { return static_cast<uint32_t>(shown->GetValue()); };
        Change(
            [&](ImageSettings& settings) {
                settings.startFrame = frame(start_);
                settings.repeatFrame = frame(repeat_);
                settings.endFrame = frame(end_);
            },
            &changed);
    };
    start_ = spin("Start", 7, "First Frame", changeFrames);
    repeat_ = spin("Repeat", 77, "", changeFrames);
    end_ = spin("End", 147, "Last Frame", changeFrames);
    speed_ = spin("Speed", 217, "Frames per Second", [this](const SpinObject& changed) {
        editor_.values->EditActorSetSpeed(static_cast<int>(changed.GetValue()));
    });
    AddCheckBox({.x = 295, .y = row, .text = "Loop"}, &ImageSettings::loop);
    AddCheckBox({.x = 365, .y = row, .text = "Ping Pong"}, &ImageSettings::pingPong);
    return true;
}

void AnimationBar::Fill() {
    const auto* actor = CurrentActor<ImageActor>();
    if (!actor) return;
    SettingsBar::Fill();
    for (SpinObject* frame : {start_, repeat_, end_})
        frame->SetRange(0, std::max(100, actor->GetLastFrame()), 1);
    const auto orLast = [actor](uint32_t frame) { return frame == 0 ? actor->GetLastFrame() : frame; };
    start_->ShowAsItIs(actor->settings.startFrame);
    repeat_->ShowAsItIs(orLast(actor->settings.repeatFrame));
    end_->ShowAsItIs(orLast(actor->settings.endFrame));
    speed_->ShowAsItIs(Current().EditPointEvent()->states.front().speed);
}

} // namespace ambrel
