#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

namespace ambrel::platform {

/// The program's source of time. Code that measures or waits should use this clock, so that tests can replace
/// it with a ManualClock.
class Clock {
public:
    using Duration = std::chrono::nanoseconds;

    virtual ~Clock() = default;
    /// Returns the time since an arbitrary fixed moment. It never decreases.
    virtual Duration Now() const = 0;
    virtual void Sleep(Duration duration) = 0;

    int64_t CurrentMilliseconds() const {
        return std::chrono::duration_cast<std::chrono::milliseconds>(Now()).count();
    }
    double Seconds() const { return std::chrono::duration<double>(Now()).count(); }

    /// Returns the clock that the program uses. This is the machine's steady clock, unless a ClockInUse
    /// object exists.
    static Clock& Current();
};

/// A clock for tests. Its time changes only through Advance and Sleep. Other threads may read it.
class ManualClock : public Clock {
public:
    Duration Now() const override { return Duration(now_); }
    void Sleep(Duration duration) override { Advance(duration); }
    void Advance(Duration duration) { now_ += duration.count(); }

private:
    std::atomic<Duration::rep> now_ = 0;
};

/// Replaces the program's clock by `clock` while this object exists.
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
