#pragma once

#include <initializer_list>

namespace ambrel {

class WindowBaseObject;

/// Repeats the action of an arrow button while it is held down. After a delay, the owner regularly receives
/// the message MSG_PRESSED from the button. Uses the owner's timer: its TimerProc() must call Tick().
class AutoRepeat {
public:
    /// `period` is the time between two repetitions in milliseconds. Before the first one, there are `pause`
    /// additional periods.
    AutoRepeat(WindowBaseObject& owner, int period, int pause)
        : owner_(owner), period_(period), pause_(pause) {}

    /// Starts repeating. Call this when the owner receives MSG_PRESSED from the arrow button. Further calls
    /// have no effect until the button is released.
    void Start();
    void Stop();
    void Tick(std::initializer_list<WindowBaseObject*> buttons);
    bool IsRunning() const { return running_; }

private:
    WindowBaseObject& owner_;
    int period_;
    int pause_;
    int ticks_ = 0;
    bool running_ = false;
};

} // namespace ambrel
