#pragma once

#include <cstddef>
#include <cstdint>

namespace ambrel {

/// True if blocks of memory are added to a list when they are allocated, and removed when they are freed.
/// Blocks that are still in the list at the end are memory leaks.
extern bool tracksAllocations;

/// Allocates memory. Throws std::bad_alloc if there is not enough.
void* AllocateTrackedMemory(size_t size, size_t alignment = 16);
/// Frees memory. Does nothing if it was not allocated here or was already freed.
void FreeMemory(void* memory);

struct LiveBlocks {
    size_t count = 0;
    size_t bytes = 0;
};
/// Returns the number and size of all blocks in the list, i.e. of those that were not freed yet.
LiveBlocks CountLiveBlocks();

} // namespace ambrel
