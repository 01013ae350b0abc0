#include "platform/media/MovieFile.h"
#include "platform/media/MediaDecoder.h"
#include "tests/support/DecodedMovie.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace ambrel::platform;

namespace {

class MovieFileTest : public testing::Test {
protected:
    MovieFileTest() { std::filesystem::create_directories(folder); }
    ~MovieFileTest() override { std::filesystem::remove_all(folder); }

    /// Adds a picture that is red above and blue below. Its green value is 16 times its number.
    void Add(MovieFile& movie, int width, int height, int number) {
        const int pitch = width * 3 + 5;
        std::vector<uint8_t> pixels(static_cast<size_t>(pitch) * height);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                uint8_t* pixel = &pixels[static_cast<size_t>(y) * pitch + x * 3];
                pixel[y < height / 2 ? 2 : 0] = 200;
                pixel[1] = static_cast<uint8_t>(number * 16);
            }
        movie.AddPicture({pixels.data(), width, height, pitch, {.bitsPerPixel = 24}});
    }
    std::vector<std::string> Files() const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            names.push_back(entry.path().filename());
        return names;
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("ambrel-movie-" + std::to_string(getpid()));
    const std::string file = folder / "new.movie";
};

int Difference(uint32_t a, uint32_t b) {
    int most = 0;
    for (const int shift : {0, 8, 16})
        most = std::max(most, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
    return most;
}

} // namespace

TEST_F(MovieFileTest, EveryCodecMakesAFileThatDecodesWithoutComplaint) {
    for (const MovieKind kind : {MovieKind::Avi, MovieKind::QuickTime}) {
        std::vector<MovieCodec> codecs = MovieCodecs(kind);
        ASSERT_GE(codecs.size(), 4u);
        codecs.push_back({"plain", 0});
        for (const MovieCodec& codec : codecs) {
            // With an odd width, rows are padded, and colours cannot be stored at exactly half the
            // resolution.
            for (const int width : {64, 37}) {
                SCOPED_TRACE(codec.name + ' ' + std::to_string(width));
                MovieFile movie(file, {.kind = kind,
                                       .codec = codec.code,
                                       .width = width,
                                       .height = 31,
                                       .rate = 24,
                                       .quality = 1});
                for (int i = 0; i < 12; ++i) Add(movie, width, 31, i);
                ASSERT_TRUE(movie.FinishMovieFile());

                const fixture::DecodedMovie read(file);
                EXPECT_EQ(read.errors, "");
                if (codec.name == "H.264") {
                    EXPECT_TRUE(read.hasHalvedColours);
                    EXPECT_TRUE(read.describesColours);
                }
                const bool isWidened = read.hasHalvedColours;
                EXPECT_EQ(std::pair(read.width, read.height),
                          std::pair(width + (isWidened ? width % 2 : 0), 31 + isWidened));
                EXPECT_EQ(std::pair(read.rate.num, read.rate.den), std::pair(24, 1));
                EXPECT_NEAR(read.duration, 0.5, 1e-3);
                ASSERT_EQ(read.times.size(), 12u);
                for (int i = 0; i < 12; ++i) {
                    EXPECT_NEAR(read.times[i], i, 1e-6);
                    const uint32_t green = i * 16 << 8;
                    EXPECT_LE(Difference(read.At(i, 4, 4), 0xC80000 | green), 12) << i;
                    EXPECT_LE(Difference(read.At(i, 4, 26), 0xC8 | green), 12) << i;
                    EXPECT_LE(Difference(read.At(i, read.width - 1, read.height - 1), 0xC8 | green), 12) << i;
                }
            }
        }
    }
}

