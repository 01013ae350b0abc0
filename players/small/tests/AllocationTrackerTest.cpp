#include "players/small/AllocationTracker.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <new>
#include <thread>

using namespace ambrel;

namespace {

class AllocationTrackerTest : public testing::Test {
protected:
    AllocationTrackerTest() { tracksAllocations = true; }
    ~AllocationTrackerTest() override { tracksAllocations = false; }

    static void* Take(size_t size, size_t alignment = 16) { return AllocateTrackedMemory(size, alignment); }
    static void Give(void* memory) { FreeMemory(memory); }
};

TEST_F(AllocationTrackerTest, LiveBlocksAreKnownWhicheverThreadTookThem) {
    const LiveBlocks before = CountLiveBlocks();
    void* const blocks[] = {Take(0), Take(100), Take(1000, 4096)};
    std::memset(blocks[2], 1, 1000);
    EXPECT_EQ(reinterpret_cast<uintptr_t>(blocks[2]) % 4096, 0u);
    const LiveBlocks during = CountLiveBlocks();
    EXPECT_EQ(during.count - before.count, 3u);
    EXPECT_EQ(during.bytes - before.bytes, 1101u);
    const auto work = [] {
        for (int i = 0; i < 20000; ++i) Give(Take(i % 100));
    };
    std::thread threads[] = {std::thread(work), std::thread(work), std::thread(work)};
    for (std::thread& thread : threads) thread.join();
    for (void* block : blocks) Give(block);
    EXPECT_EQ(CountLiveBlocks().count, before.count);
}

TEST_F(AllocationTrackerTest, FailuresAreExceptions) {
    EXPECT_THROW(Take(PTRDIFF_MAX), std::bad_alloc);
    EXPECT_THROW(Take(SIZE_MAX - 10, 64), std::bad_alloc);
}

// Sanitizers have their own allocator and report reading the memory before a foreign block.
#ifndef AMBREL_SANITIZED
TEST_F(AllocationTrackerTest, ForeignBlocksAreNotFreed) {
    const LiveBlocks before = CountLiveBlocks();
    void* const block = Take(100);
    void* const foreign = std::calloc(1, 100);
    Give(foreign);
    EXPECT_EQ(CountLiveBlocks().count, before.count + 1);
    std::free(foreign);
    Give(block);
    Give(block);
    EXPECT_EQ(CountLiveBlocks().count, before.count);
}

TEST_F(AllocationTrackerTest, ServesAllFormsOfNewAndDelete) {
    struct alignas(64) Wide {
        char bytes[64];
    };
    const LiveBlocks before = CountLiveBlocks();
    int* const one = new int;
    int* const many = new int[5];
    int* const quiet = new (std::nothrow) int[5];
    Wide* const wide = new Wide[3];
    EXPECT_EQ(CountLiveBlocks().count, before.count + 4);
    delete one;
    delete[] many;
    operator delete[](quiet, std::nothrow);
    delete[] wide;
    EXPECT_EQ(CountLiveBlocks().count, before.count);
}
#endif

} // namespace
