// All that AmbrelPlay and SoloRunner allocate goes through here: what is released twice, or by the wrong
// half, is recognised instead of damaging the heap.

#include "players/small/AllocationTracker.h"

#include "engine/host/CallTrace.h"
#include "engine/host/Log.h"

#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <new>
#include <utility>

namespace ambrel {

constinit AllocationSwitches allocationSwitches;

namespace {

constexpr uint16_t Live = 0x4353;

/// Stands directly in front of the block.
struct alignas(16) Header {
    Header* next;
    Header* previous; ///< null when it is not on the list
    const char* file;
    uint32_t size;
    int line;
    uint32_t offset; ///< of the block in the memory that was taken for it
    uint16_t unused[5];
    uint16_t marker; ///< the last field: in front of any heap memory, so many bytes can be read
};
static_assert(sizeof(Header) == 48 && offsetof(Header, marker) == 46);

// Both stand ready before the first constructor runs.
constinit Header sentinel{.next = nullptr,
                          .previous = nullptr,
                          .file = nullptr,
                          .size = 0,
                          .line = 0,
                          .offset = 0,
                          .unused = {},
                          .marker = Live};
constinit std::mutex listMutex; // films and sounds have threads of their own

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

/// Writing the log takes memory, too.
template <typename... Values>
void Report(const char* format, const Values&... values) {
    thread_local bool reporting = false;
    if (std::exchange(reporting, true)) return;
    LogPrintf(format, values...);
    reporting = false;
}

const char* CallerName() {
    const CallTrace* newest = CallTrace::Newest();
    return newest && newest->Previous() ? newest->Previous()->Name() : nullptr;
}

} // namespace

void* TakeMemory(size_t size, const char* file, int line, size_t alignment) {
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
                                                       .file = file,
                                                       .size = static_cast<uint32_t>(size),
                                                       .line = line,
                                                       .offset = static_cast<uint32_t>(offset),
                                                       .unused = {},
                                                       .marker = Live};
    if (allocationSwitches.tracking) Link(*header);
    if (allocationSwitches.largeAllocation != 0 && size > allocationSwitches.largeAllocation)
        Report("mem> allocated-> Add: %9X.  Size %7d. File \"%hs\". Line %d.\n",
               static_cast<const void*>(header), size, file, line);
    return block;
}

void GiveMemoryBack(void* memory, const char* file, int line) {
    if (!memory) return;
    auto* header = reinterpret_cast<Header*>(static_cast<char*>(memory) - sizeof(Header));
    if (header->marker != Live) {
        if (allocationSwitches.reportsIllegalReleases)
            Report("Illegal delete(%X) called (invalid id) from FILE:%s LINE:%d (%hs)\n",
                   static_cast<const void*>(memory), file, line, CallerName());
        return;
    }
    // Without the cast, the compiler would leave out what is written just before the memory is freed.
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
    ambrel::allocationSwitches.tracking = true;
}

// The other forms of both call these. Sanitizers have an allocator of their own.
#ifndef AMBREL_SANITIZED

void* operator new(size_t size) {
    return ambrel::TakeMemory(size, "NULL", 0);
}
void* operator new(size_t size, std::align_val_t alignment) {
    return ambrel::TakeMemory(size, "NULL", 0, static_cast<size_t>(alignment));
}
void operator delete(void* memory) noexcept {
    ambrel::GiveMemoryBack(memory, "NULL", 0);
}
void operator delete(void* memory, size_t) noexcept {
    ambrel::GiveMemoryBack(memory, "NULL", 0);
}
void operator delete(void* memory, std::align_val_t) noexcept {
    ambrel::GiveMemoryBack(memory, "NULL", 0);
}
void operator delete(void* memory, size_t, std::align_val_t) noexcept {
    ambrel::GiveMemoryBack(memory, "NULL", 0);
}

#endif
