// Tests that films of all formats show the right picture at the right time, and that their sound has no gaps.

#include "platform/media/MediaDecoder.h"
#include "tests/support/TestFilm.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <unistd.h>

using namespace ambrel::platform;
using fixture::TestFilm;

namespace {

// One row of the tables below: the file, whose ending selects the format, and the shape of the
// film to write into it.
struct Film {
    const char* file;
    TestFilm::Shape shape;
    double lead = 0; ///< seconds by which the pictures start later than the sound

    // Entries of shape.starts count in units of one picture's duration, so 60 means 60 / rate
    // seconds. Without them, pictures follow evenly: at a rate of 1, picture 7 starts after 7
    // seconds.
    double Start(int picture) const {
        return lead + (shape.starts.empty() ? picture : shape.starts.at(picture)) / double(shape.rate);
    }
    // A picture is seen from its start until the next one starts, with the tolerance added at both
    // ends, so two pictures qualify close to a change. The first also counts before its start and
    // the last has no end. For slides at 12.6 seconds, only picture 12 fits.
    bool IsSeen(int picture, double time, double rounding) const {
        return (picture == 0 || Start(picture) < time + rounding) &&
               (picture + 1 == shape.pictures || Start(picture + 1) > time - rounding);
    }
};

// The duration of the pictures has to agree with soundSeconds, as in 20 slides at one per second
// for 20 seconds. Rows with starts need one entry for each picture, because Start looks them up
// with at(). A sound rate of 0 makes a silent film.
const Film films[] = {
    {"usual.mp4", {}},
    {"usual.mkv", {}},
    {"usual.mov", {}},
    {"usual.webm", {}},
    {"usual.ogv", {}},
    {"patterned.ogv", {.patterned = true}},
    {"usual.wmv", {}, 0.043},
    {"usual.flv", {.soundRate = 44100}},
    {"usual.mpg", {}},
    {"usual.ts", {}},
    {"between.avi", {.betweenPictures = 2}},
    {"between.mpg", {.betweenPictures = 2}},
    {"between.ts", {.betweenPictures = 2}},
    {"between.mp4", {.betweenPictures = 3}},
    {"slides.mp4", {.pictures = 20, .rate = 1, .soundSeconds = 20}},
    {"slides.mkv", {.pictures = 20, .rate = 1, .soundSeconds = 20}},
    {"slides.avi", {.pictures = 20, .rate = 1, .soundSeconds = 20, .betweenPictures = 2}},
    {"silent.webm", {.soundRate = 0}},
    {"varying.mp4", {.pictures = 8, .soundSeconds = 10, .starts = {0, 1, 2, 60, 61, 150, 151, 240}}},
    {"varying.mkv", {.pictures = 8, .soundSeconds = 10, .starts = {0, 1, 2, 60, 61, 150, 151, 240}}},
    {"varying.webm", {.pictures = 8, .soundSeconds = 10, .starts = {0, 1, 2, 60, 61, 150, 151, 240}}},
};

class FilmKindsTest : public testing::TestWithParam<Film> {
protected:
    FilmKindsTest() { std::filesystem::create_directories(folder_); }
    ~FilmKindsTest() override { std::filesystem::remove_all(folder_); }

    // Writes the film anew for each test, small enough to be encoded quickly. On failure it
    // reports the decoder's error and returns null, so callers check the result before they use
    // it.
    std::unique_ptr<MediaDecoder> Open() const {
        const std::string file = folder_ / GetParam().file;
        TestFilm::Shape shape = GetParam().shape;
        shape.usual = true;
        shape.width = 64;
        shape.height = 48;
        TestFilm::Write(file, shape);
        std::string error;
        std::unique_ptr<MediaDecoder> film = MediaDecoder::Open(file, error);
        EXPECT_TRUE(film) << error;
        return film;
    }

    // Reads the picture's number from the first byte of its pixels. Values from 40 to 47 all mean
    // picture 5, which leaves room for small changes by lossy compression.
    static int Number(const MediaFrame& frame) { return frame.pixels.at(0) / 8; }

