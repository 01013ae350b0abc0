// Plays tones from files through the decoder and the mixer, and measures the result.

#include "platform/media/MediaClip.h"
#include "tests/support/Await.h"
#include "tests/support/SoundRecorder.h"
#include "tests/support/TestFilm.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <functional>
#include <numbers>
#include <unistd.h>

using namespace ambrel::platform;
using fixture::TestFilm;

namespace {

constexpr int Rate = SoundLimiter::SampleRate;

/// Counts the samples that are written to the streams of a simulated sound device.
class CountedOut : public SoundOut {
public:
    class Stream : public SoundStream {
    public:
        explicit Stream(std::unique_ptr<SoundStream> stream, int rate)
            : stream_(std::move(stream)), rate_(rate) {}
        bool Write(const std::vector<SoundSample>& samples) override {
            const bool taken = stream_->Write(samples);
            if (taken) written_ += samples.size();
            return taken;
        }
        void Play() override { stream_->Play(); }
        void Pause() override { stream_->Pause(); }
        void Clear() override {
            stream_->Clear();
            written_ = 0;
        }
        double Heard() override { return stream_->Heard(); }
        void SetGain(const SoundGain& gain) override { stream_->SetGain(gain); }
        void SetRate(float rate) override { stream_->SetRate(rate); }

        double Written() const { return static_cast<double>(written_) / rate_; }

    private:
        const std::unique_ptr<SoundStream> stream_;
        const int rate_;
        std::atomic<size_t> written_ = 0;
    };

    explicit CountedOut(std::unique_ptr<SoundOut> out) : out_(std::move(out)) {}

    std::unique_ptr<SoundStream> CreateStream(int rate) override {
        auto stream = std::make_unique<Stream>(out_->CreateStream(rate), rate);
        last = stream.get();
        return stream;
    }
    Voice CreateVoice(std::shared_ptr<const PcmSound>) override { return 0; }
    void DestroyVoice(Voice) override {}
    void Play(Voice, bool) override {}
    void Stop(Voice) override {}
    void Pause(Voice) override {}
    void Resume(Voice) override {}
    bool IsPlaying(Voice) override { return false; }
    void SetGain(Voice, const SoundGain&) override {}

    Stream* last = nullptr;

private:
    const std::unique_ptr<SoundOut> out_;
};

class PureSoundTest : public testing::Test {
protected:
    PureSoundTest() { std::filesystem::create_directories(folder_); }
    ~PureSoundTest() override {
        clip_.reset();
        SoundOut::Use(SoundOut::OpenSilentOutput());
        std::filesystem::remove_all(folder_);
    }

    MediaClip& Open(const std::string& name, TestFilm::Shape shape) {
        shape.pictures = 0;
        const std::string file = folder_ / name;
        TestFilm::Write(file, shape);
        clip_.reset();
        device_ = std::make_unique<fixture::ManualSoundDevice>();
        auto out = std::make_unique<CountedOut>(device_->Open());
        CountedOut& streams = *out;
        SoundOut::Use(std::move(out));
        std::string error;
        clip_ = MediaClip::Open(file, error);
        if (!clip_) throw std::runtime_error(error);
        stream_ = streams.last;
        return *clip_;
    }

    /// Plays for some seconds. Waits until enough sound has been decoded. `end` is the time at which the
    /// sound ends.
    void Pass(double seconds, double end = 1e9) {
        constexpr double Piece = 0.01;
        for (double passed = 0; passed < seconds - Piece / 2; passed += Piece) {
            EXPECT_TRUE(fixture::Await(
                [&] { return stream_->Written() >= std::min(stream_->Heard() + 0.15, end) - 0.0001; }));
            device_->Pass(Piece);
        }
    }
    std::vector<SoundSample> Listen() { return device_->Listen(); }

    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("ambrel-tones-" + std::to_string(getpid()));
    std::unique_ptr<fixture::ManualSoundDevice> device_;
    std::unique_ptr<MediaClip> clip_;
    CountedOut::Stream* stream_ = nullptr;
};

/// Measures the volume of a tone and of all other sound in a recording.
struct Tone {
    double level = 0;
    double rest = 0; ///< volume of all other sound, in decibels relative to the tone

