#include "editor/bars/AnimationBar.h"

#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "engine/actors/ImageActor.h"

namespace ambrel {

bool AnimationBar::Init() {
    constexpr double row = 17, width = 60;
    const auto spin = [&](const char* caption, double x, const char* toolTip) {
        AddCaption(x, row, caption);
        return MakeSpin(this, {.x = x, .y = row, .width = width, .toolTip = toolTip});
    };
    start_ = spin("Start", 7, "First Frame");
    repeat_ = spin("Repeat", 77, "");
    end_ = spin("End", 147, "Last Frame");
    speed_ = spin("Speed", 217, "Frames per Second");
    loop_ = MakeCheckBox(this, {.x = 295, .y = row, .text = "Loop"});
    pingPong_ = MakeCheckBox(this, {.x = 365, .y = row, .text = "Ping Pong"});
    return true;
}

void AnimationBar::Fill() {
    const auto* actor = CurrentActor<ImageActor>();
    if (!actor) return;
    for (SpinObject* frame : {start_.get(), repeat_.get(), end_.get()})
        frame->SetRange(0, std::max(100, actor->GetLastFrame()), 1);
    const auto orLast = [actor](uint32_t frame) { return frame == 0 ? actor->GetLastFrame() : frame; };
    start_->SetValue(actor->GetStartFrame(), 0, false);
    repeat_->SetValue(orLast(actor->GetRepeatFrame()), 0, false);
    end_->SetValue(orLast(actor->GetEndFrame()), 0, false);
    speed_->SetValue(Current().EditPointEvent()->states.front().speed, 0, false);
    loop_->SetCheckState(actor->GetLoop());
    pingPong_->SetCheckState(actor->GetPingPong());
}

void AnimationBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    PropertyBar::OnMess(sender, message, p1, p2, p3);
    auto* actor = CurrentActor<ImageActor>();
    if (!actor || !sender) return;
    if (message == MSG_VALUECHANGED && p2 && sender == speed_.get()) {
        editor_.values->EditActorSetSpeed(static_cast<int>(speed_->GetValue()));
        return;
    }
    const auto frame = [](const auto& spin) { return static_cast<uint32_t>(spin->GetValue()); };
    if (message == MSG_VALUECHANGED && p2) {
        StoreSettings(*actor, sender);
        actor->SetFrameRange(frame(start_), frame(repeat_), frame(end_));
    } else if (message == MSG_RELEASED && sender == loop_.get()) {
        StoreSettings(*actor);
        actor->SetLoop(loop_->GetCheckState());
    } else if (message == MSG_RELEASED && sender == pingPong_.get()) {
        StoreSettings(*actor);
        actor->SetPingPong(pingPong_->GetCheckState());
    } else {
        return;
    }
    editor_.SetSceneModified(true);
    Fill(); // frames are whole numbers
}

} // namespace ambrel
