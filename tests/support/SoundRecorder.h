#pragma once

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
        std::ifstream in(file_, std::ios::binary);
        const std::vector<char> bytes((std::istreambuf_iterator<char>(in)), {});
        constexpr size_t header = 128;
        Heard heard;
        for (size_t at = header; at + 4 <= bytes.size(); at += 4) {
            int16_t sides[2];
            std::memcpy(sides, &bytes[at], 4);
            heard.left += std::fabs(sides[0]);
            heard.right += std::fabs(sides[1]);
        }
        return heard;
    }

private:
    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("ambrel-sound-" + std::to_string(getpid()));
    const std::filesystem::path file_ = folder_ / "heard.wav";
};

} // namespace fixture
