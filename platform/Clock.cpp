#include "platform/Clock.h"

#include <thread>

namespace ambrel::platform {

namespace {

class SteadyClock : public Clock {
public:
    Duration Now() const override { return std::chrono::steady_clock::now() - start_; }
    void Sleep(Duration duration) override { std::this_thread::sleep_for(duration); }

private:
    const std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

std::atomic<Clock*> clockInUse = nullptr;

} // namespace

Clock& Clock::Current() {
    static SteadyClock steady;
    Clock* clock = clockInUse;
    return clock ? *clock : steady;
}

ClockInUse::ClockInUse(Clock& clock) : previous_(clockInUse) {
    clockInUse = &clock;
}
ClockInUse::~ClockInUse() {
    clockInUse = previous_;
}

} // namespace ambrel::platform
