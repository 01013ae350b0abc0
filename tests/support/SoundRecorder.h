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

/// Sends what the sound library plays into a wave file. The library reads its settings once in a process, so
/// the recorder is a constant of the test program, made before anything plays. Each opening of the device
/// begins a new recording, its closing ends it.
class SoundRecorder {
public:
    SoundRecorder() {
        std::filesystem::create_directories(folder_);
        std::ofstream(folder_ / "openal.conf")
            << "[general]\ndrivers = wave\nchannels = stereo\nsample-type = int16\nfrequency = 44100\n"
            << "hrtf = false\n[wave]\nfile = " << file_.string() << "\n";
        setenv("ALSOFT_CONF", (folder_ / "openal.conf").c_str(), 1);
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

private:
    std::vector<int16_t> Samples() const {
        std::ifstream in(file_, std::ios::binary);
        const std::vector<char> bytes((std::istreambuf_iterator<char>(in)), {});
        constexpr size_t header = 128;
        if (bytes.size() < header) return {};
        std::vector<int16_t> samples((bytes.size() - header) / sizeof(int16_t));
        std::memcpy(samples.data(), &bytes[header], samples.size() * sizeof(int16_t));
        return samples;
    }

    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("ambrel-sound-" + std::to_string(getpid()));
    const std::filesystem::path file_ = folder_ / "heard.wav";
};

} // namespace fixture
