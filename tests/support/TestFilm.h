#pragma once

#include "platform/media/LazyLibav.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libavutil/opt.h>
}

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <string>
#include <vector>

namespace fixture {

/// Writes a film in which the grey level of each picture is 8 times its number (up to 31 pictures). The sound
/// is a steady tone. If there are no pictures, writes a music file.
class TestFilm {
public:
    struct Shape {
        int pictures = 25;
        int width = 32;
        int height = 16;
        int rate = 25;         ///< pictures per second
        int soundRate = 48000; ///< 0 for a silent film
        double soundSeconds = 1;
        double tone = 458;      ///< frequency in hertz
        double loudness = 0.25; ///< at most 1
        int channels = 1;       ///< number of channels; at most two contain sound
        AVCodecID soundKind = AV_CODEC_ID_PCM_S16LE;
        bool subsampled = false;   ///< colours at half the resolution, as in most films
        bool oneGroup = false;     ///< MPEG film whose pictures look the same and depend on the first one
        int pixelWidth = 1;        ///< width of a pixel relative to its height
        bool onItsSide = false;    ///< recorded sideways; only for mov files
        bool usual = false;        ///< in the usual encoding of the format; greys are 4 higher and not exact
        std::vector<int> starts{}; ///< start times of the pictures, in units of 1 / rate; empty if regular
        int betweenPictures = 0;   ///< largest number of successive B-frames
        int opacity = 255;         ///< less than 255 only in webm files with `usual`
        bool patterned = false; ///< the right half shows a constant pattern, so encoders store only changes
    };

    /// Writes a film. The file extension determines the format.
    static void Write(const std::string& file, const Shape& shape) { TestFilm(shape).WriteTo(file); }
    static int GreyOf(int picture) { return picture * 8; }

private:
    explicit TestFilm(const Shape& shape) : shape_(shape) {}

    void WriteTo(const std::string& file) {
        Check(ambrel::platform::HasLibav() ? 0 : -1);
        Check(avformat_alloc_output_context2(&format_, nullptr, nullptr, file.c_str()));
        if (shape_.pictures > 0) AddPictureTrack();
        if (shape_.soundRate > 0) AddSoundTrack();
        Check(avio_open(&format_->pb, file.c_str(), AVIO_FLAG_WRITE));
        Check(avformat_write_header(format_, nullptr));
        const int pieces = shape_.soundRate > 0 ? (SoundLength() + PieceLength() - 1) / PieceLength() : 0;
        for (int i = 0; i < std::max(shape_.pictures, pieces); ++i) {
            if (i < shape_.pictures) AddPicture(i);
            if (i < pieces) AddSound(i);
        }
        for (Track* track : {&picture_, &sound_}) {
            if (track->codec) Send(*track, nullptr);
        }
        Check(av_write_trailer(format_));
    }

    ~TestFilm() {
        for (Track* track : {&picture_, &sound_}) avcodec_free_context(&track->codec);
        if (format_) avio_closep(&format_->pb);
        avformat_free_context(format_);
    }

    struct Track {
        AVStream* stream = nullptr;
        AVCodecContext* codec = nullptr;
    };

    static void Check(int result) {
        if (result < 0) throw std::runtime_error("the test film cannot be written");
    }

    void Open(Track& track, AVCodecID id) {
        const AVCodec* codec = avcodec_find_encoder(id);
        Check(codec ? 0 : -1);
        track.stream = avformat_new_stream(format_, codec);
        track.codec = avcodec_alloc_context3(codec);
    }

    bool IsSubsampled() const {
        return picture_.codec->pix_fmt == AV_PIX_FMT_YUV420P ||
               picture_.codec->pix_fmt == AV_PIX_FMT_YUVA420P;
    }
    AVPixelFormat Pixels() const {
        if (!shape_.usual) return shape_.subsampled || shape_.oneGroup ? AV_PIX_FMT_YUV420P : AV_PIX_FMT_BGR0;
        if (shape_.opacity < 255) return AV_PIX_FMT_YUVA420P;
        const AVPixelFormat* format = picture_.codec->codec->pix_fmts;
        Check(format ? 0 : -1);
        while (*format != AV_PIX_FMT_YUV420P && *format != AV_PIX_FMT_GRAY8) Check(*format++);
        return *format;
    }

    void Finish(Track& track) {
        if (format_->oformat->flags & AVFMT_GLOBALHEADER) track.codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        Check(avcodec_open2(track.codec, nullptr, nullptr));
        Check(avcodec_parameters_from_context(track.stream->codecpar, track.codec));
        track.stream->time_base = track.codec->time_base;
    }

    void AddPictureTrack() {
        Open(picture_, shape_.usual      ? format_->oformat->video_codec
                       : shape_.oneGroup ? AV_CODEC_ID_MPEG1VIDEO
                                         : AV_CODEC_ID_FFV1);
        picture_.codec->width = shape_.width;
        picture_.codec->height = shape_.height;
        picture_.codec->pix_fmt = Pixels();
        picture_.codec->time_base = {1, shape_.rate};
        if (shape_.oneGroup) picture_.codec->gop_size = 250;
        if (shape_.betweenPictures > 0) picture_.codec->max_b_frames = shape_.betweenPictures;
        picture_.codec->sample_aspect_ratio = picture_.stream->sample_aspect_ratio = {shape_.pixelWidth, 1};
        picture_.codec->framerate = {shape_.rate, 1};
        picture_.stream->avg_frame_rate = {shape_.rate, 1};
        Finish(picture_);
        if (!shape_.onItsSide) return;
        constexpr int32_t one = 0x10000;
        constexpr int32_t turn[] = {0, one, 0, -one, 0, 0, 0, 0, 0x40000000};
        auto* matrix = static_cast<uint8_t*>(av_malloc(sizeof(turn)));
        std::copy_n(reinterpret_cast<const uint8_t*>(turn), sizeof(turn), matrix);
        AVStream& stream = *picture_.stream;
        stream.side_data = static_cast<AVPacketSideData*>(av_malloc(sizeof(AVPacketSideData)));
        stream.side_data[0] = {matrix, sizeof(turn), AV_PKT_DATA_DISPLAYMATRIX};
        stream.nb_side_data = 1;
    }

