// How much of a frame at 60 hertz a player needs for a lively scene as large as the screen.

#include "bench/Player.h"

namespace ambrel {

namespace {

void Play(benchmark::State& state) {
    const int width = static_cast<int>(state.range(0)), height = static_cast<int>(state.range(1));
    const Stage stage(width, height);
    Player player(SaveLivelyScene(width, height));
    if (!player.Start()) return state.SkipWithError("the player does not start");
    player.PlayFrames(5);
    constexpr int Frames = 60;
    const FrameCount frames(state);
    while (state.KeepRunningBatch(Frames)) player.PlayFrames(Frames);
}
BENCHMARK(Play)->Args({800, 600})->Args({1280, 1024})->Args({1920, 1080})->Unit(benchmark::kMillisecond);

} // namespace

} // namespace ambrel
