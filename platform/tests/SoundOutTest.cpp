#include "platform/media/SoundOut.h"
#include "platform/media/MediaClip.h"
#include "tests/support/Await.h"
#include "tests/support/SoundRecorder.h"
#include "tests/support/TestFilm.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using namespace ambrel::platform;

namespace {

const fixture::SoundRecorder recorder;

/// Returns a tone that is twice as loud on the left as on the right.
std::shared_ptr<const PcmSound> Tone(double seconds) {
    const auto sound = std::make_shared<PcmSound>();
    sound->sampleRate = 22050;
    for (int i = 0; i < seconds * sound->sampleRate; ++i) {
        const double value = 12000 * std::sin(i * 0.12);
        sound->samples.push_back({static_cast<int16_t>(value), static_cast<int16_t>(value / 2)});
    }
    return sound;
}

/// Opens the default sound device. Tries again if a busy machine does not find it at once.
std::unique_ptr<SoundOut> OpenDevice() {
    std::unique_ptr<SoundOut> out;
    std::string error;
    const auto opens = [&] {
        out.reset();
        out = SoundOut::Open(error);
        return error.empty();
    };
    EXPECT_TRUE(fixture::Await(opens)) << error;
    return out;
}

/// Returns the longest silence between two sounds, in seconds.
double LongestGap(const std::vector<SoundSample>& samples) {
    size_t last = samples.size(), longest = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        if (samples[i] == SoundSample{}) continue;
        if (i > last) longest = std::max(longest, i - last);
        last = i;
    }
    return static_cast<double>(longest) / 44100;
}

/// Returns the largest difference between two successive samples. A large difference is audible as a click.
int SteepestStep(const std::vector<SoundSample>& samples) {
    int steepest = 0;
    for (size_t i = 1; i < samples.size(); ++i)
        for (const int side : {0, 1})
            steepest = std::max(steepest, std::abs(samples[i][side] - samples[i - 1][side]));
    return steepest;
}

TEST(SoundOut, EachSideHasItsGainAndAPlacedSoundIsHeardAsAWhole) {
    fixture::ManualSoundDevice device;
    const auto play = [&](const SoundGain& gain) {
        const std::unique_ptr<SoundOut> out = device.Open();
        const SoundOut::Voice voice = out->CreateVoice(Tone(0.2));
        out->SetGain(voice, gain);
        out->Play(voice, false);
        while (out->IsPlaying(voice)) device.Pass(0.005);
        out->DestroyVoice(voice);
        return fixture::Heard(device.Listen());
    };
    const fixture::Heard plain = play({});
    EXPECT_NEAR(plain.left / plain.right, 2, 0.05);
    const fixture::Heard softer = play({0.1f, 0.5f});
    EXPECT_NEAR(softer.left / plain.left, 0.1, 0.02);
    EXPECT_NEAR(softer.right / softer.left, 2.5, 0.05);
    const fixture::Heard placed = play({.isPlaced = true});
    EXPECT_NEAR(placed.left / placed.right, 1, 0.01);
    EXPECT_NEAR(placed.left / plain.left, 0.75, 0.1);
    EXPECT_EQ(play({0, 0}).left, 0);
}

TEST(SoundOut, AStreamThatBeginsSlowlyHasNoGaps) {
    const std::vector<SoundSample> piece(882, {9000, 9000}); // 20 ms of sound
    for (const int pieces : {10, 1}) {
        fixture::ManualSoundDevice device;
        const std::unique_ptr<SoundOut> out = device.Open();
        const std::unique_ptr<SoundStream> stream = out->CreateStream(44100);
        stream->Play();
        stream->Write(piece);
        device.Pass(0.05);
        for (int i = 1; i < pieces; ++i) stream->Write(piece);
        const double length = pieces * 0.02;
        for (int i = 0; i < 100 && stream->Heard() < length - 0.001; ++i) device.Pass(0.005);
        EXPECT_NEAR(stream->Heard(), length, 0.001);
        const std::vector<SoundSample> heard = device.Listen();
        EXPECT_NEAR(fixture::Heard(heard).left / 9000 / 882, pieces, 0.1);
        EXPECT_LT(LongestGap(heard), 0.001);
    }
}

