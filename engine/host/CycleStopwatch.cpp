#include "engine/host/CycleStopwatch.h"

#if defined(__x86_64__)
#include <x86intrin.h>
#else
#include <chrono>
#endif

namespace ambrel {

uint64_t CycleCounter() {
#if defined(__x86_64__)
    return __rdtsc();
#else
    return std::chrono::steady_clock::now().time_since_epoch().count();
#endif
}

} // namespace ambrel