    void AddSoundTrack() {
        Open(sound_, shape_.usual ? format_->oformat->audio_codec : shape_.soundKind);
        sound_.codec->sample_rate = shape_.soundRate;
        sound_.codec->sample_fmt = sound_.codec->codec->sample_fmts[0];
        av_channel_layout_default(&sound_.codec->ch_layout, shape_.channels);
        sound_.codec->time_base = {1, shape_.soundRate};
        Finish(sound_);
    }

    void Send(Track& track, AVFrame* frame) {
        int result = avcodec_send_frame(track.codec, frame);
        av_frame_free(&frame);
        AVPacket* packet = av_packet_alloc();
        while (result >= 0 && avcodec_receive_packet(track.codec, packet) >= 0) {
            packet->stream_index = track.stream->index;
            av_packet_rescale_ts(packet, track.codec->time_base, track.stream->time_base);
            result = av_interleaved_write_frame(format_, packet);
        }
        av_packet_free(&packet);
        Check(result);
    }

    void AddPicture(int number) {
        AVFrame* frame = av_frame_alloc();
        frame->width = shape_.width;
        frame->height = shape_.height;
        frame->format = picture_.codec->pix_fmt;
        frame->pts = shape_.starts.empty() ? number : shape_.starts.at(number);
        Check(av_frame_get_buffer(frame, 0));
        // A sudden change would begin a new group of pictures, so all pictures of a single group have the
        // same grey.
        const auto grey = static_cast<uint8_t>(Stored(GreyOf(shape_.oneGroup ? 9 : number)));
        const int bytes = picture_.codec->pix_fmt == AV_PIX_FMT_BGR0 ? 4 : 1;
        for (int y = 0; y < shape_.height; ++y)
            std::fill_n(frame->data[0] + y * frame->linesize[0], shape_.width * bytes, grey);
        for (int y = 0; y < shape_.height && shape_.patterned; ++y)
            for (int x = shape_.width / 2; x < shape_.width; ++x)
                frame->data[0][y * frame->linesize[0] + x] = static_cast<uint8_t>(x * y * 37);
        constexpr uint8_t noColour = 128;
        for (int plane = 1; plane < 3 && IsSubsampled(); ++plane)
            std::fill_n(frame->data[plane], frame->linesize[plane] * ((shape_.height + 1) / 2), noColour);
        if (frame->data[3]) std::fill_n(frame->data[3], frame->linesize[3] * shape_.height, shape_.opacity);
        Send(picture_, frame);
    }

    /// Returns the stored value of a grey level. Most films store black as 16 and white as 235.
    int Stored(int grey) const {
        if (!shape_.usual) return grey;
        return IsSubsampled() ? 16 + (grey + 4) * 219 / 255 : grey + 4;
    }

    int SoundLength() const { return static_cast<int>(std::lround(shape_.soundSeconds * shape_.soundRate)); }
    int PieceLength() const {
        return sound_.codec->frame_size > 0 ? sound_.codec->frame_size : shape_.soundRate / shape_.rate;
    }

    void AddSound(int piece) {
        const int start = piece * PieceLength();
        AVFrame* frame = av_frame_alloc();
        frame->nb_samples = std::min(PieceLength(), SoundLength() - start);
        frame->format = sound_.codec->sample_fmt;
        frame->sample_rate = shape_.soundRate;
        frame->pts = start;
        av_channel_layout_default(&frame->ch_layout, shape_.channels);
        Check(av_frame_get_buffer(frame, 0));
        for (int i = 0; i < frame->nb_samples; ++i) {
            const double wave = std::sin(2 * std::numbers::pi * shape_.tone * (start + i) / shape_.soundRate);
            for (int channel = 0; channel < shape_.channels; ++channel)
                Put(*frame, i, channel, channel < 2 ? wave * shape_.loudness : 0);
        }
        Send(sound_, frame);
    }

    static void Put(AVFrame& frame, int index, int channel, double value) {
        const auto put = [&](auto type, bool isPlanar, double full) {
            using Sample = decltype(type);
            const int channels = frame.ch_layout.nb_channels;
            uint8_t* const plane = frame.extended_data[isPlanar ? channel : 0];
            reinterpret_cast<Sample*>(plane)[isPlanar ? index : index * channels + channel] =
                static_cast<Sample>(full == 1 ? value : std::round(value * full));
        };
        constexpr double full16 = 32000, full32 = full16 * 65536;
        switch (frame.format) {
        case AV_SAMPLE_FMT_S16: return put(int16_t{}, false, full16);
        case AV_SAMPLE_FMT_S16P: return put(int16_t{}, true, full16);
        case AV_SAMPLE_FMT_S32: return put(int32_t{}, false, full32);
        case AV_SAMPLE_FMT_S32P: return put(int32_t{}, true, full32);
        case AV_SAMPLE_FMT_FLT: return put(float{}, false, 1);
        case AV_SAMPLE_FMT_FLTP: return put(float{}, true, 1);
        default: Check(-1);
        }
    }

    const Shape shape_;
    AVFormatContext* format_ = nullptr;
    Track picture_;
    Track sound_;
};

} // namespace fixture
