#include "platform/SoundOut.h"
#include "platform/MediaClip.h"
#include "platform/SoundDecoder.h"
#include "tests/support/SoundRecorder.h"
#include "tests/support/TestFilm.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using namespace ambrel::platform;

namespace {

const fixture::SoundRecorder recorder;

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

fixture::Heard PlayAt(SoundVector position, const PcmSound& sound, int attenuation = 0) {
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
    return recorder.Listen();
}

TEST(SoundOut, ASoundComesFromItsPlaceOnTheCanvas) {
    for (const uint32_t channels : {1, 2}) {
        const PcmSound tone = Tone(0.2, channels);
        const fixture::Heard left = PlayAt({0, 300, 0}, tone);
        EXPECT_GT(left.left, left.right * 2);
        const fixture::Heard right = PlayAt({800, 300, 0}, tone);
        EXPECT_GT(right.right, right.left * 2);
        const fixture::Heard middle = PlayAt({400, 300, 0}, tone);
        EXPECT_NEAR(middle.left / middle.right, 1, 0.05);
    }
}

TEST(SoundOut, OneChannelIsAsLoudAsTwo) {
    double loudness[2];
    for (const uint32_t channels : {1, 2}) {
        std::string error;
        {
            const std::unique_ptr<SoundOut> out = SoundOut::Open(error);
            ASSERT_TRUE(out) << error;
            const SoundOut::Voice voice = out->CreateVoice(Tone(0.2, channels), false);
            out->Play(voice, false);
            while (out->IsPlaying(voice)) std::this_thread::sleep_for(std::chrono::milliseconds(5));
            out->DestroyVoice(voice);
        }
        loudness[channels - 1] = recorder.Listen().left;
    }
    EXPECT_NEAR(loudness[0] / loudness[1], 1, 0.05);
}

TEST(SoundOut, AStreamThatBeginsSlowlyHasNoGaps) {
    const std::vector<int16_t> piece(2 * 882, 9000); // 20 ms
    for (const int pieces : {10, 1}) {
        std::string error;
        {
            const std::unique_ptr<SoundOut> out = SoundOut::Open(error);
            ASSERT_TRUE(out) << error;
            const std::unique_ptr<SoundStream> stream = out->CreateStream(44100);
            stream->Play();
            stream->Write(piece);
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            for (int i = 1; i < pieces; ++i) stream->Write(piece);
            const double length = pieces * 0.02;
            for (int i = 0; i < 1000 && stream->Heard() < length - 0.001; ++i)
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
            EXPECT_NEAR(stream->Heard(), length, 0.001);
        }
        EXPECT_NEAR(recorder.Listen().left / 9000 / 882, pieces, 0.1);
        EXPECT_LT(recorder.LongestGap(), 0.001);
    }
}

/// Sounds and streams take their time, though nobody hears them.
void ExpectPace(SoundOut& out) {
    const std::unique_ptr<SoundStream> stream = out.CreateStream(44100);
    const std::vector<int16_t> piece(2 * 4410);
    const auto start = std::chrono::steady_clock::now();
    const SoundOut::Voice voice = out.CreateVoice(Tone(0.8), false);
    out.Play(voice, false);
    stream->Play();
    for (bool playing = true; playing || stream->Heard() < 1;) {
        while (stream->Write(piece)) {
        }
        const double heard = stream->Heard();
        playing = out.IsPlaying(voice);
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
        ASSERT_LT(heard, passed.count() + 0.05);
        ASSERT_TRUE(playing || passed.count() > 0.75);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    out.DestroyVoice(voice);
}

TEST(SoundOut, SoundsKeepTheirPaceWithoutTheirDevice) {
    std::filesystem::remove(recorder.File());
    std::filesystem::create_symlink("/dev/full", recorder.File());
    std::string error;
    ExpectPace(*SoundOut::Open(error));
    std::filesystem::remove(recorder.File());
}

TEST(SoundOut, ADeviceThatStandsStillStopsNobody) {
    for (const bool opens : {true, false}) {
        std::filesystem::remove(recorder.File());
        ASSERT_EQ(mkfifo(recorder.File().c_str(), 0600), 0);
        // Nobody reads: writing waits as soon as the pipe is full, and opening it before that.
        int reader = opens ? open(recorder.File().c_str(), O_RDONLY | O_NONBLOCK) : -1;
        std::string error;
        {
            const std::unique_ptr<SoundOut> out = SoundOut::Open(error);
            EXPECT_EQ(error.empty(), opens);
            ExpectPace(*out);
        }
        if (!opens) reader = open(recorder.File().c_str(), O_RDONLY | O_NONBLOCK);
        std::filesystem::remove(recorder.File());
        const std::unique_ptr<SoundOut> next = SoundOut::Open(error);
        std::vector<char> rest(1 << 20);
        while (read(reader, rest.data(), rest.size()) != 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        close(reader);
    }
}

TEST(SoundOut, SoundsAreHeardAsSoonAsThereIsADevice) {
    setenv("SDL_AUDIODRIVER", "none", 1);
    std::string error;
    {
        const std::unique_ptr<SoundOut> out = SoundOut::Open(error);
        EXPECT_FALSE(error.empty());
        const SoundOut::Voice voice = out->CreateVoice(Tone(0.1), false);
        out->Play(voice, true);
        setenv("SDL_AUDIODRIVER", "disk", 1);
        std::filesystem::remove(recorder.File());
        for (int i = 0; i < 1000 && recorder.Listen().left == 0; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        out->DestroyVoice(voice);
    }
    EXPECT_GT(recorder.Listen().left, 0);
}

TEST(SoundOut, ASoundThatWasPausedTwiceGoesOn) {
    std::string error;
    for (const bool silent : {false, true}) {
        const std::unique_ptr<SoundOut> out = silent ? SoundOut::OpenSilent() : SoundOut::Open(error);
        const SoundOut::Voice voice = out->CreateVoice(Tone(0.2), false);
        out->Play(voice, true);
        out->Pause(voice);
        out->Pause(voice);
        EXPECT_TRUE(out->IsPlaying(voice));
        out->Resume(voice);
        EXPECT_TRUE(out->IsPlaying(voice));
        out->Stop(voice);
        out->Resume(voice);
        EXPECT_FALSE(out->IsPlaying(voice));
        out->DestroyVoice(voice);
    }
}

TEST(SoundOut, WhatBeginsAnewDoesNotClick) {
    std::string error;
    const PcmSound tone = Tone(0.5, 2);
    std::vector<int16_t> samples(tone.data.size() / 2);
    std::memcpy(samples.data(), tone.data.data(), tone.data.size());
    {
        const std::unique_ptr<SoundOut> out = SoundOut::Open(error);
        const SoundOut::Voice voice = out->CreateVoice(tone, false);
        const std::unique_ptr<SoundStream> film = out->CreateStream(22050);
        film->Play();
        for (int i = 0; i < 8; ++i) {
            (i % 2 == 0) ? out->Play(voice, false) : out->Stop(voice);
            film->Clear();
            if (i % 2 != 0) film->Write(samples);
            std::this_thread::sleep_for(std::chrono::milliseconds(60));
        }
        out->DestroyVoice(voice);
    }
    EXPECT_GT(recorder.Listen().left, 0);
    EXPECT_LT(recorder.SteepestStep(), 2000);
}

TEST(SoundOut, AFilmHasABalance) {
    const std::string file = std::filesystem::temp_directory_path() / "ambrel-balance.mkv";
    fixture::TestFilm::Write(file, {.pictures = 0, .soundSeconds = 0.3});
    std::string error;
    SoundOut::Use(SoundOut::Open(error));
    {
        const auto clip = MediaClip::Open(file, error);
        ASSERT_TRUE(clip) << error;
        clip->SetBalance(-0.9f);
        clip->SetRange(0, 0.3, false);
        clip->Seek(0); // what was decoded before has no balance
        clip->Play();
        for (int i = 0; i < 1000 && !clip->IsAtEnd(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    SoundOut::Use(SoundOut::OpenSilent());
    std::filesystem::remove(file);
    const fixture::Heard heard = recorder.Listen();
    EXPECT_GT(heard.left, heard.right * 5);
    EXPECT_GT(heard.right, 0);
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

TEST(SoundDecoder, CompressedWavesBecomePlainSounds) {
    const std::vector<uint8_t> file = AdpcmWave();
    PcmSound sound;
    ASSERT_TRUE(DecodeSound(file.data(), file.size(), sound));
    EXPECT_EQ(sound.channels, 1u);
    EXPECT_EQ(sound.sampleRate, 8000u);
    EXPECT_EQ(sound.bitsPerSample, 16u);
    EXPECT_NEAR(sound.Length(), 16 * 505 / 8000.0, 0.01);
}

TEST(SoundDecoder, RefusesWhatIsNoSound) {
    const std::vector<uint8_t> file(5000, 'x');
    PcmSound sound;
    EXPECT_FALSE(DecodeSound(file.data(), file.size(), sound));
}

} // namespace
