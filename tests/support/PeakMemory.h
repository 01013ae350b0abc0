#pragma once

#include <cstddef>
#include <fstream>
#include <string>

namespace fixture {

/// The most memory that this process has filled since the object was made, beyond what it had then.
class PeakMemory {
public:
    PeakMemory() : before_(Read("VmRSS:")) { ForgetPeak(); }
    void ForgetPeak() { std::ofstream("/proc/self/clear_refs") << 5; }
    size_t Taken() const {
#ifdef AMBREL_SANITIZED
        return 0; // what was freed is kept for a while, to find who still uses it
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
