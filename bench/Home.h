#pragma once

#include "tests/support/OwnHome.h"

#include <benchmark/benchmark.h>
#include <ctime>
#include <string>

void AddProgramResources();

namespace ambrel {

/// A temporary folder that is also the home directory of the measured programs.
class Home {
public:
    static const std::string& Folder() {
        static const Home home;
        return home.own_.Folder();
    }

private:
    Home() { AddProgramResources(); }

    const OwnHome own_;
};

/// Measures the CPU time used while this object exists. Reports the average for one iteration of the
/// benchmark, in frames at 60 Hz.
class FrameCount {
public:
    explicit FrameCount(benchmark::State& state) : state_(state) {}
    ~FrameCount() {
        const double seconds = static_cast<double>(std::clock() - start_) / CLOCKS_PER_SEC;
        state_.counters["frames"] = seconds * 60 / static_cast<double>(state_.iterations());
    }
    FrameCount(const FrameCount&) = delete;
    FrameCount& operator=(const FrameCount&) = delete;

private:
    benchmark::State& state_;
    const std::clock_t start_ = std::clock();
};

} // namespace ambrel
