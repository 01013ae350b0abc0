/*
 * Resamples decoded sound and appends it to the caller's vector as pairs of 16-bit samples.
 * Convert makes a resampler for the first frame and a new one when the format changes, and both it
 * and Finish pass the results through Append. The resampler and the limiter hold samples back
 * between calls, so the end of a sound arrives only with Finish.
 */
#include "platform/media/SoundConverter.h"

#include "platform/media/MediaInput.h"

extern "C" {
#include <libavutil/channel_layout.h>
#include <libavutil/frame.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <cmath>

namespace ambrel::platform {

void SoundConverter::Reset() {
    if (resampler_) swr_free(&resampler_);
    limiter_.reset();
    kind_ = {};
}

// Reads kind_, which Convert must set first. After a failure, resampler_ may exist without being
// initialised, so Convert calls Reset.
bool SoundConverter::Open(const AVFrame& in) {
    AVChannelLayout from{}; // must be initialised, because av_channel_layout_copy frees the old contents
    if (in.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC) {
        av_channel_layout_default(&from, kind_.channels);
    } else {
        av_channel_layout_copy(&from, &in.ch_layout);
    }
    AVChannelLayout to = AV_CHANNEL_LAYOUT_STEREO;
    if (kind_.channels == 1) to = AV_CHANNEL_LAYOUT_MONO;
    const bool made =
        swr_alloc_set_opts2(&resampler_, &to, AV_SAMPLE_FMT_FLT, kind_.wantedRate, &from,
                            static_cast<AVSampleFormat>(in.format), kind_.sampleRate, 0, nullptr) >= 0 &&
        swr_init(resampler_) >= 0;
    av_channel_layout_uninit(&from);
    if (made && kind_.channels > 2) limiter_.emplace();
    ahead_ = 0;
    return made;
}

bool SoundConverter::Convert(const AVFrame& in, int sampleRate, std::vector<SoundSample>& out) {
    if (in.sample_rate < LowestRate || in.sample_rate > MostSampleRate) return false;
    const Kind kind{in.format, in.sample_rate, in.ch_layout.nb_channels, sampleRate};
    if (kind != kind_) {
        // Must run before kind_ changes, because it converts the remaining samples with the old
        // number of channels and then clears kind_.
        Finish(out);
        kind_ = kind;
        if (!Open(in)) {
            Reset();
            return false;
        }
    }
    return ConvertSamples(const_cast<const uint8_t**>(in.extended_data), in.nb_samples, out);
}

void SoundConverter::Finish(std::vector<SoundSample>& out) {
    if (resampler_) ConvertSamples(nullptr, 0, out);
    // Silence pushes the last real samples out of the limiter. Append drops as many samples at the
    // start, so the length stays the same.
    for (size_t i = 0; limiter_ && i < SoundLimiter::Ahead; ++i) Append({}, out);
    Reset();
}

bool SoundConverter::ConvertSamples(const uint8_t** data, int count, std::vector<SoundSample>& out) {
    const int room = swr_get_out_samples(resampler_, count);
    if (room < 0) return false;
    const size_t channels = kind_.channels == 1 ? 1 : 2;
    samples_.resize(static_cast<size_t>(room) * channels);
    auto* to = reinterpret_cast<uint8_t*>(samples_.data());
    const int made = room > 0 ? swr_convert(resampler_, &to, room, data, count) : 0;
    if (made < 0) return false;
    samples_.resize(static_cast<size_t>(made) * channels);
    constexpr float Full = 32768;
    // With one channel, both indexes are equal, so mono goes to both sides.
    for (size_t i = 0; i < samples_.size(); i += channels)
        Append({samples_[i] * Full, samples_[i + channels - 1] * Full}, out);
    return true;
}

void SoundConverter::Append(const Loudness& sample, std::vector<SoundSample>& out) {
    // Samples can exceed full volume, e.g. 1.1 becomes 36045, which does not fit into 16 bits.
    const auto fit = [](float value) {
        return static_cast<int16_t>(std::lrint(std::clamp(value, -32768.0f, 32767.0f)));
    };
    const SoundSample fitting =
        limiter_ ? limiter_->LimitLoudness(sample) : SoundSample{fit(sample[0]), fit(sample[1])};
    if (limiter_ && ahead_ < SoundLimiter::Ahead)
        ++ahead_;
    else
        out.push_back(fitting);
}

} // namespace ambrel::platform
