#pragma once

#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>

namespace ambrel {

/// Measures two functions alternately and reports how many times as fast the first one is. Uses the best time
/// of each, because other programs may disturb single runs.
template <typename Ours, typename Theirs>
void CompareSpeed(benchmark::State& state, Ours&& ours, Theirs&& theirs, int repeats = 1) {
    using Clock = std::chrono::steady_clock;
    const auto time = [repeats](auto& run) {
        const auto start = Clock::now();
        for (int i = 0; i < repeats; ++i) run();
        return std::chrono::duration<double, std::micro>(Clock::now() - start).count() / repeats;
    };
    double best = 1e30;
    double theirBest = 1e30;
    for (auto _ : state) {
        best = std::min(best, time(ours));
        theirBest = std::min(theirBest, time(theirs));
    }
    state.counters["us"] = best;
    state.counters["us_other"] = theirBest;
    state.counters["times_as_fast"] = theirBest / best;
}

} // namespace ambrel
