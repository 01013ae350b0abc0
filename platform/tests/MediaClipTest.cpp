#include "platform/media/MediaClip.h"
#include "platform/Clock.h"
#include "platform/media/PictureConverter.h"
#include "tests/support/Await.h"
#include "tests/support/NoThreads.h"
#include "tests/support/TestFilm.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <unistd.h>

using namespace ambrel::platform;
using fixture::TestFilm;

namespace {

class MediaClipTest : public testing::Test {
protected:
    MediaClipTest() { std::filesystem::create_directories(folder_); }
    ~MediaClipTest() override { std::filesystem::remove_all(folder_); }

    std::string File(const std::string& name, const TestFilm::Shape& shape) {
        const std::string file = folder_ / name;
        TestFilm::Write(file, shape);
        return file;
    }

    static std::unique_ptr<MediaClip> Open(const std::string& file) {
        std::string error;
        std::unique_ptr<MediaClip> clip = MediaClip::Open(file, error);
        EXPECT_TRUE(clip) << error;
        return clip;
    }

    static int Number(const MediaFrame* frame) { return frame ? frame->pixels.at(0) / 8 : -1; }

    /// Plays the film in small steps, as the main loop does. Each step waits for the thread that decodes the
    /// film, because the film would otherwise skip pictures on a slow machine.
    static void Pass(MediaClip& clip, ManualClock& clock, double seconds, std::vector<int>& seen) {
        for (double time = 0; time < seconds && !clip.IsAtEnd(); time += 0.01) {
            const double before = clip.Time();
            int looks = 0;
            EXPECT_TRUE(fixture::Await([&] {
                constexpr int patience = 50;
                if (looks++ % patience == 0) clock.Advance(std::chrono::milliseconds(10));
                return clip.Time() != before || clip.IsAtEnd();
            }));
            EXPECT_TRUE(fixture::Await([&] {
                bool changed = false;
                const MediaFrame* frame = clip.CurrentFrame(changed);
                if (changed) seen.push_back(Number(frame));
                const double due = clip.Time() * 25;
                // At the moment when one picture replaces another, either of them is correct.
                return std::abs(due - std::round(due)) < 0.05 || Number(frame) == static_cast<int>(due);
            }));
        }
    }

    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("ambrel-media-" + std::to_string(getpid()));
    ManualClock clock_;
    ClockInUse inUse_{clock_};
};

TEST_F(MediaClipTest, TellsWhatAFileHolds) {
    const MediaInfo film = Open(File("a.mkv", {}))->Info();
    EXPECT_TRUE(film.hasPicture && film.hasSound);
    EXPECT_EQ(film.width, 32);
    EXPECT_EQ(film.height, 16);
    EXPECT_NEAR(film.duration, 1, 0.05);
    EXPECT_DOUBLE_EQ(film.frameRate, 25);
    const MediaInfo oblong = Open(File("b.mkv", {.pixelWidth = 2}))->Info();
    EXPECT_EQ(oblong.width, 64);
    EXPECT_EQ(oblong.height, 16);
    // This file format does not store the duration.
    EXPECT_NEAR(Open(File("a.m1v", {.soundRate = 0, .oneGroup = true}))->Info().duration, 1, 0.05);
    const MediaInfo music = Open(File("a.wav", {.pictures = 0}))->Info();
    EXPECT_FALSE(music.hasPicture);
    EXPECT_NEAR(music.duration, 1, 0.01);
}

TEST_F(MediaClipTest, TurnsFilmsUpright) {
    const auto clip = Open(File("a.mov", {.onItsSide = true}));
    EXPECT_EQ(clip->Info().width, 16);
    EXPECT_EQ(clip->Info().height, 32);
    const MediaFrame* frame = clip->FrameAt(0.3);
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->width, 16);
    EXPECT_EQ(frame->pixels.size(), 16u * 32 * 4);
    EXPECT_EQ(frame->pixels.back() & frame->pixels[3], 255);
    EXPECT_EQ(Number(frame), 7);
}

TEST_F(MediaClipTest, RefusesWhatIsNoMedia) {
    const std::string file = folder_ / "text.avi";
    std::ofstream(file) << std::string(3000, 'x');
    std::string error;
    EXPECT_FALSE(MediaClip::Open(file, error));
    EXPECT_FALSE(error.empty());
    EXPECT_FALSE(MediaClip::Open(folder_ / "none.avi", error));
    // A film whose pictures cannot be decoded must not be opened as music.
    const std::string film = File("b.mkv", {.usual = true});
    std::stringstream bytes;
    bytes << std::ifstream(film, std::ios::binary).rdbuf();
    std::string unknown = bytes.str();
    unknown.replace(unknown.find("V_MPEG4"), 7, "V_OTHER");
    std::ofstream(film, std::ios::binary) << unknown;
    EXPECT_FALSE(MediaClip::Open(film, error));
    EXPECT_NE(error.find("pictures"), std::string::npos) << error;
    // The files in a playlist must not be opened.
    std::ofstream(file) << "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n" << File("a.ts", {.soundRate = 0});
    EXPECT_FALSE(MediaClip::Open(file, error));
}