TEST(SoundOut, MusicIsInTimeAgainSoonAfterABusyMachineHasLeftItWaiting) {
    fixture::ManualSoundDevice device;
    const std::unique_ptr<SoundOut> out = device.Open();
    const std::unique_ptr<SoundStream> stream = out->CreateStream(22050);
    const std::vector<SoundSample> tone = Tone(40)->samples;
    auto next = tone.begin();
    const auto play = [&](double seconds) {
        for (constexpr double step = 0.02; seconds > step / 2; seconds -= step) {
            while (stream->Write({next, next + 441})) next += 441;
            device.Pass(step);
        }
    };
    stream->Play();
    double passed = 0;
    for (const double missed : {0.0, 0.1, 0.0, 0.03, 0.15, 0.006, 0.006, 0.006}) {
        device.Miss(missed);
        play(1);
        passed += missed + 1;
        EXPECT_NEAR(stream->Heard(), passed, 0.015);
    }
    for (int again = 0; again < 50; ++again) {
        device.Miss(0.2);
        play(0.1);
    }
    play(0.5);
    passed += 50 * 0.3 + 0.5;
    EXPECT_NEAR(stream->Heard(), passed, 0.015);
    EXPECT_LT(SteepestStep(device.Listen()), 1500);

    passed = stream->Heard();
    device.Miss(2);
    play(0.5);
    EXPECT_NEAR(stream->Heard(), passed + 2.5, 0.015) << "after a long time";

    device.Miss(0.1);
    play(0.5);
    device.Pass(1); // plays everything that was written
    stream->Write({next, next + 441});
    for (const double seconds : {0.2, 0.2}) {
        device.Pass(seconds);
        stream->Play(); // the stream waits a moment for more sound
    }
    EXPECT_NEAR(stream->Heard() * 22050, next - tone.begin() + 441, 1);
}

/// Checks that sounds and streams take their full time, even if no device plays them.
void ExpectPace(SoundOut& out) {
    const std::unique_ptr<SoundStream> stream = out.CreateStream(44100);
    const std::vector<SoundSample> piece(4410);
    const auto start = std::chrono::steady_clock::now();
    const SoundOut::Voice voice = out.CreateVoice(Tone(0.8));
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
    ASSERT_EQ(mkfifo(recorder.File().c_str(), 0600), 0);
    const int reader = open(recorder.File().c_str(), O_RDONLY | O_NONBLOCK);
    const std::unique_ptr<SoundOut> out = OpenDevice();
    std::signal(SIGPIPE, SIG_IGN);
    std::filesystem::remove(recorder.File());
    close(reader);
    ExpectPace(*out);
}

