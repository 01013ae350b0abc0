#pragma once

namespace ambrel {

class GObject;
class TimerHook;

/// Calls its owner's TimerProc a number of times a second, on the main thread.
class ObjectTimer {
public:
    explicit ObjectTimer(GObject& owner) : owner_(owner) {}
    ~ObjectTimer() { Stop(); }
    ObjectTimer(const ObjectTimer&) = delete;
    ObjectTimer& operator=(const ObjectTimer&) = delete;

    /// Period in milliseconds, 1 to 1000. Starting again takes the new period.
    void Start(int period);
    void Stop();
    /// Has no effect while the timer is stopped.
    void SetRate(int period);
    bool IsRunning() const { return hook_ != nullptr; }

private:
    GObject& owner_;
    TimerHook* hook_ = nullptr;
};

} // namespace ambrel
