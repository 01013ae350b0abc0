#pragma once

#include "platform/media/SoundMixer.h"

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <unistd.h>
#include <utility>
#include <vector>

namespace fixture {

using ambrel::platform::SoundSample;

/// Loudness of a recording on the left and right.
struct Heard {
    double left = 0;
    double right = 0;

    explicit Heard(const std::vector<SoundSample>& samples) {
        for (const SoundSample& sample : samples) {
            left += std::abs(sample[0]);
            right += std::abs(sample[1]);
        }
    }
};

/// Simulates a sound device that only plays while the test calls Pass. So it has no gaps, even on a busy
/// machine.
class ManualSoundDevice {
public:
    ManualSoundDevice() { Pass(0.001); }

    /// Opens an output. Only one can be open at a time.
    std::unique_ptr<ambrel::platform::SoundOut> Open() const {
        return ambrel::platform::OpenSoundOut(mixer_);
    }

    void Pass(double seconds) {
        constexpr int64_t Piece = 1024;
        for (auto left = static_cast<int64_t>(seconds * SampleRate); left > 0; left -= Piece) {
            std::vector<SoundSample> piece(std::min(left, Piece));
            mixer_->Mix(piece.data(), piece.size());
            *passed_ += static_cast<int64_t>(piece.size());
            samples_.insert(samples_.end(), piece.begin(), piece.end());
        }
    }

    /// Simulates a machine that is too busy to play sound for some seconds.
    void Miss(double seconds) const { *passed_ += static_cast<int64_t>(seconds * SampleRate); }

    /// Plays another tenth of a second, so that no sound is cut off, and returns everything that was played
    /// since the last call.
    std::vector<SoundSample> Listen() {
        Pass(0.1);
        return std::exchange(samples_, {});
    }

private:
    static constexpr int SampleRate = ambrel::platform::SoundLimiter::SampleRate;
    using Mixer = ambrel::platform::SoundMixer;

    const std::shared_ptr<std::atomic<int64_t>> passed_ = std::make_shared<std::atomic<int64_t>>();
    const std::shared_ptr<Mixer> mixer_ = std::make_shared<Mixer>([passed = passed_] {
        const std::chrono::duration<int64_t, std::ratio<1, SampleRate>> samples(*passed);
        return Mixer::Clock::time_point(std::chrono::duration_cast<Mixer::Clock::duration>(samples));
    });
    std::vector<SoundSample> samples_;
};

/// Makes the default sound device write to a file. Each time the device is opened, a new recording begins.
class SoundRecorder {
public:
    SoundRecorder() {
        std::filesystem::create_directories(folder_);
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", file_.c_str(), 1);
    }
    ~SoundRecorder() { std::filesystem::remove_all(folder_); }

    Heard Listen() const {
        std::ifstream in(file_, std::ios::binary);
        std::vector<SoundSample> samples;
        for (SoundSample sample; in.read(reinterpret_cast<char*>(&sample), sizeof sample);)
            samples.push_back(sample);
        return Heard(samples);
    }

    const std::filesystem::path& File() const { return file_; }

private:
    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("ambrel-sound-" + std::to_string(getpid()));
    const std::filesystem::path file_ = folder_ / "heard.raw";
};

} // namespace fixture