TEST(SoundOut, ABlockedDeviceDoesNotBlockTheProgram) {
    for (const bool opens : {true, false}) {
        std::filesystem::remove(recorder.File());
        ASSERT_EQ(mkfifo(recorder.File().c_str(), 0600), 0);
        // Simulates a device that does not respond by a pipe from which nobody reads. If `opens` is true,
        // writing blocks as soon as the pipe is full. Otherwise, even opening the device blocks.
        int reader = opens ? open(recorder.File().c_str(), O_RDONLY | O_NONBLOCK) : -1;
        std::string error;
        {
            const std::unique_ptr<SoundOut> out = opens ? OpenDevice() : SoundOut::Open(error);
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

TEST(SoundOut, TheFirstSoundWaitsForADeviceThatOpensSlowly) {
    std::signal(SIGPIPE, SIG_IGN);
    std::filesystem::remove(recorder.File());
    ASSERT_EQ(mkfifo(recorder.File().c_str(), 0600), 0);
    // The device cannot be opened before this thread reads from the pipe.
    int reader = -1;
    std::thread device([&reader] {
        std::this_thread::sleep_for(std::chrono::seconds(1));
        reader = open(recorder.File().c_str(), O_RDONLY | O_NONBLOCK);
    });
    std::string error;
    const std::unique_ptr<SoundOut> out = SoundOut::Open(error);
    EXPECT_EQ(error, "");
    device.join();
    std::filesystem::remove(recorder.File());
    close(reader);
}

TEST(SoundOut, SoundsAreHeardAsSoonAsThereIsADevice) {
    setenv("SDL_AUDIODRIVER", "none", 1);
    std::string error;
    {
        const std::unique_ptr<SoundOut> out = SoundOut::Open(error);
        EXPECT_FALSE(error.empty());
        const SoundOut::Voice voice = out->CreateVoice(Tone(0.1));
        out->Play(voice, true);
        setenv("SDL_AUDIODRIVER", "disk", 1);
        std::filesystem::remove(recorder.File());
        EXPECT_TRUE(fixture::Await([] { return recorder.Listen().left > 0; }));
        out->DestroyVoice(voice);
    }
}

TEST(SoundOut, ASoundThatWasPausedTwiceGoesOn) {
    const fixture::ManualSoundDevice device;
    for (const bool silent : {false, true}) {
        const std::unique_ptr<SoundOut> out = silent ? SoundOut::OpenSilentOutput() : device.Open();
        const SoundOut::Voice voice = out->CreateVoice(Tone(0.2));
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

TEST(SoundOut, RestartedSoundsDoNotClick) {
    fixture::ManualSoundDevice device;
    const std::shared_ptr<const PcmSound> tone = Tone(0.5);
    const std::unique_ptr<SoundOut> out = device.Open();
    const SoundOut::Voice voice = out->CreateVoice(tone);
    const std::unique_ptr<SoundStream> film = out->CreateStream(22050);
    film->Play();
    for (int i = 0; i < 8; ++i) {
        (i % 2 == 0) ? out->Play(voice, false) : out->Stop(voice);
        film->Clear();
        if (i % 2 != 0) film->Write(tone->samples);
        device.Pass(0.06);
    }
    out->DestroyVoice(voice);
    const std::vector<SoundSample> heard = device.Listen();
    EXPECT_GT(fixture::Heard(heard).left, 0);
    EXPECT_LT(SteepestStep(heard), 2000);
}

TEST(SoundOut, ASoundThatIsPausedBeforeItsStartIsSilentUntilItResumes) {
    fixture::ManualSoundDevice device;
    const auto drum = std::make_shared<PcmSound>();
    drum->samples.assign(1000, {9000, 9000});
    const std::unique_ptr<SoundOut> out = device.Open();
    const SoundOut::Voice voice = out->CreateVoice(drum);
    out->Play(voice, false);
    out->Pause(voice);
    EXPECT_EQ(fixture::Heard(device.Listen()).left, 0);
    out->Resume(voice);
    EXPECT_EQ(fixture::Heard(device.Listen()).left, 9000 * 1000);
    out->DestroyVoice(voice);
}

TEST(SoundOut, AFilmHasABalance) {
    const std::string file = recorder.File().parent_path() / "film.mkv";
    fixture::TestFilm::Write(file, {.pictures = 0, .soundSeconds = 0.3});
    std::string error;
    SoundOut::Use(OpenDevice());
    {
        const auto clip = MediaClip::Open(file, error);
        ASSERT_TRUE(clip) << error;
        clip->SetGain({1, 0.1f});
        clip->SetRange(0, 0.3, false);
        clip->Play();
        EXPECT_TRUE(fixture::Await([&] { return clip->IsAtEnd(); }));
    }
    SoundOut::Use(SoundOut::OpenSilentOutput());
    std::filesystem::remove(file);
    const fixture::Heard heard = recorder.Listen();
    EXPECT_GT(heard.left, heard.right * 5);
    EXPECT_GT(heard.right, 0);
}

} // namespace
