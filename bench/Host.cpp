#include "bench/Compare.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/PackedFolder.h"
#include "engine/host/log/CallTrace.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <zlib.h>

namespace ambrel {

namespace {

[[gnu::noinline]] void Traced(int& value) {
    CallTrace trace("Traced()");
    benchmark::DoNotOptimize(++value);
}

/// Measures the call of a function that contains a CallTrace object. Should take less than 20 ns while
/// tracing is on.
void TracedCall(benchmark::State& state) {
    TracingEnabled = state.range(0);
    int value = 0;
    for (auto _ : state) Traced(value);
    TracingEnabled = false;
}
BENCHMARK(TracedCall)->ArgName("tracing")->Arg(0)->Arg(1);

/// Returns a smooth picture with some noise, which compresses like a photograph: a little.
std::string Picture(int seed) {
    constexpr int width = 120, height = 90;
    std::mt19937 random(seed);
    std::string pixels;
    for (int i = 0; i < width * height * 3; ++i)
        pixels += static_cast<char>((i / 3 % width + i / 3 / width + seed) / 2 + random() % 8);
    return pixels;
}

/// Measures packing a thousand pictures, compared with the zlib library alone for the same data. Should be at
/// least 0.83 times as fast.
void PackPictures(benchmark::State& state) {
    char name[] = "/tmp/packXXXXXX";
    const std::string folder = mkdtemp(name);
    std::filesystem::create_directories(folder + "/in");
    std::vector<std::string> pictures;
    for (int i = 0; i < 1000; ++i) {
        pictures.push_back(Picture(i));
        std::ofstream(folder + "/in/" + std::to_string(i) + ".bmp", std::ios::binary) << pictures.back();
    }
    const auto pack = [&] {
        if (!PackFolder(StoredPath(folder) + "\\in", StoredPath(folder) + "\\out"))
            state.SkipWithError("not packed");
    };
    const auto compressAlone = [&] {
        std::vector<Bytef> buffer(compressBound(pictures[0].size()));
        for (const std::string& picture : pictures) {
            uLongf size = buffer.size();
            compress2(buffer.data(), &size, reinterpret_cast<const Bytef*>(picture.data()), picture.size(),
                      Z_BEST_COMPRESSION);
        }
    };
    CompareSpeed(state, pack, compressAlone);
    std::filesystem::remove_all(folder);
}
BENCHMARK(PackPictures)->Unit(benchmark::kMillisecond)->Iterations(3);

} // namespace

} // namespace ambrel
