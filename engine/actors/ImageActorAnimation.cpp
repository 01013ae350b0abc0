#include "engine/actors/ImageActor.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

bool ImageActor::HasContentToPlay() const {
    return FirstObject() && bank_ && frameCount_ > 1;
}

void ImageActor::Begin() {
    Picture()->Play(true);
}

void ImageActor::PauseOrContinue(bool held) {
    if (!FirstObject()) return;
    held ? Picture()->Stop(false) : Picture()->Play(false);
}

void ImageActor::Stop() {
    if (FirstObject()) Picture()->Stop(true);
}

bool ImageActor::HasEnded() const {
    return !HasContentToPlay() || Picture()->HasEnded();
}

void ImageActor::AdvanceMedia(double seconds, bool) {
    if (!FirstObject()) return;
    Picture()->SetManualStepping(true);
    Picture()->Step(seconds);
}

int ImageActor::GetRate() const {
    return FirstObject() ? static_cast<int>(Picture()->GetAnimation().rate) : 0;
}

void ImageActor::SetRate(int framesPerSecond) {
    // 0 means: use the speed that is stored in the animation file.
    if (FirstObject()) Picture()->SetRate(framesPerSecond == 0 ? fileRate_ : framesPerSecond);
}

std::optional<int> ImageActor::GetAnimationSpeedFromFile() const {
    if (!animated_) return ActorState().speed;
    return fileRate_ > 0 ? std::optional(static_cast<int>(fileRate_)) : std::nullopt;
}

double ImageActor::GetAnimationDuration() const {
    return frameCount_ > 0 && FirstObject() ? frameCount_ / Picture()->GetAnimation().rate : 0;
}

void ImageActor::SetLoop(bool loop) {
    settings.loop = loop;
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
