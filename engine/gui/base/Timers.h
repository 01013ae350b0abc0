#pragma once

#include "platform/Clock.h"

#include <cstdint>
#include <optional>

namespace ambrel {

class GObject;

using TimerCallback = void (*)(intptr_t user1, intptr_t user2, intptr_t user3);

/// Calls a function at regular intervals on the main thread.
class TimerHook {
public:
    /// Flag for AttachTimerHook(): the function is called at most once per pass of the main loop. If a pass
    /// takes too long, the missed calls are not made up for.
    static constexpr uint32_t OncePerPass = 1;

private:
    friend class VeltroTimer;

    /// Number of calls that are due. A fraction counts towards the next call.
    float accumulator_ = 0;
    /// Number that is added to `accumulator_` with each tick of the global timer.
    float step_ = 0;
    uint32_t flags_ = 0;
    TimerCallback callback_ = nullptr;
    intptr_t user_[3] = {};
    bool removed_ = false;
};

/// The global timer. Calls the functions of all timer hooks according to the elapsed time. Updated in each
/// pass of the main loop.
class VeltroTimer {
public:
    /// Starts the global timer. `frequency` is the number of ticks per second. Functions can be attached
    /// before it is started.
    static bool StartGlobalTimer(int32_t frequency);
    static void StopGlobalTimer();

    static TimerHook* AttachTimerHook(int32_t frequency, uint32_t flags, TimerCallback callback,
                                      intptr_t user1 = 0, intptr_t user2 = 0, intptr_t user3 = 0);
    static void RemoveTimerHook(TimerHook* hook);
    static void SetTimerHookFrquency(TimerHook* hook, int32_t frequency);

    /// Calculates how many calls are due for each attached function.
    static void UpdateGlobalTimerHooks();
    static void CallDueTimerHooks();
    /// Returns the time until the next function must be called, or nothing if no function is attached.
    static std::optional<platform::Clock::Duration> TimeToNextTimerHook();
};

/// Ignores the time since the last pass of the main loop, so that timers do not make up for calls missed
/// during a long operation.
void ResetTimerTicks();
void UpdateTimerHookTicks();

/// Called when the timer of a GUI object is due. `owner` is a pointer to the object.
void ObjectTimerHookProc(intptr_t owner, intptr_t, intptr_t);

} // namespace ambrel
