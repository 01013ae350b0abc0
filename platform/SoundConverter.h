#pragma once

#include "platform/SoundLimiter.h"

#include <optional>
#include <vector>

struct AVFrame;
struct SwrContext;

namespace ambrel::platform {

/// Makes two sides of every kind of decoded sound. One channel is heard on both; the front of more stays as
/// loud as it is.
class SoundConverter {
public:
    /// What lies between the samples of a slower sound would fill the memory.
    static constexpr int LowestRate = 1000;

    SoundConverter() = default;
    SoundConverter(const SoundConverter&) = delete;
    SoundConverter& operator=(const SoundConverter&) = delete;
    ~SoundConverter() { Reset(); }

    /// Appends it to `out`. False for what is no sound.
    bool Convert(const AVFrame& in, int sampleRate, std::vector<SoundSample>& out);
    /// Appends what is still on its way. What is converted next is the beginning of another sound.
    void Finish(std::vector<SoundSample>& out);
    /// Forgets it.
    void Reset();

private:
    struct Kind {
        int format = -1, sampleRate = 0, channels = 0, wantedRate = 0;
        bool operator==(const Kind&) const = default;
    };

    bool Open(const AVFrame& in);
    bool Pass(const uint8_t** data, int count, std::vector<SoundSample>& out);
    void Append(const Loudness& sample, std::vector<SoundSample>& out);

    SwrContext* resampler_ = nullptr;
    Kind kind_; ///< for which the resampler was made; some files change in the middle
    /// Many channels together may be too loud.
    std::optional<SoundLimiter> limiter_;
    size_t ahead_ = 0; ///< samples that the limiter has given before the first one came out
    std::vector<float> samples_;
};

} // namespace ambrel::platform
