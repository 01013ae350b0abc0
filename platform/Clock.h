#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

namespace ambrel::platform {

/// Time as the program sees it. Everything that measures or waits asks this clock, so that a test can move
/// it by hand.
class Clock {
public:
    using Duration = std::chrono::nanoseconds;

    virtual ~Clock() = default;
    /// Time since some fixed moment; never goes back.
    virtual Duration Now() const = 0;
    virtual void Sleep(Duration duration) = 0;

    int64_t Milliseconds() const {
        return std::chrono::duration_cast<std::chrono::milliseconds>(Now()).count();
    }
    double Seconds() const { return std::chrono::duration<double>(Now()).count(); }

    /// The machine's steady clock, or the one that is in use.
    static Clock& Current();
};

/// Stands still until it is moved; sleeping moves it. Threads may read it.
class ManualClock : public Clock {
public:
    Duration Now() const override { return Duration(now_); }
    void Sleep(Duration duration) override { Advance(duration); }
    void Advance(Duration duration) { now_ += duration.count(); }

private:
    std::atomic<Duration::rep> now_ = 0;
};

/// Makes a clock the current one for as long as this object lives.
class ClockInUse {
public:
    explicit ClockInUse(Clock& clock);
    ~ClockInUse();
    ClockInUse(const ClockInUse&) = delete;
    ClockInUse& operator=(const ClockInUse&) = delete;

private:
    Clock* previous_;
};

} // namespace ambrel::platform
