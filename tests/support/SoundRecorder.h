#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <string>
#include <unistd.h>
#include <vector>

namespace fixture {

/// Loudness of both sides of a recording.
struct Heard {
    double left = 0;
    double right = 0;
};

/// Sends what is played into a file: 16-bit stereo samples. Each opening of the device begins a new
/// recording, its closing ends it.
class SoundRecorder {
public:
    SoundRecorder() {
        std::filesystem::create_directories(folder_);
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", file_.c_str(), 1);
    }
    ~SoundRecorder() { std::filesystem::remove_all(folder_); }

    Heard Listen() const {
        Heard heard;
        const std::vector<int16_t> samples = Samples();
        for (size_t i = 0; i + 1 < samples.size(); i += 2) {
            heard.left += std::fabs(samples[i]);
            heard.right += std::fabs(samples[i + 1]);
        }
        return heard;
    }

    const std::filesystem::path& File() const { return file_; }

    /// Seconds of the longest silence between two sounds.
    double LongestGap() const {
        const std::vector<int16_t> samples = Samples();
        size_t last = samples.size(), longest = 0;
        for (size_t i = 0; i < samples.size(); ++i) {
            if (samples[i] == 0) continue;
            if (i > last) longest = std::max(longest, i - last);
            last = i;
        }
        return static_cast<double>(longest) / 2 / 44100;
    }

    /// Between two neighbours; a large one is a click.
    int SteepestStep() const {
        const std::vector<int16_t> samples = Samples();
        int steepest = 0;
        for (size_t i = 2; i < samples.size(); ++i)
            steepest = std::max(steepest, std::abs(samples[i] - samples[i - 2]));
        return steepest;
    }

private:
    std::vector<int16_t> Samples() const {
        std::ifstream in(file_, std::ios::binary);
        const std::vector<char> bytes((std::istreambuf_iterator<char>(in)), {});
        std::vector<int16_t> samples(bytes.size() / sizeof(int16_t));
        std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(int16_t));
        return samples;
    }

    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("ambrel-sound-" + std::to_string(getpid()));
    const std::filesystem::path file_ = folder_ / "heard.raw";
};

} // namespace fixture
