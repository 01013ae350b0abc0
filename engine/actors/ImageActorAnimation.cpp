#include "engine/actors/ImageActor.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

bool ImageActor::CanRun() const {
    return FirstObject() && bank_ && frameCount_ > 1;
}

void ImageActor::Begin() {
    Picture()->Play(true);
}

void ImageActor::Hold(bool held) {
    if (!FirstObject()) return;
    held ? Picture()->Stop(false) : Picture()->Play(false);
}

void ImageActor::Stop() {
    if (FirstObject()) Picture()->Stop(true);
}

bool ImageActor::HasEnded() const {
    return !CanRun() || Picture()->HasEnded();
}

void ImageActor::StepMedia(double seconds, bool) {
    if (!FirstObject()) return;
    Picture()->SetStepped(true);
    Picture()->Step(seconds);
}

int ImageActor::GetRate() const {
    return FirstObject() ? Picture()->GetAnimation().rate : 0;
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