    /// Decodes a film as it is played: sound is decoded ahead of time, and pictures must be ready in time.
    static void PlayFrom(MediaDecoder& decoder, double from) {
        SCOPED_TRACE(from);
        const Film& film = GetParam();
        ASSERT_TRUE(decoder.Seek(from));
        // Stays negative until the first picture after the seek has been identified. From then on,
        // the numbers must follow without a gap or repetition.
        int expected = -1;
        // `reached` is the time up to which sound has been decoded, and `silence` is the length of
        // the current quiet stretch, both in seconds.
        double reached = from, silence = 0, longestSilence = 0;
        MediaFrame frame;
        MediaSound sound;
        for (bool hasSound = film.shape.soundRate > 0, hasPictures = true; hasSound || hasPictures;) {
            bool later = false;
            constexpr double piece = 0.02;
            // There are three outcomes: a piece of sound, none yet but more later, or the end. In
            // the second case, time moves on by one piece, so that the pictures get their turn and
            // decoding can continue.
            if (hasSound && decoder.DecodeNextSound(sound, &later)) {
                silence += std::max(sound.time - reached, 0.0);
                for (const SoundSample& sample : sound.samples) {
                    // Only the first channel is compared. Each quiet sample adds its duration, so
                    // 4800 of them at 48000 per second make 0.1 seconds, which is already too long
                    // for the check at the end.
                    const bool isSilent = std::abs(sample[0]) < 300;
                    silence = isSilent ? silence + 1.0 / decoder.Info().sampleRate : 0;
                    longestSilence = std::max(longestSilence, silence);
                }
                reached = sound.time + static_cast<double>(sound.samples.size()) / decoder.Info().sampleRate;
            } else if (later) {
                reached += piece;
                silence += piece;
            } else {
                hasSound = false;
            }
            // While there is sound, no further picture is fetched until the sound has reached the
            // time of the last one. The first picture is fetched right away, and a film without
            // sound is never held back.
            if (!hasPictures || (hasSound && !frame.pixels.empty() && frame.time > reached)) continue;
            later = false;
            if (decoder.DecodeNextPicture(frame, &later)) {
                // The first picture must be one that is seen at the start position. Otherwise
                // `expected` remains -1 and the next check fails.
                if (expected < 0 && film.IsSeen(Number(frame), from, rounding)) expected = Number(frame);
                ASSERT_EQ(Number(frame), expected);
                EXPECT_NEAR(frame.time, film.Start(expected), rounding) << expected;
                if (hasSound) {
                    // A picture may not arrive after the sound has run ahead by the whole reserve.
                    // The start position counts as well, since the first picture may have begun
                    // long before it.
                    EXPECT_LT(reached, std::max(frame.time, from) + SoundStreamReserve) << expected;
                }
                ++expected;
            } else {
                // Pictures that are due later can only come while sound is still being decoded.
                // Without that condition, a film whose sound has ended could loop forever.
                hasPictures = later && hasSound;
            }
        }
        // The number after the last picture equals the count, so this also notices pictures lost
        // at the end.
        EXPECT_EQ(expected, film.shape.pictures);
        if (film.shape.soundRate == 0) return;
        constexpr double packet = 0.1;
        EXPECT_LT(longestSilence, packet);
        EXPECT_NEAR(reached, film.shape.soundSeconds, packet);
    }

    /// Tolerance in seconds. It is shorter than the duration of a picture.
    static constexpr double rounding = 0.03;

    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("ambrel-films-" + std::to_string(getpid()));
};

TEST_P(FilmKindsTest, PlaysFromEveryMoment) {
    const std::unique_ptr<MediaDecoder> decoder = Open();
    ASSERT_TRUE(decoder);
    const double length = GetParam().shape.soundSeconds;
    // The duration may be off by a tenth of a second and one picture, which is 1.1 seconds for the
    // slides.
    EXPECT_NEAR(decoder->Info().duration, length, 0.1 + 1.0 / GetParam().shape.rate);
    // Play from the beginning, again as in a loop, from two other positions, and from the beginning again.
    for (const double part : {0.0, 0.0, 0.63, 0.34, 0.0}) PlayFrom(*decoder, part * length);
}

// GoogleTest finds this function by its argument type and prints the file's name instead of the
// bytes of the structure.
void PrintTo(const Film& film, std::ostream* out) {
    *out << film.file;
}

using SeeThroughFilmTest = FilmKindsTest;

// The second name for the fixture forms a suite of its own, so the transparent film runs only this
// test and the other films only the one above.
TEST_P(SeeThroughFilmTest, ShowsWhatIsBehindIt) {
    const std::unique_ptr<MediaDecoder> film = Open();
    MediaFrame frame;
    ASSERT_TRUE(film && film->DecodeNextPicture(frame));
    // The fourth byte of the first pixel holds its opacity. Lossy compression may shift it
    // slightly, so 97 to 103 pass for 100.
    EXPECT_NEAR(frame.pixels.at(3), GetParam().shape.opacity, 3);
}

INSTANTIATE_TEST_SUITE_P(WebM, SeeThroughFilmTest,
                         testing::Values(Film{"glass.webm",
                                              {.pictures = 3, .soundRate = 0, .opacity = 100}}));
INSTANTIATE_TEST_SUITE_P(All, FilmKindsTest, testing::ValuesIn(films), [](const auto& film) {
    std::string name = film.param.file;
    // Names of tests may not contain dots, so usual.mp4 becomes usual_mp4. The ending has to stay,
    // because several files differ in nothing else.
    name[name.find('.')] = '_';
    return name;
});

} // namespace
