#pragma once

#include "platform/media/SoundLimiter.h"

#include <optional>
#include <vector>

struct AVFrame;
struct SwrContext;

namespace ambrel::platform {

/// Converts decoded sound of any format to stereo. Mono is played on both sides. With more than two channels,
/// the front channels keep their volume.
class SoundConverter {
public:
    /// Lowest accepted sample rate. Resampling slower sound would need too much memory.
    static constexpr int LowestRate = 1000;

    SoundConverter() = default;
    SoundConverter(const SoundConverter&) = delete;
    SoundConverter& operator=(const SoundConverter&) = delete;
    ~SoundConverter() { Reset(); }

    /// Appends the converted samples to `out`. Returns false if the format is invalid.
    bool Convert(const AVFrame& in, int sampleRate, std::vector<SoundSample>& out);
    /// Appends the samples that are still in the resampler. The next call of Convert starts a new sound.
    void Finish(std::vector<SoundSample>& out);
    /// Discards the samples that are still in the resampler.
    void Reset();

private:
    struct Kind {
        int format = -1, sampleRate = 0, channels = 0, wantedRate = 0;
        bool operator==(const Kind&) const = default;
    };

    bool Open(const AVFrame& in);
    bool ConvertSamples(const uint8_t** data, int count, std::vector<SoundSample>& out);
    void Append(const Loudness& sample, std::vector<SoundSample>& out);

    SwrContext* resampler_ = nullptr;
    Kind kind_; ///< format of the current sound; some files change it in the middle
    /// Reduces the volume if the sum of more than two channels is too loud.
    std::optional<SoundLimiter> limiter_;
    /// Number of silent samples that the limiter has returned so far. It delays the sound, so its first
    /// samples are silent.
    size_t ahead_ = 0;
    std::vector<float> samples_;
};

} // namespace ambrel::platform
