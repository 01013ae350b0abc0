#include "platform/media/SoundMixer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <numbers>
#include <thread>

using namespace ambrel::platform;

namespace {

constexpr int Second = SoundLimiter::SampleRate;

/// Returns the output of a mixer when these sounds begin, without the delay that the limiter causes.
std::vector<SoundSample> Heard(const std::vector<std::vector<SoundSample>>& sounds, size_t count) {
    SoundMixer mixer([] { return SoundMixer::Clock::time_point(); });
    SoundSample silence;
    mixer.Mix(&silence, 1);
    std::vector<std::shared_ptr<SoundSource>> sources;
    for (const std::vector<SoundSample>& samples : sounds) {
        sources.push_back(mixer.Add({.samples = std::make_shared<std::vector<SoundSample>>(samples)}));
        sources.back()->playing = true;
    }
    count += SoundLimiter::Ahead;
    std::vector<SoundSample> heard(count);
    for (size_t done = 0; done < count; done += 1024)
        mixer.Mix(&heard[done], std::min<size_t>(1024, count - done));
    heard.erase(heard.begin(), heard.begin() + SoundLimiter::Ahead);
    return heard;
}

TEST(SoundMixer, SoundsWithinTheRangeAreNotChanged) {
    std::vector<SoundSample> steps, whole;
    for (int value = -32768; value <= 32767; value += 5) {
        steps.push_back({static_cast<int16_t>(value / 2), static_cast<int16_t>(-value / 3)});
        whole.push_back({static_cast<int16_t>(value / 2 * 2), static_cast<int16_t>(-value / 3 * 2)});
    }
    EXPECT_EQ(Heard({steps, steps}, steps.size()), whole);
}

TEST(SoundMixer, LoudSoundsTogetherBecomeSofterSmoothly) {
    constexpr int Ahead = SoundLimiter::Ahead;
    constexpr int Length = 2 * Second, LoudFrom = Second / 2, LoudTo = Second;
    std::vector<SoundSample> music(Length), speech(LoudTo);
    for (int i = 0; i < Length; ++i) {
        const double wave = std::sin(2 * std::numbers::pi * 200 * i / Second);
        music[i] = {static_cast<int16_t>(32767 * wave), static_cast<int16_t>(8000 * wave)};
        if (i >= LoudFrom && i < LoudTo) speech[i] = music[i];
    }
    const std::vector<SoundSample> heard = Heard({music, speech}, Length);

    double last = 1;
    for (int i = 0; i < Length; ++i) {
        const int sum = music[i][0] + (i < LoudTo ? speech[i][0] : 0);
        if (std::abs(sum) < 10000) continue;
        const double gain = static_cast<double>(heard[i][0]) / sum;
        // Quiet samples were skipped, so the gain may have changed a little.
        ASSERT_NEAR(gain, last, 0.1) << i;
        if (i >= LoudFrom + Ahead && i < LoudTo) {
            ASSERT_NEAR(gain, 0.5, 0.02) << i;
        }
        last = gain;
    }
    const auto same = [&](int from, int to) {
        return std::equal(heard.begin() + from, heard.begin() + to, music.begin() + from);
    };
    EXPECT_TRUE(same(0, LoudFrom - Ahead));
    EXPECT_TRUE(same(LoudTo + Second * 6 / 10, Length));
}

TEST(SoundMixer, TheLastSoundReachesTheDeviceBeforeItCloses) {
    SoundMixer mixer;
    std::atomic<int> requests = 0;
    std::atomic<bool> isOpen = true;
    std::thread device([&] {
        for (std::vector<SoundSample> piece(1024); isOpen; ++requests) {
            mixer.Mix(piece.data(), piece.size());
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
    });
    while (requests == 0) std::this_thread::yield();
    const int before = requests;
    const auto start = std::chrono::steady_clock::now();
    mixer.WaitForLimiter();
    const bool isTooBusy = std::chrono::steady_clock::now() - start >= std::chrono::milliseconds(200);
    EXPECT_TRUE(requests > before || isTooBusy) << "the device has taken the first buffer";
    isOpen = false;
    device.join();
}

} // namespace
