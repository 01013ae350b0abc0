#pragma once

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <string>

void AddProgramResources();

namespace ambrel {

/// A folder for files. Programs that are measured find their settings there: what the person who measures has
/// set, or left from an earlier run, plays no part.
class Home {
public:
    static const std::string& Folder() {
        static const Home home;
        return home.path_;
    }

private:
    Home() {
        AddProgramResources();
        if (!mkdtemp(path_.data())) std::abort();
        setenv("HOME", path_.c_str(), 1);
        for (const char* variable : {"XDG_DATA_HOME", "XDG_CONFIG_HOME"}) unsetenv(variable);
    }
    ~Home() { std::filesystem::remove_all(path_); }

    std::string path_ = std::filesystem::temp_directory_path() / "ambrel-bench-XXXXXX";
};

/// Tells how many frames at 60 hertz one run takes.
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
