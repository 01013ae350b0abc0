#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/graphic/ImageObject.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

int64_t ImageObject::Animation::StepsToLastFrame() const {
    const int64_t shown = std::max(1, last >= first ? last - first : first - last + 1);
    return pingPong ? 2 * (shown - 1) : shown - 1;
}

int ImageObject::Animation::FrameNumberAfterSteps(int64_t steps) const {
    const int64_t lastStep = StepsToLastFrame();
    // Number of steps until the animation is repeated. An animation that plays forwards and backwards ends
    // with its first frame. This frame also starts the next repetition, so it is not counted twice.
    const int64_t round = std::max<int64_t>(1, pingPong ? lastStep : lastStep + 1);
    steps = loop ? steps % round : std::min(steps, lastStep);
    const int offset = static_cast<int>(pingPong ? std::min(steps, lastStep - steps) : steps);
    return last >= first ? first + offset : first - offset;
}

void ImageObject::SetAnimationFrames(int count, int first, int last, int repeat) {
    animation_.count = count;
    animation_.first = first;
    animation_.last = last;
    animation_.repeat = repeat;
}

void ImageObject::SetRate(double rate) {
    rate = std::abs(rate);
    if (animation_.count < 2 || rate == 0 || rate == animation_.rate) return;
    animation_.rate = rate;
    if (HasTimer()) GetOrCreateTimer().SetRate(static_cast<int>(1000 / rate));
}

void ImageObject::Play(bool fromStart) {
    if (animation_.count == 0) return;
    if (fromStart) {
        ShowFrame(0);
        sinceFrame_ = 0;
    }
    GetOrCreateTimer().Start(static_cast<int>(1000 / animation_.rate));
    playing_ = true;
}

void ImageObject::Stop(bool rewind) {
    if (playing_ && HasTimer()) GetOrCreateTimer().Stop();
    playing_ = false;
    if (rewind) Rewind();
}

void ImageObject::Rewind() {
    steps_ = 0;
    sinceFrame_ = 0;
    frame_ = 0;
    Invalidate();
}

void ImageObject::ShowFrame(int64_t steps) {
    steps_ = steps;
    const int frame = animation_.FrameNumberAfterSteps(steps);
    if (frame == frame_) return;
    frame_ = frame;
    Invalidate();
}

void ImageObject::TimerProc() {
    if (playing_ && !stepped_) ShowFrame(steps_ + 1);
}

void ImageObject::Step(double seconds) {
    if (!playing_) return;
    // Tolerance in seconds. Scenes use whole milliseconds, so the time may be up to one millisecond too early
    // for the next frame.
    constexpr double rounding = 0.0015;
    sinceFrame_ += seconds * animation_.rate;
    const double steps = std::floor(sinceFrame_ + rounding * animation_.rate);
    sinceFrame_ -= steps;
    if (steps > 0) ShowFrame(steps_ + static_cast<int64_t>(steps));
}

} // namespace ambrel