    Tone(const std::vector<SoundSample>& samples, size_t from, size_t count, double frequency) {
        // Finds the wave that is most similar to the recording. It consists of a sine, a cosine and a
        // constant.
        const double step = 2 * std::numbers::pi * frequency / Rate;
        double sums[3][4]{};
        const auto wave = [&](size_t i, int part) {
            const double angle = step * static_cast<double>(i);
            return part == 0 ? std::sin(angle) : part == 1 ? std::cos(angle) : 1.0;
        };
        for (size_t i = from; i < from + count; ++i) {
            for (int row = 0; row < 3; ++row) {
                for (int column = 0; column < 3; ++column)
                    sums[row][column] += wave(i, row) * wave(i, column);
                sums[row][3] += wave(i, row) * samples.at(i)[0];
            }
        }
        for (int pivot = 0; pivot < 3; ++pivot) {
            for (int row = 0; row < 3; ++row) {
                const double share = row == pivot ? 0 : sums[row][pivot] / sums[pivot][pivot];
                for (int column = 0; column < 4; ++column) sums[row][column] -= share * sums[pivot][column];
            }
        }
        double parts[3], power = 0;
        for (int row = 0; row < 3; ++row) parts[row] = sums[row][3] / sums[row][row];
        for (size_t i = from; i < from + count; ++i) {
            double left = samples[i][0];
            for (int part = 0; part < 3; ++part) left -= parts[part] * wave(i, part);
            power += left * left;
        }
        level = std::hypot(parts[0], parts[1]);
        rest = 10 * std::log10(2 * power / static_cast<double>(count) / (level * level));
    }
};

/// Returns the strength of the loudest click, i.e. of the largest sudden jump in the sound. Low tones hardly
/// count.
int Click(const std::vector<SoundSample>& samples) {
    int sharpest = 0;
    for (size_t i = 3; i < samples.size(); ++i) {
        const int corner = samples[i][0] - 3 * samples[i - 1][0] + 3 * samples[i - 2][0] - samples[i - 3][0];
        sharpest = std::max(sharpest, std::abs(corner));
    }
    return sharpest;
}

TEST_F(PureSoundTest, NothingIsHeardThatIsNotInTheFile) {
    constexpr int Loudest = 32000;
    const struct {
        int rate;
        double tone;
        double speed = 1;
        int channels = 2;
        AVCodecID kind = AV_CODEC_ID_PCM_S16LE;
        double rest = -80;
    } cases[] = {
        {22050, 1000, 1, 1, AV_CODEC_ID_ADPCM_IMA_WAV, -30},
        {44100, 10000},
        {48000, 10000},
        {48000, 15000},
        {22050, 9000},
        {11025, 4500},
        {8000, 1000},
        {96000, 18000},
        {44100, 9000, 1.25},
        {48000, 12000, 0.5},
        {22050, 5000, 2},
        {44100, 1000, 1, 1},
        {44100, 10000, 1, 6},
        {44100, 15000, 2},
        {44100, 19000, 1.5},
    };
    for (const auto& [rate, tone, speed, channels, kind, rest] : cases) {
        SCOPED_TRACE(testing::Message() << tone << " of " << rate << " at " << speed << ", " << channels);
        MediaClip& clip = Open("a.wav", {.soundRate = rate,
                                         .soundSeconds = 2,
                                         .tone = tone,
                                         .loudness = 0.9,
                                         .channels = channels,
                                         .soundKind = kind});
        clip.SetRate(speed);
        clip.Play();
        Pass(0.6);
        const std::vector<SoundSample> heard = Listen();
        if (tone * speed > Rate / 2) {
            EXPECT_LT(Tone(heard, Rate / 4, Rate / 4, 1000).level, 1);
            EXPECT_LT(Click({heard.begin() + Rate / 4, heard.begin() + Rate / 2}), Loudest / 1000);
            continue;
        }
        const Tone measured(heard, Rate / 4, Rate / 4, tone * speed);
        EXPECT_NEAR(measured.level, 0.9 * Loudest, 0.01 * Loudest);
        EXPECT_LT(measured.rest, rest);
    }
}

TEST_F(PureSoundTest, LoopsHaveNoSeam) {
    const struct {
        const char* file;
        int rate;
        double rest; ///< highest allowed noise in decibels, relative to the tone
    } cases[] = {
        {"a.wav", 44100, -70},
        {"a.wav", 48000, -70},
        {"a.flac", 44100, -70},
        {"a.mp3", 44100, -35},
        {"a.mp3", 22050, -35},
        {"a.opus", 48000, -30},
        // The encoder distorts the beginning.
        {"a.m4a", 44100, -5},
    };
    for (const auto& [file, rate, rest] : cases) {
        SCOPED_TRACE(testing::Message() << file << " " << rate);
        MediaClip& clip = Open(file, {.soundRate = rate, .tone = 500, .loudness = 0.9, .usual = true});
        clip.SetRange(0, clip.Info().duration, true);
        clip.Seek(0);
        clip.Play();
        Pass(2.5);
        const std::vector<SoundSample> heard = Listen();
        constexpr size_t Window = Rate / 50;
        for (size_t from = Window; from < 2.4 * Rate; from += Window / 2) {
            ASSERT_LT(Tone(heard, from, Window, 500).rest, rest) << from;
        }
        for (size_t i = Window; i < 1.4 * Rate; ++i) ASSERT_NEAR(heard[i][0], heard[i + Rate][0], 300) << i;
    }
}

TEST_F(PureSoundTest, NothingClicks) {
    const auto pass = [this](double seconds) { Pass(seconds); };
    const struct {
        const char* name;
        std::function<void(MediaClip&)> act;
        double end = 1e9;
    } cases[] = {
        {"pausing", [&](MediaClip& clip) { clip.Pause(), pass(0.05), clip.Play(); }},
        {"a jump", [&](MediaClip& clip) { clip.Seek(0.503); }},
        {"volume",
         [&](MediaClip& clip) {
             clip.SetGain({0.1f, 0.1f}), pass(0.05), clip.SetGain({});
         }},
        {"a change of speed", [&](MediaClip& clip) { clip.SetRate(1.1), pass(0.1), clip.SetRate(1); }},
        {"standing still", [&](MediaClip& clip) { clip.SetRate(0), pass(0.05), clip.SetRate(1); }},
        {"the end of a part", [&](MediaClip& clip) { clip.SetRange(0.1013, 0.3, false), clip.Seek(0.1013); },
         0.19},
        {"a part in a loop", [&](MediaClip& clip) { clip.SetRange(0.1013, 0.3, true), clip.Seek(0.1013); }},
        {"its end", [&](MediaClip& clip) { clip.Pause(), clip.Seek(0); }},
        {"what nobody has heard",
         [&](MediaClip& clip) { clip.Pause(), clip.Seek(0), clip.Play(), clip.Pause(); }},
    };
    for (const auto& [name, act, end] : cases) {
        for (const int rate : {44100, 48000}) {
            MediaClip& clip =
                Open("a.wav", {.soundRate = rate, .soundSeconds = 2, .tone = 200, .loudness = 0.5});
            clip.Play();
            Pass(0.203);
            act(clip);
            Pass(0.5, end);
            std::vector<SoundSample> heard = Listen();
            heard.erase(heard.begin(), heard.begin() + Rate / 10); // ignore the beginning of the file
            EXPECT_LT(Click(heard), 160) << name << " " << rate;
        }
    }
}

} // namespace