// The library that converts colours writes groups of 16 pixels. The width of this film is not a multiple of
// 16, so the last group extends beyond the picture.
TEST_F(MediaClipTest, ReadsFilmsOfAnyWidth) {
    std::string error;
    const auto decoder =
        MediaDecoder::Open(File("a.mkv", {.width = 360, .height = 64, .subsampled = true}), error);
    ASSERT_TRUE(decoder) << error;
    for (int i = 0; i < 20; ++i) {
        MediaFrame frame;
        ASSERT_TRUE(decoder->DecodeNextPicture(frame));
        EXPECT_EQ(frame.pixels.size(), 360u * 64 * 4);
    }
}

TEST(PictureConverter, GivesHdrFilmsTheColoursOfOrdinaryFilms) {
    ASSERT_TRUE(HasLibav());
    // White is a little darker than in ordinary films, because HDR films also contain brighter light.
    constexpr uint32_t white = 0xF2F2F2, grey = 0x808080, red = 0xDC1414, skin = 0xE0AC8C;
    const struct {
        AVColorTransferCharacteristic curve;
        std::array<uint16_t, 3> stored;
        uint32_t shown;
    } cases[] = {
        {AVCOL_TRC_ARIB_STD_B67, {721, 512, 512}, white}, {AVCOL_TRC_ARIB_STD_B67, {456, 512, 512}, grey},
        {AVCOL_TRC_ARIB_STD_B67, {366, 420, 674}, red},   {AVCOL_TRC_ARIB_STD_B67, {597, 464, 545}, skin},
        {AVCOL_TRC_SMPTE2084, {573, 512, 512}, white},    {AVCOL_TRC_SMPTE2084, {429, 512, 512}, grey},
        {AVCOL_TRC_SMPTE2084, {369, 446, 603}, red},      {AVCOL_TRC_SMPTE2084, {499, 487, 530}, skin},
    };
    for (const auto& [curve, stored, shown] : cases) {
        AVFrame* film = av_frame_alloc();
        film->width = 5;
        film->height = 7;
        film->format = AV_PIX_FMT_YUV420P10;
        film->color_trc = curve;
        ASSERT_EQ(av_frame_get_buffer(film, 0), 0);
        for (const int plane : {0, 1, 2})
            std::fill_n(reinterpret_cast<uint16_t*>(film->data[plane]),
                        film->linesize[plane] / 2 * (plane == 0 ? 7 : 4), stored[plane]);
        MediaFrame picture;
        EXPECT_TRUE(PictureConverter().Convert(*film, picture));
        av_frame_free(&film);
        ASSERT_EQ(picture.pixels.size(), 5u * 7 * 4);
        for (size_t i = 0; i < picture.pixels.size(); ++i)
            EXPECT_NEAR(picture.pixels[i], (0xFF000000 | shown) >> i % 4 * 8 & 0xFF, 5)
                << stored[0] << ' ' << i;
    }
}

TEST_F(MediaClipTest, DoesNotReadTheWholeFilmForSoundThatHasEnded) {
    std::string error;
    const auto decoder = MediaDecoder::Open(File("a.mkv", {.rate = 1}), error);
    ASSERT_TRUE(decoder) << error;
    bool later = false;
    MediaSound sound;
    MediaFrame frame;
    while (decoder->DecodeNextSound(sound, &later)) {
    }
    EXPECT_TRUE(later);
    for (int i = 0; i < 25; ++i) {
        ASSERT_TRUE(decoder->DecodeNextPicture(frame, &later)) << i;
        EXPECT_EQ(Number(&frame), i);
    }
    later = false;
    EXPECT_FALSE(decoder->DecodeNextSound(sound, &later));
    EXPECT_FALSE(later);
}

TEST_F(MediaClipTest, FindsThePictureOfAMomentWithoutAnIndex) {
    const auto clip = Open(File("a.mpg", {.soundRate = 0, .oneGroup = true}));
    for (const double time : {0.72, 0.0, 0.32}) {
        const MediaFrame* frame = clip->FrameAt(time + 0.02);
        ASSERT_TRUE(frame);
        EXPECT_NEAR(frame->time, time, 0.01);
    }
}

