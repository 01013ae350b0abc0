/*
 * Encodes decoded sound and writes it to an Ogg file with libavcodec and libavformat. WriteOggFile
 * takes pieces from the decoder and hands them to an OggFile, which collects samples until they
 * fill a frame, encodes the frame and writes the resulting packets. Open, Add and Finish must be
 * called in this order, and the file is complete only if Finish returns true.
 */
#include "platform/media/SoundFile.h"

#include "platform/media/LazyLibav.h"
#include "platform/media/MediaDecoder.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
}

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

namespace ambrel::platform {

namespace {

class OggFile {
public:
    // Also cleans up after a failed or cancelled export. The file must be closed before the
    // container is freed, because avformat_free_context does not close it. After Finish has closed
    // it, pb is null and closing again does nothing.
    ~OggFile() {
        av_packet_free(&packet_);
        avcodec_free_context(&encoder_);
        if (container_) avio_closep(&container_->pb);
        avformat_free_context(container_);
    }

    bool Open(const std::string& file, int rate) {
        if (avformat_alloc_output_context2(&container_, nullptr, "ogg", nullptr) < 0) return false;
        // Usually, this finds the Vorbis encoder. If the library has none, it finds another encoder for Ogg
        // files.
        const AVCodec* codec = avcodec_find_encoder(container_->oformat->audio_codec);
        stream_ = codec ? avformat_new_stream(container_, codec) : nullptr;
        encoder_ = codec ? avcodec_alloc_context3(codec) : nullptr;
        if (!stream_ || !encoder_) return false;
        encoder_->sample_rate = rate;
        encoder_->sample_fmt = codec->sample_fmts[0];
        encoder_->time_base = {1, rate};
        av_channel_layout_default(&encoder_->ch_layout, 2);
        constexpr int Quality = 6; // from 0 to 10
        encoder_->global_quality = Quality * FF_QP2LAMBDA;
        // Do not write random numbers, so that the same sound always gives the same file.
        encoder_->flags |= AV_CODEC_FLAG_QSCALE | AV_CODEC_FLAG_BITEXACT;
        container_->flags |= AVFMT_FLAG_BITEXACT;
        if (container_->oformat->flags & AVFMT_GLOBALHEADER) encoder_->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        // Copy the parameters only after opening, because the encoder may create its header data
        // when it opens.
        if (avcodec_open2(encoder_, codec, nullptr) < 0 ||
            avcodec_parameters_from_context(stream_->codecpar, encoder_) < 0)
            return false;
        stream_->time_base = encoder_->time_base;
        // The prefix keeps a colon in the file name from being read as the end of a protocol name.
        return avio_open(&container_->pb, ("file:" + file).c_str(), AVIO_FLAG_WRITE) >= 0 &&
               avformat_write_header(container_, nullptr) >= 0;
    }

    bool Add(const std::vector<SoundSample>& samples) {
        waiting_.insert(waiting_.end(), samples.begin(), samples.end());
        // A frame size of 0 means that the encoder accepts any number of samples, so all are sent
        // at once. With a size of 1024 and 2500 waiting samples, two frames are encoded and 452
        // samples stay.
        const size_t piece = encoder_->frame_size > 0 ? encoder_->frame_size : waiting_.size();
        size_t done = 0;
        for (; piece > 0 && done + piece <= waiting_.size(); done += piece)
            if (!Encode(&waiting_[done], piece)) return false;
        waiting_.erase(waiting_.begin(), waiting_.begin() + static_cast<std::ptrdiff_t>(done));
        return true;
    }

    // Only this last frame may be shorter than the fixed size. Null then makes the encoder release
    // its remaining packets, which must be written before the trailer. Closing is checked too,
    // because buffered data may reach the file only then.
    bool Finish() {
        return (waiting_.empty() || Encode(waiting_.data(), waiting_.size())) && Send(nullptr) &&
               av_write_trailer(container_) >= 0 && avio_closep(&container_->pb) >= 0;
    }

private:
    bool Encode(const SoundSample* samples, size_t count) {
        AVFrame* frame = av_frame_alloc();
        frame->nb_samples = static_cast<int>(count);
        frame->format = encoder_->sample_fmt;
        frame->sample_rate = encoder_->sample_rate;
        // The time base is one sample, so the time of a frame is the number of samples before it,
        // e.g. 0, 1024, 2048.
        frame->pts = std::exchange(written_, written_ + static_cast<int64_t>(count));
        av_channel_layout_default(&frame->ch_layout, 2);
        const bool sent = av_frame_get_buffer(frame, 0) >= 0 && Fill(*frame, samples) && Send(frame);
        av_frame_free(&frame);
        return sent;
    }

    static bool Fill(AVFrame& frame, const SoundSample* samples) {
        if (frame.format == AV_SAMPLE_FMT_S16) {
            std::copy_n(samples, frame.nb_samples, reinterpret_cast<SoundSample*>(frame.data[0]));
            return true;
        }
        if (frame.format != AV_SAMPLE_FMT_FLTP) return false;
        // Maps -32768 to -1 and 32767 to just below 1.
        constexpr float Loudest = std::numeric_limits<int16_t>::max() + 1.F;
        for (int side = 0; side < 2; ++side)
            std::transform(samples, samples + frame.nb_samples, reinterpret_cast<float*>(frame.data[side]),
                           [side](const SoundSample& sample) { return sample[side] / Loudest; });
        return true;
    }

    /// Encodes a frame of sound and writes the finished packets. Null marks the end of the sound.
    bool Send(const AVFrame* frame) {
        if (avcodec_send_frame(encoder_, frame) < 0) return false;
        int result;
        while ((result = avcodec_receive_packet(encoder_, packet_)) >= 0) {
            packet_->stream_index = stream_->index;
            // Writing the header may have changed the time base of the stream.
            av_packet_rescale_ts(packet_, encoder_->time_base, stream_->time_base);
            if (av_interleaved_write_frame(container_, packet_) < 0) return false;
        }
        // The encoder needs more sound or, after null, has returned everything. Other results are
        // errors.
        return result == AVERROR(EAGAIN) || result == AVERROR_EOF;
    }

    AVFormatContext* container_ = nullptr;
    AVStream* stream_ = nullptr;
    AVCodecContext* encoder_ = nullptr;
    AVPacket* packet_ = av_packet_alloc();
    std::vector<SoundSample> waiting_; ///< samples for the next frame of the encoder, which has a fixed size
    int64_t written_ = 0;
};

} // namespace

bool WriteOggFile(MediaDecoder& sound, const std::string& file, const std::function<void()>& step) {
    if (!HasLibav()) return false;
    OggFile ogg;
    if (!ogg.Open(file, sound.Info().sampleRate)) return false;
    // If `step` throws, the destructor of `ogg` closes the unfinished file.
    for (MediaSound piece; sound.DecodeNextSound(piece);) {
        if (step) step();
        if (!ogg.Add(piece.samples)) return false;
    }
    return ogg.Finish();
}

} // namespace ambrel::platform