TEST_F(MovieFileTest, FilmsOfEveryHeightKeepTheirColours) {
    for (const MovieKind kind : {MovieKind::Avi, MovieKind::QuickTime}) {
        for (const MovieCodec& codec : MovieCodecs(kind)) {
            for (const int height : {64, 720}) {
                SCOPED_TRACE(codec.name + ' ' + std::to_string(height));
                MovieFile movie(
                    file, {.kind = kind, .codec = codec.code, .width = 64, .height = height, .quality = 1});
                Add(movie, 64, height, 3);
                ASSERT_TRUE(movie.FinishMovieFile());
                std::string error;
                const auto film = MediaDecoder::Open(file, error);
                MediaFrame frame;
                ASSERT_TRUE(film && film->DecodeNextPicture(frame)) << error;
                uint32_t above;
                std::copy_n(frame.pixels.data(), sizeof(above), reinterpret_cast<uint8_t*>(&above));
                EXPECT_LE(Difference(above, 0xC83000), 6);
            }
        }
    }
}

TEST_F(MovieFileTest, LessQualityMakesSmallerFiles) {
    constexpr int Side = 128;
    std::vector<uint8_t> noise(Side * Side * 3);
    uint32_t seed = 1;
    for (uint8_t& value : noise) value = (seed = seed * 1664525 + 1013904223) >> 24;
    for (const MovieKind kind : {MovieKind::Avi, MovieKind::QuickTime}) {
        for (const MovieCodec& codec : MovieCodecs(kind)) {
            const auto sizeWith = [&](double quality) {
                MovieFile movie(
                    file,
                    {.kind = kind, .codec = codec.code, .width = Side, .height = Side, .quality = quality});
                for (int i = 0; i < 4; ++i)
                    movie.AddPicture({noise.data(), Side, Side, Side * 3, {.bitsPerPixel = 24}});
                EXPECT_TRUE(movie.FinishMovieFile());
                return std::filesystem::file_size(file);
            };
            const bool loses = codec.name.find("JPEG") != std::string::npos ||
                               codec.name.find("MPEG") != std::string::npos || codec.name == "H.264";
            const auto worst = sizeWith(0), usual = sizeWith(0.75), best = sizeWith(1);
            EXPECT_EQ(worst < usual * 0.9 && usual < best * 0.9, loses) << codec.name;
        }
    }
}

TEST_F(MovieFileTest, AnUnfinishedMovieLeavesTheOldFileAlone) {
    std::ofstream(file) << "old";
    {
        MovieFile movie(file, {.width = 64, .height = 64});
        for (int i = 0; i < 40; ++i) Add(movie, 64, 64, i);
    }
    EXPECT_THAT(Files(), testing::ElementsAre("new.movie"));
    std::string text;
    std::ifstream(file) >> text;
    EXPECT_EQ(text, "old");
}

TEST_F(MovieFileTest, SaysWhatCannotBeWritten) {
    const struct {
        std::string file;
        MovieFormat format;
        MovieFile::Failure failure;
    } cases[] = {
        {folder / "none" / "a.avi", {.width = 64, .height = 64}, MovieFile::Failure::NoFile},
        {file, {.codec = 0x30303030, .width = 64, .height = 64}, MovieFile::Failure::NoCodec},
        {file, {.width = 64, .height = 0}, MovieFile::Failure::BadFormat},
        {file, {.width = 1 << 20, .height = 64}, MovieFile::Failure::BadFormat},
    };
    for (const auto& each : cases) {
        MovieFile movie(each.file, each.format);
        EXPECT_EQ(movie.GetFailure(), each.failure);
        EXPECT_FALSE(movie.FinishMovieFile());
    }
    EXPECT_THAT(Files(), testing::IsEmpty());
}

TEST_F(MovieFileTest, AFullDiskEndsTheMovie) {
    MovieFile movie("/dev/full", {.width = 512, .height = 512});
    for (int i = 0; i < 4; ++i) Add(movie, 512, 512, i);
    EXPECT_FALSE(movie.FinishMovieFile());
    EXPECT_EQ(movie.GetFailure(), MovieFile::Failure::NotWritten);
    EXPECT_EQ(movie.FailureReason(), "No space left on device");
}