TEST_F(MediaClipTest, FindsPicturesWhileSoundIsReadToo) {
    const struct {
        const char* name;
        TestFilm::Shape shape;
        std::vector<double> times;
    } cases[] = {
        {"a.mpg",
         {.pictures = 750, .width = 320, .height = 240, .soundSeconds = 30, .oneGroup = true, .usual = true},
         {5, 2, 12}},
        {"a.avi", {.pictures = 30, .soundRate = 44100, .usual = true}, {0.5, 0.9, 0}},
    };
    for (const auto& [name, shape, times] : cases) {
        std::string error;
        const auto decoder = MediaDecoder::Open(File(name, shape), error);
        ASSERT_TRUE(decoder) << error;
        MediaFrame frame;
        for (const double time : times) {
            decoder->Seek(time);
            bool later = false;
            ASSERT_TRUE(decoder->DecodeNextPicture(frame, &later)) << time;
            EXPECT_NEAR(frame.time, time, 0.05) << name;
        }
    }
}

TEST_F(MediaClipTest, SeeksRepeatedlyWithSound) {
    const auto clip = Open(File("a.mkv", {}));
    for (int i = 0; i < 60; ++i) {
        clip->Seek(i % 20 * 0.04);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    bool changed = false;
    EXPECT_TRUE(fixture::Await([&] { return Number(clip->CurrentFrame(changed)) == 19; }))
        << "the last seek was to 0.76 s";
}

TEST_F(MediaClipTest, PlaysMidiMusicWhereASynthesiserIs) {
    // A MIDI file with two beats at 120 beats per minute. The second beat has a note.
    constexpr uint8_t song[] = {'M', 'T', 'h', 'd',  0,   0,   0, 6,    0,    0,  0,  1,
                                0,   96,  'M', 'T',  'r', 'k', 0, 0,    0,    12, 96, 0x90,
                                60,  127, 96,  0x80, 60,  0,   0, 0xFF, 0x2F, 0};
    const std::string file = folder_ / "song.mid";
    std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(song), sizeof(song));
    std::string error;
    const auto decoder = MediaDecoder::Open(file, error);
    if (!decoder) {
        EXPECT_NE(error.find("MIDI"), std::string::npos) << error;
        GTEST_SKIP() << error;
    }
    EXPECT_FALSE(decoder->Info().hasPicture);
    EXPECT_NEAR(decoder->Info().duration, 1, 0.02);
    const auto loudest = [&decoder](double from) {
        EXPECT_TRUE(decoder->Seek(from));
        int result = 0;
        MediaSound sound;
        while (decoder->DecodeNextSound(sound) && sound.time < from + 0.3)
            for (const SoundSample& sample : sound.samples) result = std::max(result, std::abs(sample[0]));
        return result;
    };
    EXPECT_LT(loudest(0), 10);
    EXPECT_GT(loudest(0.55), 1000);
}

TEST_F(MediaClipTest, GivesExactlyThePictureOfATime) {
    const auto clip = Open(File("a.mkv", {}));
    for (const int number : {0, 7, 8, 3, 24, 12}) {
        EXPECT_EQ(Number(clip->FrameAt(number / 25.0 + 0.01)), number);
    }
    EXPECT_EQ(Number(clip->FrameAt(99)), 24);
    // Each picture is visible until the next one begins, even if that takes seconds.
    const auto slides = Open(File("b.mkv", {.pictures = 4, .soundSeconds = 3, .starts = {0, 1, 50, 60}}));
    for (const auto& [time, number] : {std::pair(1.9, 1), {2.1, 2}, {0.02, 0}, {0.5, 1}, {2.9, 3}, {1.9, 1}})
        EXPECT_EQ(Number(slides->FrameAt(time)), number) << time;
}

TEST_F(MediaClipTest, ShowsEveryPictureInItsTime) {
    for (const int soundRate : {0, 48000}) {
        const auto clip = Open(File("a.mkv", {.soundRate = soundRate}));
        clip->Play();
        std::vector<int> seen;
        Pass(*clip, clock_, 0.5, seen);
        EXPECT_NEAR(clip->Time(), 0.5, 0.05);
        ASSERT_GE(seen.size(), 11u);
        for (size_t i = 0; i < seen.size(); ++i) EXPECT_EQ(seen[i], static_cast<int>(i));

        clip->Pause();
        const double time = clip->Time();
        clock_.Advance(std::chrono::seconds(1));
        bool changed = false;
        clip->CurrentFrame(changed);
        EXPECT_FALSE(changed);
        EXPECT_EQ(clip->Time(), time);
        clip->Play();
        Pass(*clip, clock_, 0.8, seen);
        EXPECT_EQ(seen.back(), 24);
        // The clip's thread notices the end a moment after the last picture.
        EXPECT_TRUE(fixture::Await([&] { return clip->IsAtEnd(); }));
    }
}

