#include "engine/gui/base/Timers.h"

#include "engine/gui/base/GObject.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

namespace ambrel {

namespace {

using Duration = platform::Clock::Duration;

int32_t globalFrequency = 60;
// Time between two ticks. Zero if the timer is stopped.
Duration period{};
Duration lastTick{};
std::vector<std::unique_ptr<TimerHook>> hooks;
int callDepth = 0;

Duration Now() {
    return platform::Clock::Current().Now();
}

int64_t PassedTicks() {
    return period > Duration{} ? std::max<int64_t>(0, (Now() - lastTick) / period) : 0;
}

float StepOf(int32_t frequency) {
    return static_cast<float>(frequency) / static_cast<float>(globalFrequency);
}

} // namespace

bool VeltroTimer::StartGlobalTimer(int32_t frequency) {
    globalFrequency = std::max(1, frequency);
    // Round the period down to whole milliseconds, e.g. to 16 ms for 60 ticks per second. Speeds stored in
    // files rely on this.
    period = std::chrono::milliseconds(std::max(1, 1000 / globalFrequency));
    lastTick = Now();
    return true;
}

void VeltroTimer::StopGlobalTimer() {
    period = {};
    for (const auto& hook : hooks) hook->removed_ = true;
    if (callDepth == 0) hooks.clear();
}

TimerHook* VeltroTimer::AttachTimerHook(int32_t frequency, uint32_t flags, TimerCallback callback,
                                        intptr_t user1, intptr_t user2, intptr_t user3) {
    auto hook = std::make_unique<TimerHook>();
    hook->step_ = StepOf(frequency);
    hook->flags_ = flags;
    hook->callback_ = callback;
    hook->user_[0] = user1, hook->user_[1] = user2, hook->user_[2] = user3;
    hooks.push_back(std::move(hook));
    return hooks.back().get();
}

void VeltroTimer::RemoveTimerHook(TimerHook* hook) {
    const auto found = std::ranges::find(hooks, hook, &std::unique_ptr<TimerHook>::get);
    if (found == hooks.end()) return;
    // If a timer function is being called now, only mark it as removed. It is deleted after the call.
    if (callDepth > 0)
        (*found)->removed_ = true;
    else
        hooks.erase(found);
}

void VeltroTimer::SetTimerHookFrquency(TimerHook* hook, int32_t frequency) {
    if (std::ranges::find(hooks, hook, &std::unique_ptr<TimerHook>::get) == hooks.end()) return;
    hook->step_ = StepOf(frequency);
}

void VeltroTimer::UpdateGlobalTimerHooks() {
    const int64_t ticks = PassedTicks();
    lastTick += ticks * period;
    for (const auto& hook : hooks)
        for (int64_t i = 0; i < ticks; ++i) hook->accumulator_ += hook->step_;
}

void VeltroTimer::CallDueTimerHooks() {
    ++callDepth;
    // Iterate with an index, because timer functions may attach other timer functions.
    for (size_t i = 0; i < hooks.size(); ++i) {
        TimerHook& hook = *hooks[i];
        for (bool allowed = true;
             !hook.removed_ && (hook.accumulator_ > 1 || NearlyEqual(hook.accumulator_, 1));) {
            // Decrease the number of due calls before the call, because the function may run the main loop,
            // which would call it again.
            hook.accumulator_ -= 1;
            if (allowed) hook.callback_(hook.user_[0], hook.user_[1], hook.user_[2]);
            if (hook.flags_ & TimerHook::OncePerPass) allowed = false;
        }
    }
    if (--callDepth == 0) std::erase_if(hooks, [](const auto& hook) { return hook->removed_; });
}

std::optional<Duration> VeltroTimer::TimeToNextTimerHook() {
    std::optional<Duration> soonest;
    if (period == Duration{}) return soonest;
    const Duration sinceTick = Now() - lastTick;
    for (const auto& hook : hooks) {
        if (hook->removed_ || hook->step_ <= 0) continue;
        const double ticks = std::ceil((1 - Tolerance - hook->accumulator_) / hook->step_);
        const Duration wait = static_cast<int64_t>(std::clamp(ticks, 0.0, 1e6)) * period - sinceTick;
        soonest = std::min(soonest.value_or(wait), std::max(wait, Duration{}));
    }
    return soonest;
}

void ResetTimerTicks() {
    lastTick = Now();
}

void UpdateTimerHookTicks() {
    VeltroTimer::UpdateGlobalTimerHooks();
    VeltroTimer::CallDueTimerHooks();
}

void ObjectTimerHookProc(intptr_t owner, intptr_t, intptr_t) {
    if (GObject* object = PointerFromMessageParam<GObject>(owner)) object->TimerProc();
}

} // namespace ambrel
