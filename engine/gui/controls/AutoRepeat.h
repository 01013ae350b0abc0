#pragma once

#include <initializer_list>

namespace ambrel {

class WindowBaseObject;

/// Steps again and again while an arrow button is held: after a pause, the owner hears MSG_PRESSED from the
/// button with every tick. Uses the owner's object timer; the owner's TimerProc calls Tick.
class AutoRepeat {
public:
    /// Milliseconds between two steps, and ticks before the first repeated one.
    AutoRepeat(WindowBaseObject& owner, int period, int pause)
        : owner_(owner), period_(period), pause_(pause) {}

    /// For each MSG_PRESSED, repeated ones included.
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