TEST_F(MediaClipTest, ARangeRunsInALoopWithoutAGap) {
    const auto clip = Open(File("a.mkv", {}));
    clip->SetRange(0.2, 0.4, true);
    clip->Seek(0.2);
    clip->Play();
    std::vector<int> seen;
    Pass(*clip, clock_, 0.6, seen);
    ASSERT_GE(seen.size(), 14u);
    for (size_t i = 0; i < seen.size(); ++i) EXPECT_EQ(seen[i], 5 + static_cast<int>(i % 5)) << i;
    EXPECT_FALSE(clip->IsAtEnd());
}

// E.g. a film that fades out stops at its last picture until the fade has ended. Then it repeats again.
TEST_F(MediaClipTest, ALoopHasNoEndIfItIsSetAfterTheFirstRound) {
    const auto clip = Open(File("a.mkv", {}));
    clip->SetRange(0.2, 0.4, false);
    clip->Seek(0.2);
    clip->Play();
    std::vector<int> seen;
    Pass(*clip, clock_, 0.5, seen);
    ASSERT_TRUE(clip->IsAtEnd());
    clip->SetRange(0.2, 0.4, true);
    Pass(*clip, clock_, 0.6, seen);
    EXPECT_GE(seen.size(), 18u);
}

/// Simulates a film in which decoding a picture takes forever, except for the one at the time `light`.
struct HeavyFilm : MediaDecoder {
    explicit HeavyFilm(double light) : light(light) {
        info_.hasPicture = info_.canSeek = true;
        info_.width = info_.height = 1;
        info_.duration = 100;
        info_.sampleRate = 48000;
    }
    bool DecodeNextPicture(MediaFrame& frame, bool*) override {
        if (lacksMemory && !std::exchange(hasFailed, true)) throw std::bad_alloc();
        while (time != light && !interrupted_) std::this_thread::yield();
        frame.pixels.assign(4, static_cast<uint8_t>(8 * time));
        frame.time = time;
        frame.duration = 1;
        return !interrupted_;
    }
    bool DecodeNextSound(MediaSound&, bool*) override { return false; }
    bool Seek(double wanted) override { return time = wanted, true; }

    const double light;
    double time = 0;
    bool lacksMemory = false, hasFailed = false;
};

TEST_F(MediaClipTest, SeekingAndClosingWaitForNoPicture) {
    MediaClip clip(std::make_unique<HeavyFilm>(20));
    for (int time = 1; time <= 20; ++time) clip.Seek(time);
    EXPECT_EQ(clip.Time(), 20);
    bool changed = false;
    EXPECT_TRUE(fixture::Await([&] { return Number(clip.CurrentFrame(changed)) == 20; }));
    clip.Seek(7);
    EXPECT_EQ(Number(clip.FrameAt(20)), 20);
    clip.Seek(7);
}

TEST_F(MediaClipTest, ANearbyPictureIsShownUntilTheRequestedOneIsReady) {
    const auto clip = Open(File("a.avi", {.soundRate = 0, .oneGroup = true}));
    clip->Seek(0.72, true);
    bool changed = false, wasNearby = false;
    EXPECT_TRUE(fixture::Await([&] {
        const MediaFrame* frame = clip->CurrentFrame(changed);
        wasNearby = wasNearby || (frame && frame->isNearby);
        return frame && !frame->isNearby;
    }));
    EXPECT_NEAR(clip->CurrentFrame(changed)->time, 0.72, 0.01);
}

/// Only the thread that requests a picture can free memory, so the clip must try again after it ran out of
/// memory.
TEST_F(MediaClipTest, TriesAgainAfterRunningOutOfMemory) {
    auto film = std::make_unique<HeavyFilm>(0);
    film->lacksMemory = true;
    MediaClip clip(std::move(film));
    bool changed = false;
    EXPECT_TRUE(fixture::Await([&] { return clip.IsAtEnd() || clip.CurrentFrame(changed); }));
    EXPECT_FALSE(clip.IsAtEnd());
}

TEST_F(MediaClipTest, WithoutAFurtherThreadAFilmSaysWhyItDoesNotPlay) {
    const std::string file = File("a.wav", {.pictures = 0});
    const fixture::NoThreads noThreads;
    std::string error;
    EXPECT_FALSE(MediaClip::Open(file, error));
    EXPECT_EQ(error, "No further thread can be started for it.");
}

} // namespace
