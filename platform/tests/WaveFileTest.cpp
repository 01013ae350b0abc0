#include "platform/media/WaveFile.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace ambrel::platform;

namespace {

template <class T>
void Append(std::string& bytes, std::initializer_list<T> values) {
    for (const T value : values) bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

std::string Chunk(const char* id, const std::string& body) {
    std::string chunk = id;
    Append<uint32_t>(chunk, {static_cast<uint32_t>(body.size())});
    return chunk + body + std::string(body.size() % 2, '\0');
}

struct Format {
    uint16_t coding = 1;
    uint16_t channels = 2;
    uint16_t bits = 16;
    uint32_t rate = 22050;
    std::string more{};

    std::string Write() const {
        const auto frame = static_cast<uint16_t>(channels * bits / 8);
        std::string body;
        Append<uint16_t>(body, {coding, channels});
        Append<uint32_t>(body, {rate, rate * frame});
        Append<uint16_t>(body, {frame, bits});
        return Chunk("fmt ", body + more);
    }
};

class WaveFileTest : public testing::Test {
protected:
    ~WaveFileTest() override { std::filesystem::remove(file_); }

    std::unique_ptr<MediaDecoder> Open(const std::string& chunks) {
        std::ofstream(file_, std::ios::binary) << Chunk("RIFF", "WAVE" + chunks);
        return OpenWave(file_, error_);
    }
    std::vector<SoundSample> Read(MediaDecoder& decoder) const {
        std::vector<SoundSample> all;
        for (MediaSound piece; decoder.DecodeNextSound(piece);)
            all.insert(all.end(), piece.samples.begin(), piece.samples.end());
        return all;
    }

    const std::string file_ =
        std::filesystem::temp_directory_path() / ("ambrel-wave-" + std::to_string(getpid()));
    std::string error_;
};

TEST_F(WaveFileTest, PlainSamplesOfEverySizeSoundAlike) {
    const auto bytes = [](auto... values) {
        std::string result;
        (result.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
        return result;
    };
    // Additional fields of the extended format: their size (22 bytes), bits per sample, speakers and
    // encoding.
    std::string extension =
        bytes(uint16_t{22}, uint16_t{16}, uint32_t{3}, uint16_t{1}) + std::string(14, '\0');
    const struct {
        Format format;
        std::string data;
    } cases[] = {
        {{.bits = 8}, "\xC0\x40"},
        {{.bits = 16}, bytes(int16_t{16384}, int16_t{-16384})},
        {{.bits = 24}, {"\x01\x00\x40\x01\x00\xC0", 6}},
        {{.bits = 32}, bytes(int32_t{1 << 30}, int32_t{-(1 << 30)})},
        {{.coding = 3, .bits = 32}, bytes(0.50002f, -0.50002f)},
        {{.coding = 0xFFFE, .bits = 16, .more = extension}, bytes(int16_t{16384}, int16_t{-16384})},
    };
    for (const auto& [format, data] : cases) {
        // Other chunks may be anywhere in the file, even with an odd size.
        const auto decoder = Open(Chunk("junk", "odd") + format.Write() + Chunk("data", data + data + data));
        ASSERT_TRUE(decoder) << error_;
        EXPECT_EQ(decoder->Info().sampleRate, 22050);
        EXPECT_DOUBLE_EQ(decoder->Info().duration, 3 / 22050.0);
        EXPECT_EQ(Read(*decoder), std::vector<SoundSample>(3, {16384, -16384})) << format.bits;
    }
}

TEST_F(WaveFileTest, OneChannelAndManyAreHeardOnBothSides) {
    std::string data;
    Append<int16_t>(data, {900, 600, 300, -900, -600, -300});
    EXPECT_EQ(Read(*Open(Format{.channels = 3}.Write() + Chunk("data", data))),
              (std::vector<SoundSample>{{600, 600}, {-600, -600}}));
    EXPECT_EQ(Read(*Open(Format{.channels = 1}.Write() + Chunk("data", data))).at(2),
              (SoundSample{300, 300}));
}

TEST_F(WaveFileTest, FindsAnyMoment) {
    std::string data;
    for (int16_t i = 0; i < 30000; ++i) Append<int16_t>(data, {i});
    const auto decoder = Open(Chunk("data", data) + Format{.channels = 1, .rate = 10000}.Write());
    ASSERT_TRUE(decoder) << error_;
    MediaSound sound;
    for (const double time : {2.5, 0.0, 1.2345}) {
        ASSERT_TRUE(decoder->Seek(time) && decoder->DecodeNextSound(sound));
        EXPECT_DOUBLE_EQ(sound.time, time);
        EXPECT_EQ(sound.samples.front()[0], std::lround(time * 10000));
    }
    decoder->Seek(5);
    EXPECT_FALSE(decoder->DecodeNextSound(sound));
}

TEST_F(WaveFileTest, GoesOnWhenTheRestOfTheFileArrives) {
    std::string data;
    for (int16_t i = 0; i < 1000; ++i) Append<int16_t>(data, {i, i});
    ASSERT_TRUE(Open(Format{}.Write() + Chunk("data", data)));
    std::filesystem::copy_file(file_, file_ + ".whole");
    std::filesystem::resize_file(file_, 2000);
    const auto decoder = OpenWave(file_, error_, true);
    ASSERT_TRUE(decoder) << error_;
    EXPECT_DOUBLE_EQ(decoder->Info().duration, 1000 / 22050.0);
    std::vector<SoundSample> all = Read(*decoder);
    EXPECT_EQ(all.size(), (2000u - 44) / 4);
    MediaSound sound;
    bool later = false;
    EXPECT_FALSE(decoder->DecodeNextSound(sound, &later));
    EXPECT_TRUE(later);
    std::filesystem::rename(file_ + ".whole", file_);
    const std::vector<SoundSample> rest = Read(*decoder);
    all.insert(all.end(), rest.begin(), rest.end());
    ASSERT_EQ(all.size(), 1000u);
    for (int16_t i = 0; i < 1000; ++i) EXPECT_EQ(all[i][0], i);
}

TEST_F(WaveFileTest, CompressedSoundsNeedADecoder) {
    // The compression IMA ADPCM stores 505 samples in each block of 256 bytes.
    constexpr int Blocks = 16;
    std::string more, data;
    Append<uint16_t>(more, {2, 505});
    for (int block = 0; block < Blocks; ++block) {
        data += std::string(4, '\0');
        for (int i = 0; i < 252; ++i) data += i % 8 < 4 ? '\x77' : '\xFF';
    }
    std::string format = Format{.coding = 0x11, .channels = 1, .bits = 4, .rate = 8000, .more = more}.Write();
    constexpr size_t BlockSize = 8 + 12;
    format[BlockSize] = 0;
    format[BlockSize + 1] = 1;
    std::string slow = format;
    slow[8 + 4] = 1;
    slow[8 + 5] = 0;
    EXPECT_TRUE(Read(*Open(slow + Chunk("data", data))).empty()) << "a few bytes would become gigabytes";
    const auto decoder = Open(format + Chunk("data", data));
    ASSERT_TRUE(decoder) << error_;
    EXPECT_NEAR(decoder->Info().duration, Blocks * 505 / 8000.0, 0.02);
    EXPECT_NEAR(Read(*decoder).size() / double(decoder->Info().sampleRate), Blocks * 505 / 8000.0, 0.01);
    EXPECT_FALSE(Open(Format{.coding = 0x7777}.Write() + Chunk("data", data)));
    EXPECT_EQ(error_, "Unsupported format.");
}

TEST_F(WaveFileTest, SaysWhatIsWrong) {
    const std::string data = Chunk("data", "1234"), format = Format{}.Write();
    const struct {
        std::string chunks;
        const char* error;
    } cases[] = {
        {data, "Waveform-audio file has no 'FMT' chunk."},
        {Chunk("fmt ", "short") + data, "Failed to read format chunk."},
        {Format{.channels = 0}.Write() + data, "Failed to read format chunk."},
        {Format{.rate = 0}.Write() + data, "Failed to read format chunk."},
        {Format{.rate = 4000000000}.Write() + data, "Failed to read format chunk."},
        {format, "Waveform-audio file has no data chunk."},
        {format + Chunk("data", ""), "The data chunk contains no data."},
        {format + Chunk("data", "123"), "The data chunk contains no data."},
    };
    for (const auto& [chunks, error] : cases) {
        EXPECT_FALSE(Open(chunks));
        EXPECT_EQ(error_, error);
    }
    std::ofstream(file_) << std::string(5000, 'x');
    EXPECT_FALSE(OpenWave(file_, error_));
    EXPECT_EQ(error_, "This is not a waveform-audio file.");
    EXPECT_FALSE(OpenWave(std::filesystem::temp_directory_path(), error_));
    EXPECT_EQ(error_, "Failed to open file.");
}

} // namespace
