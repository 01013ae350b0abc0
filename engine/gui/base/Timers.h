#pragma once

#include "platform/Clock.h"

#include <cstdint>
#include <optional>

namespace ambrel {

class GObject;

using TimerCallback = void (*)(intptr_t user1, intptr_t user2, intptr_t user3);

/// A callback that runs a number of times a second, always on the main thread.
class TimerHook {
public:
    /// At most one call in each pass; what has gathered beyond it is dropped.
    static constexpr uint32_t OncePerPass = 1;

private:
    friend class VeltroTimer;

    float accumulator_ = 0; ///< whole units in it are calls that are due
    float step_ = 0;        ///< what one tick adds
    uint32_t flags_ = 0;
    TimerCallback callback_ = nullptr;
    intptr_t user_[3] = {};
    bool removed_ = false;
};

/// Turns the time that has gone by into calls of the hooks, once in every pass of the main loop.
class VeltroTimer {
public:
    /// `frequency` ticks a second. Hooks attached before simply wait for the first tick.
    static bool StartGlobalTimer(int32_t frequency);
    static void StopGlobalTimer();

    static TimerHook* AttachTimerHook(int32_t frequency, uint32_t flags, TimerCallback callback,
                                      intptr_t user1 = 0, intptr_t user2 = 0, intptr_t user3 = 0);
    static void RemoveTimerHook(TimerHook* hook);
    static void SetTimerHookFrquency(TimerHook* hook, int32_t frequency);

    /// Takes the ticks that have passed and lets every hook's calls gather.
    static void UpdateGlobalTimerHooks();
    static void CallDueHooks();
    /// How long until the next hook is due; nothing without hooks.
    static std::optional<platform::Clock::Duration> TimeToNextHook();
};

/// Forgets the time since the last pass, so that a long operation is not made up in a burst of calls.
void ResetTimerTicks();
void UpdateTimerHookTicks();

/// What the timer of an object calls; the owner is the first user value.
void ObjectTimerHookProc(intptr_t owner, intptr_t, intptr_t);

} // namespace ambrel
