// Allocates and frees memory for the programs AmbrelPlay and SoloRunner. If a program tries to free memory
// twice, or memory that was not allocated here, nothing happens. Otherwise, this error could crash the
// program.

#include "players/small/AllocationTracker.h"

#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <new>
#include <utility>

namespace ambrel {

constinit bool tracksAllocations = false;

namespace {

constexpr uint16_t Live = 0x4353;

/// Information about a block of memory. It is stored directly before the block.
struct alignas(16) Header {
    Header* next;
    /// The previous block in the list of all blocks in use. Null if this block is not in the list.
    Header* previous;
    uint32_t size;
    /// Number of bytes between the start of the allocated memory and the start of the block.
    uint32_t offset;
    uint16_t unused[3];
    /// Has the value `Live` if the block was allocated here and is still in use. This must be the last
    /// member: if a block was not allocated here, only the bytes directly before it can be read safely.
    uint16_t marker;
};
static_assert(sizeof(Header) == 32 && offsetof(Header, marker) == 30);

// The first element of the list. It must be initialised by the compiler, because memory is already allocated
// before main() begins.
constinit Header sentinel{
    .next = nullptr, .previous = nullptr, .size = 0, .offset = 0, .unused = {}, .marker = Live};
// Protects the list of blocks, because several threads allocate memory at the same time.
constinit std::mutex listMutex;

void Link(Header& header) {
    const std::lock_guard lock(listMutex);
    header.previous = &sentinel;
    header.next = std::exchange(sentinel.next, &header);
    if (header.next) header.next->previous = &header;
}

void Unlink(Header& header) {
    const std::lock_guard lock(listMutex);
    header.previous->next = header.next;
    if (header.next) header.next->previous = header.previous;
}

} // namespace

void* AllocateTrackedMemory(size_t size, size_t alignment) {
    size = std::max<size_t>(size, 1);
    alignment = std::max(alignment, alignof(Header));
    const size_t offset = (sizeof(Header) + alignment - 1) / alignment * alignment;
    if (size > PTRDIFF_MAX - offset - alignment) throw std::bad_alloc();
    const size_t whole = (offset + size + alignment - 1) / alignment * alignment;
    void* memory =
        alignment == alignof(Header) ? std::malloc(offset + size) : std::aligned_alloc(alignment, whole);
    if (!memory) throw std::bad_alloc();

    char* block = static_cast<char*>(memory) + offset;
    auto* header = new (block - sizeof(Header)) Header{.next = nullptr,
                                                       .previous = nullptr,
                                                       .size = static_cast<uint32_t>(size),
                                                       .offset = static_cast<uint32_t>(offset),
                                                       .unused = {},
                                                       .marker = Live};
    if (tracksAllocations) Link(*header);
    return block;
}

void FreeMemory(void* memory) {
    if (!memory) return;
    auto* header = reinterpret_cast<Header*>(static_cast<char*>(memory) - sizeof(Header));
    if (header->marker != Live) return;
    // Mark the block as no longer in use. Without `volatile`, the compiler would leave out this line, because
    // the memory is freed below.
    const_cast<volatile uint16_t&>(header->marker) = 0;
    if (header->previous) Unlink(*header);
    std::free(static_cast<char*>(memory) - header->offset);
}

LiveBlocks CountLiveBlocks() {
    const std::lock_guard lock(listMutex);
    LiveBlocks blocks;
    for (const Header* header = sentinel.next; header; header = header->next) {
        ++blocks.count;
        blocks.bytes += header->size;
    }
    return blocks;
}

} // namespace ambrel

void TrackAllocations() {
    ambrel::tracksAllocations = true;
}

// All other variants of new and delete call the ones below. Programs that are tested with sanitizers use the
// variants of the sanitizer.
#ifndef AMBREL_SANITIZED

void* operator new(size_t size) {
    return ambrel::AllocateTrackedMemory(size);
}
void* operator new(size_t size, std::align_val_t alignment) {
    return ambrel::AllocateTrackedMemory(size, static_cast<size_t>(alignment));
}
void operator delete(void* memory) noexcept {
    ambrel::FreeMemory(memory);
}
void operator delete(void* memory, size_t) noexcept {
    ambrel::FreeMemory(memory);
}
void operator delete(void* memory, std::align_val_t) noexcept {
    ambrel::FreeMemory(memory);
}
void operator delete(void* memory, size_t, std::align_val_t) noexcept {
    ambrel::FreeMemory(memory);
}

#endif
