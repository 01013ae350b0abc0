#include "engine/actors/ImageActor.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

bool ImageActor::AnimPlay() {
    if (!FirstObject() || !bank_ || frameCount_ < 2) return true;
    Picture()->Stop(true);
    Picture()->Play(0, true);
    playing_ = true;
    return true;
}

bool ImageActor::AnimPause() {
    if (!FirstObject() || !bank_ || frameCount_ < 2) return true;
    playing_ = !playing_;
    playing_ ? Picture()->Play(0, false) : Picture()->Stop(false);
    return true;
}

bool ImageActor::AnimStop() {
    if (FirstObject()) Picture()->Stop(true);
    playing_ = false;
    return true;
}

void ImageActor::OnPaused(bool paused) {
    if (!FirstObject() || !playing_) return;
    paused ? Picture()->Stop(false) : Picture()->Play(0, false);
}

void ImageActor::StepMedia(double seconds, bool) {
    if (!FirstObject()) return;
    Picture()->SetStepped(true);
    Picture()->Step(seconds);
}

int ImageActor::GetRate() const {
    const int frameTime = FirstObject() ? Picture()->GetAnimation().frameTime : 0;
    return frameTime == 0 ? 0 : 1000 / frameTime;
}

void ImageActor::SetRate(int framesPerSecond) {
    if (FirstObject()) Picture()->SetRate(framesPerSecond);
}

void ImageActor::SetLoop(bool loop) {
    settings.loop = loop;
    ApplySettings();
}

void ImageActor::SetPingPong(bool pingPong) {
    settings.pingPong = pingPong;
    ApplySettings();
}

void ImageActor::ResetEntirePathActorState() {
    StepPath* path = FirstPath();
    if (!path || !FirstObject()) return;
    for (int i = 0; i < path->PointCount(); ++i) {
        ActorState* state = path->GetPointEvent(i)->GetState(FirstObject()->GetState());
        if (state) state->speed = GetRate();
    }
}

} // namespace ambrel
