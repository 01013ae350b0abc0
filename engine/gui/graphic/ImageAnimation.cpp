#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/graphic/ImageObject.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

int ImageObject::Animation::FrameAfter(int64_t steps) const {
    const bool forward = last >= first;
    const int64_t shown = std::max(1, forward ? last - first : first - last + 1);
    const int64_t round = pingPong ? std::max<int64_t>(1, 2 * (shown - 1)) : shown;
    if (loop) {
        steps %= round;
    } else {
        steps = std::min(steps, pingPong ? round : shown - 1);
    }
    const int offset = static_cast<int>(steps < shown ? steps : round - steps);
    return forward ? first + offset : first - offset;
}

void ImageObject::SetFrames(int count, int first, int last, int repeat) {
    animation_.count = count;
    animation_.first = first;
    animation_.last = last;
    animation_.repeat = repeat;
}

void ImageObject::SetRate(int rate) {
    if (animation_.count < 2 || rate == 0) return;
    const int frameTime = std::max(1, 1000 / std::abs(rate));
    if (frameTime == animation_.frameTime) return;
    animation_.frameTime = frameTime;
    if (HasTimer()) Timer().SetRate(frameTime);
}

void ImageObject::Play(int frameTime, bool fromStart) {
    if (frameTime != 0) animation_.frameTime = frameTime;
    if (animation_.count == 0) return;
    if (fromStart) {
        ShowFrame(0);
        sinceFrame_ = 0;
    }
    if (animation_.frameTime != 0) Timer().Start(animation_.frameTime);
    playing_ = true;
}

void ImageObject::Stop(bool rewind) {
    if (!playing_) return;
    if (HasTimer()) Timer().Stop();
    playing_ = false;
    if (rewind) Rewind();
}

void ImageObject::Rewind() {
    steps_ = 0;
    frame_ = 0;
    Invalidate();
}

void ImageObject::ShowFrame(int64_t steps) {
    steps_ = steps;
    const int frame = animation_.FrameAfter(steps);
    if (frame == frame_) return;
    frame_ = frame;
    Invalidate();
}

void ImageObject::TimerProc() {
    if (playing_ && !stepped_) ShowFrame(steps_ + 1);
}

void ImageObject::Step(double seconds) {
    if (!playing_ || animation_.frameTime == 0) return;
    constexpr double rounding = 0.5; // milliseconds: half of a scene's smallest step
    sinceFrame_ += seconds * 1000;
    const auto frames = static_cast<int64_t>((sinceFrame_ + rounding) / animation_.frameTime);
    sinceFrame_ -= static_cast<double>(frames) * animation_.frameTime;
    if (frames > 0) ShowFrame(steps_ + frames);
}

} // namespace ambrel
