#include "engine/actors/NamedSounds.h"
#include "engine/actors/SFXActor.h"
#include "engine/actors/tests/ActorTest.h"
#include "tests/support/Await.h"
#include "tests/support/SoundRecorder.h"

using namespace ambrel;

namespace {

class SoundTest : public ActorTest {
protected:
    /// Creates a wave file that is long enough to be streamed.
    WString MakeLongWave(const std::string& name, double seconds) {
        return MakeWave(name, seconds, 16, 1, 1'000'000);
    }
    ~SoundTest() override { SetSoundDisabled(false); }

    std::unique_ptr<Actor> MakeSound(const WString& file, bool loop = false) {
        fixture::Actor description = fixture::Sound(u"Bell", file.Utf16Text());
        description.loop = loop;
        return Read(description);
    }
    /// Plays the sound to its end on a simulated device.
    static fixture::Heard Listen(const Actor& actor, fixture::ManualSoundDevice& device) {
        EXPECT_TRUE(fixture::Await([&] {
            device.Pass(0.005);
            return !actor.IsPlaying();
        }));
        CloseSoundDevice();
        return fixture::Heard(device.Listen());
    }
    void Pass(double seconds) {
        clock.Advance(std::chrono::milliseconds(static_cast<int>(seconds * 1000)));
        UpdateSoundListener({});
    }
};

TEST_F(SoundTest, ASoundTakesItsTimeWithoutADevice) {
    for (const bool disabled : {false, true}) {
        SetSoundDisabled(disabled);
        const auto actor = MakeSound(MakeWave("bell.wav", 1));
        EXPECT_DOUBLE_EQ(static_cast<SFXActor&>(*actor).GetSoundLength(), 1);
        actor->AnimPlay();
        Pass(0.9);
        EXPECT_TRUE(actor->IsPlaying());
        EXPECT_FALSE(actor->HasFinished());
        Pass(0.2);
        EXPECT_TRUE(actor->HasFinished());
        EXPECT_FALSE(actor->HasFinished()) << "the end is only reported once";
    }
}

TEST_F(SoundTest, APausedSoundGoesOnWhereItWas) {
    const auto actor = MakeSound(MakeWave("bell.wav", 1));
    actor->AnimPlay();
    Pass(0.5);
    actor->AnimPause();
    Pass(5);
    EXPECT_FALSE(actor->HasFinished());
    actor->AnimPause();
    Pass(0.4);
    EXPECT_FALSE(actor->HasFinished());
    Pass(0.2);
    EXPECT_TRUE(actor->HasFinished());
}

TEST_F(SoundTest, InAMovieASoundTakesTheMoviesTime) {
    const auto actor = MakeSound(MakeWave("bell.wav", 1));
    mode.recording = true;
    actor->qualifiedName = "bell";
    StartScene(*actor);
    const auto hasFinished = [&] { return std::ranges::count(scripts, "bell.\"Media\".\"Finished\""); };
    for (const double time : {0.1, 0.6, 1.0}) actor->UpdateToTime(time);
    EXPECT_EQ(hasFinished(), 0);
    for (const double time : {1.2, 1.4}) actor->UpdateToTime(time);
    EXPECT_EQ(hasFinished(), 1);
}

TEST_F(SoundTest, ALoopPlaysUntilItIsStopped) {
    const auto actor = MakeSound(MakeWave("loop.wav", 0.5), true);
    actor->AnimPlay();
    Pass(10);
    EXPECT_TRUE(actor->IsPlaying());
    EXPECT_FALSE(actor->HasFinished());
    actor->AnimStop();
    EXPECT_FALSE(actor->IsPlaying());
}

TEST_F(SoundTest, AnyNumberOfSoundActorsLoadAndThoseThatPlayShareTheChannels) {
    const WString file = MakeWave("many.wav", 1);
    std::vector<std::unique_ptr<Actor>> actors;
    for (int i = 0; i < 40; ++i) actors.push_back(MakeSound(file));
    for (const auto& actor : actors) actor->AnimPlay();
    const auto playing = [&] {
        return std::count_if(actors.begin(), actors.end(), [](auto& a) { return a->IsPlaying(); });
    };
    EXPECT_EQ(playing(), 32);
    Pass(2);
    actors.back()->AnimPlay();
    EXPECT_EQ(playing(), 1);
}

TEST_F(SoundTest, CommandsPlaySoundsByName) {
    const fixture::SoundList list;
    const WString file = MakeWave("named.wav", 1);
    NamedSounds sounds;
    sounds.Stop(file);
    EXPECT_TRUE(sounds.Play(file, true, 0.5));
    const auto music = MakeSound(file, true);
    music->AnimPlay();
    Pass(3);
    EXPECT_EQ(list.Playing(), "LL");
    sounds.Stop(file);
    EXPECT_EQ(list.Playing(), "L");
    EXPECT_TRUE(sounds.Play(file, false, 0.5));
    EXPECT_EQ(list.Playing(), "LS");
    Pass(3);
    sounds.SetVolume(file, 1);
    sounds.Stop(file); // it has ended
    EXPECT_EQ(list.Playing(), "L");
    EXPECT_FALSE(sounds.Play("none.wav", false, 1));

    EXPECT_TRUE(sounds.Play(file, true, 1));
    sounds.EndScene();
    EXPECT_EQ(list.Playing(), "L");
    EXPECT_TRUE(music->IsPlaying()) << "music may go on into the next scene";
    SetSoundDisabled(true);
    EXPECT_FALSE(sounds.Play(file, false, 1));
}

TEST_F(SoundTest, EveryCopyOfANamedSoundCanBeStopped) {
    const fixture::SoundList list;
    const WString file = MakeWave("twice.wav", 1);
    NamedSounds sounds;
    for (const bool loop : {true, false, true}) sounds.Play(file, loop, 1);
    for (const char* playing : {"LLS", "LS", "L", ""}) {
        EXPECT_EQ(list.Playing(), playing);
        sounds.Stop(file);
    }
}

TEST_F(SoundTest, ASoundEndsWithItsSceneUnlessItHasJustStarted) {
    const fixture::SoundList list;
    NamedSounds sounds;
    sounds.Play(MakeWave("tale.wav", 12), false, 1);
    Pass(3);
    const WString click = MakeWave("click.wav", 3);
    sounds.Play(click, false, 1);
    Pass(0.9);
    sounds.EndScene();
    EXPECT_EQ(list.Playing(), "S");
    sounds.Stop(click);
    EXPECT_EQ(list.Playing(), "") << "only the tale has ended";
    sounds.Play(click, false, 1);
    Pass(1.1);
    sounds.EndScene();
    EXPECT_EQ(list.Playing(), "");
}

TEST_F(SoundTest, APressEndsTheVoiceOfItsSceneButNotAShortSound) {
    const fixture::SoundList list;
    const WString voice = MakeWave("voice.wav", 3), click = MakeWave("click.wav", 0.9);
    for (const bool isAfterPress : {false, true}) {
        NamedSounds sounds;
        if (isAfterPress) sounds.OnPress();
        sounds.Play(voice, false, 1);
        sounds.Play(click, false, 1);
        if (!isAfterPress) sounds.OnPress();
        Pass(0.5);
        sounds.EndScene();
        EXPECT_EQ(list.Playing(), isAfterPress ? "SS" : "S");
    }
}

TEST_F(SoundTest, ASoundIsHeardFromWhereItsActorStands) {
    const auto play = [&](const WString& file, double x, double z = 0) {
        fixture::ManualSoundDevice device;
        platform::SoundOut::Use(device.Open());
        const auto actor = MakeSound(file);
        StartScene(*actor);
        actor->AnimStop();
        actor->ResizeCurrent(Rect(x, 230, z, 20, 20, 0));
        actor->AnimPlay();
        return Listen(*actor, device);
    };
    for (const WString& file : {MakeWave("short.wav", 0.3), MakeLongWave("long.wav", 0.3)}) {
        const fixture::Heard left = play(file, 0);
        EXPECT_GT(left.left, 2 * left.right);
        const fixture::Heard right = play(file, 620);
        EXPECT_GT(right.right, 2 * right.left);
        const fixture::Heard middle = play(file, 310), far = play(file, 310, -9000);
        EXPECT_NEAR(middle.left / middle.right, 1, 0.05);
        EXPECT_NEAR(far.left / middle.left, 1, 0.1) << "the volume must not depend on the distance";
    }
}

TEST_F(SoundTest, LongSoundsLoopPauseAndEndLikeShortOnes) {
    const WString file = MakeLongWave("long.wav", 0.4);
    fixture::ManualSoundDevice device;
    platform::SoundOut::Use(device.Open());
    const auto once = MakeSound(file), loop = MakeSound(file, true);
    EXPECT_DOUBLE_EQ(static_cast<SFXActor&>(*once).GetSoundLength(), 0.4);
    const auto comesTrue = [&](const std::function<bool()>& condition) {
        return fixture::Await([&] {
            device.Pass(0.005);
            return condition();
        });
    };
    once->AnimPlay();
    loop->AnimPlay();
    device.Pass(0.1);
    once->AnimPause();
    device.Pass(0.5);
    EXPECT_TRUE(loop->IsPlaying());
    EXPECT_FALSE(once->HasFinished()) << "the sound waits";
    once->AnimPause();
    device.Pass(0.1);
    EXPECT_TRUE(once->IsPlaying());
    EXPECT_TRUE(comesTrue([&] { return !once->IsPlaying(); }));
    EXPECT_TRUE(once->HasFinished());
    loop->AnimStop();
    EXPECT_FALSE(loop->IsPlaying());
    CloseSoundDevice();
}

TEST_F(SoundTest, WhatIsBuiltIntoTheProgramPlaysToo) {
    const std::vector<uint8_t> wave = fixture::Wave(0.5);
    const MemoryBlock block(wave);
    const std::shared_ptr<Sample> sample = Sample::CacheSample(block.Name());
    ASSERT_TRUE(sample);
    EXPECT_EQ(sample->GetFullyLoadedSound()->samples.size(), 4000u);
    EXPECT_FALSE(Sample::CacheSample("::RESOURCE:9999"));
}

TEST_F(SoundTest, ASoundBeginsWithTheVolumeAndPlaceOfItsStart) {
    const WString file = MakeWave("start.wav", 0.2);
    const auto start = [&](double volume) {
        fixture::ManualSoundDevice device;
        platform::SoundOut::Use(device.Open());
        const auto actor = MakeSound(file);
        StepPath& path = *actor->FirstPath();
        for (int i = 0; i < path.PointCount(); ++i) path.GetPointEvent(i)->GetState(0)->volume = volume;
        path.MovePathToPoint(1, {630, 240, 0});
        UpdateSoundListener({320, 240, 100});
        StartScene(*actor);
        return Listen(*actor, device);
    };
    const fixture::Heard loud = start(1);
    EXPECT_GT(loud.right, 2 * loud.left);
    EXPECT_LT(start(0).right, loud.right / 100);
}

TEST_F(SoundTest, BrokenWavesAreRefused) {
    EXPECT_TRUE(Sample::CacheSample(MakeWave("good.wav", 0.1)));
    EXPECT_TRUE(Sample::CacheSample(MakeWave("long-format.wav", 0.1, 18)));
    EXPECT_FALSE(Sample::CacheSample(MakeWave("empty.wav", 0)));
    EXPECT_FALSE(Sample::CacheSample(MakeWave("no-channels.wav", 0.1, 16, 0)));
    const auto cut = [this](const std::string& name, size_t length) {
        MakeWave(name, 0.1);
        std::filesystem::resize_file(folder / name, length);
        return Sample::CacheSample(FileName(name));
    };
    for (const size_t length : {0, 3, 11, 12, 15, 20, 30, 36, 43, 44}) {
        EXPECT_FALSE(cut("cut" + std::to_string(length) + ".wav", length)) << length;
    }
    EXPECT_TRUE(cut("short.wav", 200)) << "an incomplete file is played as far as possible";
}

} // namespace
