// Measures the time for mixing the sounds that are heard during one frame at 60 Hz, as a share of the frame.

#include "bench/Home.h"
#include "platform/media/SoundMixer.h"

namespace ambrel {

namespace {

void Mix(benchmark::State& state) {
    platform::SoundMixer mixer;
    std::vector<std::shared_ptr<platform::SoundSource>> sources;
    for (int64_t i = 0; i < state.range(0); ++i) {
        const auto samples = std::make_shared<std::vector<platform::SoundSample>>(44100);
        // Create sounds that are so loud that their sum exceeds the range of 16 bits.
        for (size_t k = 0; k < samples->size(); ++k)
            (*samples)[k].fill(static_cast<int16_t>(k * (i + 100) % 65536 - 32768));
        const auto sampleRate = static_cast<int>(state.range(1));
        sources.push_back(mixer.Add({.samples = samples, .sampleRate = sampleRate, .loop = true}));
        sources.back()->playing = true;
    }
    std::vector<platform::SoundSample> frame(platform::SoundLimiter::SampleRate / 60);
    const FrameCount frames(state);
    for (auto _ : state) mixer.Mix(frame.data(), frame.size());
}
BENCHMARK(Mix)
    ->ArgNames({"sounds", "rate"})
    ->Args({0, 44100})
    ->Args({1, 44100})
    ->Args({32, 44100})
    ->Args({1, 48000})
    ->Args({32, 48000})
    ->Unit(benchmark::kMicrosecond);

} // namespace

} // namespace ambrel
