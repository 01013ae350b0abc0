#pragma once

#include <cstddef>
#include <fstream>
#include <string>

namespace fixture {

/// Measures the highest memory usage of this process since the object was created, minus the usage at that
/// time.
class PeakMemory {
public:
    PeakMemory() : before_(Read("VmRSS:")) { ForgetPeak(); }
    void ForgetPeak() { std::ofstream("/proc/self/clear_refs") << 5; }
    size_t Taken() const {
#ifdef AMBREL_SANITIZED
        return 0; // the sanitizer keeps freed memory, so the result would be too high
#endif
        const size_t peak = Read("VmHWM:");
        return peak > before_ ? peak - before_ : 0;
    }

private:
    static size_t Read(const std::string& name) {
        std::ifstream status("/proc/self/status");
        size_t kilobytes = 0;
        for (std::string word; status >> word;)
            if (word == name) status >> kilobytes;
        return kilobytes * 1024;
    }
    const size_t before_;
};

} // namespace fixture
