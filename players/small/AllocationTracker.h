#pragma once

#include <cstddef>
#include <cstdint>

namespace ambrel {

/// What is looked at while memory is taken and given back. Set before anything else happens.
struct AllocationSwitches {
    bool tracking = false;        ///< new blocks are put on the list of live ones
    uint32_t largeAllocation = 0; ///< larger ones are logged; 0 logs none
    bool reportsIllegalReleases = false;
};
extern AllocationSwitches allocationSwitches;

/// The aligned memory of the caller's block. Throws std::bad_alloc, and never gives null.
void* TakeMemory(size_t size, const char* file, int line, size_t alignment = 16);
/// Memory that was not taken here, or given back before, is left alone.
void GiveMemoryBack(void* memory, const char* file, int line);

struct LiveBlocks {
    size_t count = 0;
    size_t bytes = 0;
};
/// Those on the list.
LiveBlocks CountLiveBlocks();

} // namespace ambrel
