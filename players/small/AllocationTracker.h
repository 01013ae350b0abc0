#pragma once

#include <cstddef>
#include <cstdint>

namespace ambrel {

/// Options for finding errors in the use of memory. They must be set before any other code runs.
struct AllocationSwitches {
    /// True if all new memory blocks are added to a list until they are released.
    bool tracking = false;
    /// Allocations with more bytes than this are logged. 0 disables this.
    uint32_t largeAllocation = 0;
    bool reportsIllegalReleases = false;
};
extern AllocationSwitches allocationSwitches;

/// Allocates memory. Throws std::bad_alloc if that fails.
void* AllocateTrackedMemory(size_t size, const char* file, int line, size_t alignment = 16);
/// Releases memory. Does nothing if it was not allocated here or is already released.
void FreeMemory(void* memory, const char* file, int line);

struct LiveBlocks {
    size_t count = 0;
    size_t bytes = 0;
};
/// Returns the number and size of the memory blocks in the list, i.e. those that were not released yet.
LiveBlocks CountLiveBlocks();

} // namespace ambrel
