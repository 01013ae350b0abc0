#include "platform/Machine.h"
#include "plugins/pictureport/Picture.h"

#include <algorithm>

namespace ambrel {

int64_t MaximumPixelCount() {
    constexpr int64_t most = 1 << 28;
    const int64_t memory = platform::PhysicalMemory().total;
    return memory > 0 ? std::min(most, memory / 32) : most;
}

} // namespace ambrel
