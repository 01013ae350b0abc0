// Measures the time that AmbrelPlay and SoloRunner need during playback to keep a list of all allocated
// blocks of memory.

#include "bench/Player.h"
#include "players/small/AllocationTracker.h"

#include <atomic>
#include <cstdlib>
#include <new>

namespace {

std::atomic<long> allocations;

} // namespace

// Replace the normal `new`, so that allocations are only counted and not tracked.
[[gnu::noinline]] void* operator new(size_t size) {
    allocations.fetch_add(1, std::memory_order_relaxed);
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

namespace ambrel {

namespace {

/// Returns the time in nanoseconds for allocating and freeing a block of memory while other blocks exist.
template <typename Take, typename Give>
double BlockTime(Take take, Give give) {
    constexpr int Blocks = 1000;
    void* blocks[Blocks];
    double best = 1e30;
    for (int run = 0; run < 300; ++run) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < Blocks; ++i) blocks[i] = take(16 + i % 20 * 16);
        for (int i = 0; i < Blocks; ++i) give(blocks[i * 7 % Blocks]);
        const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count() / Blocks);
    }
    return best;
}

void TrackedPlay(benchmark::State& state) {
    const Stage stage(1280, 720);
    Player player(SaveLivelyScene(1280, 720));
    if (!player.Start()) return state.SkipWithError("the player does not start");
    tracksAllocations = true;
    const double extra =
        BlockTime([](size_t size) { return AllocateTrackedMemory(size); },
                  [](void* memory) { FreeMemory(memory); }) -
        BlockTime([](size_t size) { return std::malloc(size); }, [](void* memory) { std::free(memory); });
    player.PlayFrames(5);

    constexpr int Frames = 60;
    double best = 1e30; // shortest time per frame in nanoseconds
    long count = 0;
    while (state.KeepRunningBatch(Frames)) {
        const long before = allocations;
        const auto start = std::chrono::steady_clock::now();
        player.PlayFrames(Frames);
        const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count() / Frames);
        count = (allocations - before) / Frames;
    }
    state.counters["blocks_per_frame"] = static_cast<double>(count);
    state.counters["extra_ns_per_block"] = extra;
    state.counters["percent_of_frame_work"] = 100 * extra * static_cast<double>(count) / best;
}
BENCHMARK(TrackedPlay)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace ambrel
