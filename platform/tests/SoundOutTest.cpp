#include "platform/SoundOut.h"
#include "platform/SoundDecoder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>
#include <unistd.h>

using namespace ambrel::platform;

namespace {

/// Sends the sound library's output into a wave file. It reads its settings once, so this stands before
/// everything.
struct Recorder {
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("ambrel-sound-" + std::to_string(getpid()));
    std::filesystem::path file = folder / "heard.wav";

    Recorder() {
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "openal.conf")
            << "[general]\ndrivers = wave\nchannels = stereo\nsample-type = int16\nfrequency = 44100\n"
            << "hrtf = false\n[wave]\nfile = " << file.string() << "\n";
        setenv("ALSOFT_CONF", (folder / "openal.conf").c_str(), 1);
    }
    ~Recorder() { std::filesystem::remove_all(folder); }
};
const Recorder recorder;

/// Loudness of both sides of a recording.
struct Heard {
    double left = 0;
    double right = 0;
};

Heard Listen() {
    std::ifstream in(recorder.file, std::ios::binary);
    const std::vector<char> bytes((std::istreambuf_iterator<char>(in)), {});
    Heard heard;
    for (size_t at = 128; at + 4 <= bytes.size(); at += 4) {
        int16_t sides[2];
        std::memcpy(sides, &bytes[at], 4);
        heard.left += std::fabs(sides[0]);
        heard.right += std::fabs(sides[1]);
    }
    return heard;
}

PcmSound Tone(double seconds, uint32_t channels = 1) {
    PcmSound sound;
    sound.channels = channels;
    sound.sampleRate = 22050;
    for (int i = 0; i < seconds * sound.sampleRate; ++i) {
        const int16_t value = static_cast<int16_t>(12000 * std::sin(i * 0.12));
        for (uint32_t channel = 0; channel < channels; ++channel) {
            sound.data.push_back(static_cast<uint8_t>(value & 0xFF));
            sound.data.push_back(static_cast<uint8_t>(value >> 8 & 0xFF));
        }
    }
    return sound;
}

Heard PlayAt(SoundVector position, const PcmSound& sound, int attenuation = 0) {
    std::string error;
    {
        const std::unique_ptr<SoundOut> out = SoundOut::Open(error);
        EXPECT_TRUE(out) << error;
        // The ear as scenes place it: before the middle of the canvas, the canvas's top up.
        out->SetListener({400, 300, 100}, {}, {0, 0, -1}, {0, -1, 0});
        const SoundOut::Voice voice = out->CreateVoice(sound, true);
        out->SetPosition(voice, position);
        out->SetAttenuation(voice, attenuation);
        out->Play(voice, false);
        while (out->IsPlaying(voice)) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        out->DestroyVoice(voice);
    }
    return Listen();
}

TEST(SoundOut, ASoundComesFromItsPlaceOnTheCanvas) {
    for (const uint32_t channels : {1, 2}) {
        const PcmSound tone = Tone(0.2, channels);
        const Heard left = PlayAt({0, 300, 0}, tone);
        EXPECT_GT(left.left, left.right * 2);
        const Heard right = PlayAt({800, 300, 0}, tone);
        EXPECT_GT(right.right, right.left * 2);
        const Heard middle = PlayAt({400, 300, 0}, tone);
        EXPECT_NEAR(middle.left / middle.right, 1, 0.05);
    }
}

TEST(SoundOut, DistanceDoesNotMatterAndAttenuationDoes) {
    const PcmSound tone = Tone(0.2);
    const double near = PlayAt({400, 300, 0}, tone).left;
    EXPECT_NEAR(PlayAt({400, 300, -9000}, tone).left / near, 1, 0.1);
    EXPECT_NEAR(PlayAt({400, 300, 0}, tone, -2000).left / near, 0.1, 0.02);
    EXPECT_LT(PlayAt({400, 300, 0}, tone, -10000).left, near / 1000); // the dither remains
}

std::vector<uint8_t> AdpcmWave() {
    // One second of IMA ADPCM, mono, 8000 Hz: blocks of 256 bytes hold 505 samples.
    constexpr uint32_t blocks = 16;
    std::vector<uint8_t> file;
    const auto text = [&](const char* id) { file.insert(file.end(), id, id + 4); };
    const auto number = [&](uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) file.push_back(static_cast<uint8_t>(value >> 8 * i));
    };
    text("RIFF");
    number(4 + 28 + 8 + blocks * 256, 4);
    text("WAVE");
    text("fmt ");
    number(20, 4);
    number(0x11, 2);
    number(1, 2);
    number(8000, 4);
    number(4055, 4);
    number(256, 2);
    number(4, 2);
    number(2, 2);
    number(505, 2);
    text("data");
    number(blocks * 256, 4);
    for (uint32_t block = 0; block < blocks; ++block) {
        number(0, 4);
        for (int i = 0; i < 252; ++i) file.push_back(i % 8 < 4 ? 0x77 : 0xFF);
    }
    return file;
}

TEST(SoundDecoder, CompressedWavesBecomeEightBitSounds) {
    const std::vector<uint8_t> file = AdpcmWave();
    PcmSound sound;
    ASSERT_TRUE(DecodeSound(file.data(), file.size(), sound));
    EXPECT_EQ(sound.channels, 1u);
    EXPECT_EQ(sound.sampleRate, 8000u);
    EXPECT_EQ(sound.bitsPerSample, 8u);
    EXPECT_NEAR(sound.Length(), 16 * 505 / 8000.0, 0.01);
}

TEST(SoundDecoder, RefusesWhatIsNoSound) {
    const std::vector<uint8_t> file(5000, 'x');
    PcmSound sound;
    EXPECT_FALSE(DecodeSound(file.data(), file.size(), sound));
}

} // namespace
