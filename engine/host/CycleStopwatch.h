#pragma once

#include <cstdint>

namespace ambrel {

/// Returns the processor's cycle counter, or nanoseconds if it is not an x86 processor. MeasureCPUSpeed()
/// tells how many cycles make a microsecond.
uint64_t CycleCounter();

class CycleStopwatch {
public:
    void Start() {
        start_ = CycleCounter();
        stop_ = 0;
        running_ = true;
    }
    void Stop() {
        if (running_) stop_ = CycleCounter();
        running_ = false;
    }
    uint64_t Elapsed() const { return (running_ ? CycleCounter() : stop_) - start_; }

private:
    uint64_t start_ = 0;
    uint64_t stop_ = 0;
    bool running_ = false;
};

} // namespace ambrel
