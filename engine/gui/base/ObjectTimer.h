#pragma once

#include <cstdint>

namespace ambrel {

class GObject;
class TimerHook;

/// Calls the owner's TimerProc() at regular intervals on the main thread.
class ObjectTimer {
public:
    explicit ObjectTimer(GObject& owner) : owner_(owner) {}
    ~ObjectTimer() { Stop(); }
    ObjectTimer(const ObjectTimer&) = delete;
    ObjectTimer& operator=(const ObjectTimer&) = delete;

    /// Starts the timer. `period` is 1 to 1000 milliseconds, rounded so that there is a whole number of calls
    /// per second. If the timer is already running, it starts again. `flags` are those of
    /// VeltroTimer::AttachTimerHook().
    void Start(int period, uint32_t flags = 0);
    void Stop();
    /// Changes the period of a running timer, in milliseconds. Does nothing if the timer is stopped.
    void SetRate(int period);
    bool IsRunning() const { return hook_ != nullptr; }

private:
    GObject& owner_;
    TimerHook* hook_ = nullptr;
};

} // namespace ambrel
