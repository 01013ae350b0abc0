#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/log.h>
#include <libswscale/swscale.h>
}

#include <cstdarg>
#include <cstdint>
#include <string>
#include <vector>

namespace fixture {

/// Reads and decodes a whole movie file. All errors that the decoder reports are collected in `errors`.
struct DecodedMovie {
    explicit DecodedMovie(const std::string& file) {
        log_ = &errors;
        av_log_set_level(AV_LOG_ERROR);
        av_log_set_callback([](void*, int level, const char* format, va_list values) {
            if (level > AV_LOG_ERROR) return;
            char text[512];
            std::vsnprintf(text, sizeof(text), format, values);
            *log_ += text;
        });
        if (!Read(file)) errors += "the file cannot be read\n";
        av_log_set_callback(av_log_default_callback);
    }

    /// Returns the colour in the centre of a picture as 0xRRGGBB.
    uint32_t Middle(size_t picture) const { return At(picture, width / 2, height / 2); }
    uint32_t At(size_t picture, int x, int y) const {
        const uint8_t* at = &pictures.at(picture)[(static_cast<size_t>(y) * width + x) * 4];
        return at[2] << 16 | at[1] << 8 | at[0];
    }

    std::string errors;
    std::string codec;
    int streams = 0;
    int width = 0;
    int height = 0;
    bool hasHalvedColours = false; ///< colours have half the width and height, which every player can show
    bool describesColours = false; ///< the file contains all that browsers need to show the right colours
    AVRational rate{};
    double duration = 0;       ///< in seconds, as stored in the file
    std::vector<double> times; ///< start of each picture, in units of a picture's duration
    std::vector<std::vector<uint8_t>> pictures;

private:
    static inline std::string* log_ = nullptr;

    bool Read(const std::string& file) {
        AVFormatContext* format = nullptr;
        if (avformat_open_input(&format, file.c_str(), nullptr, nullptr) < 0) return false;
        avformat_find_stream_info(format, nullptr);
        streams = static_cast<int>(format->nb_streams);
        const AVCodec* decoder = nullptr;
        const int index = av_find_best_stream(format, AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0);
        if (index >= 0) Decode(*format, *format->streams[index], *decoder);
        avformat_close_input(&format);
        return index >= 0;
    }

    void Decode(AVFormatContext& format, AVStream& stream, const AVCodec& decoder) {
        AVCodecContext* context = avcodec_alloc_context3(&decoder);
        avcodec_parameters_to_context(context, stream.codecpar);
        context->err_recognition = AV_EF_CRCCHECK | AV_EF_BITSTREAM | AV_EF_BUFFER | AV_EF_EXPLODE;
        avcodec_open2(context, &decoder, nullptr);
        codec = decoder.name;
        width = context->width;
        height = context->height;
        hasHalvedColours = context->pix_fmt == AV_PIX_FMT_YUV420P || context->pix_fmt == AV_PIX_FMT_YUVJ420P;
        describesColours = stream.codecpar->color_space != AVCOL_SPC_UNSPECIFIED &&
                           stream.codecpar->color_primaries != AVCOL_PRI_UNSPECIFIED &&
                           stream.codecpar->color_trc != AVCOL_TRC_UNSPECIFIED;
        rate = stream.avg_frame_rate;
        duration = static_cast<double>(format.duration) / AV_TIME_BASE;
        AVPacket* packet = av_packet_alloc();
        AVFrame* frame = av_frame_alloc();
        for (bool more = true; more;) {
            more = av_read_frame(&format, packet) >= 0;
            if (avcodec_send_packet(context, more ? packet : nullptr) < 0) errors += "a broken packet\n";
            while (avcodec_receive_frame(context, frame) >= 0) {
                times.push_back(static_cast<double>(frame->best_effort_timestamp) * av_q2d(stream.time_base) *
                                av_q2d(rate));
                Keep(*frame);
            }
            av_packet_unref(packet);
        }
        av_frame_free(&frame);
        av_packet_free(&packet);
        avcodec_free_context(&context);
    }

    void Keep(const AVFrame& frame) {
        SwsContext* scaler =
            sws_getContext(width, height, static_cast<AVPixelFormat>(frame.format), width, height,
                           AV_PIX_FMT_BGRA, SWS_BILINEAR | SWS_ACCURATE_RND, nullptr, nullptr, nullptr);
        pictures.emplace_back(static_cast<size_t>(width) * height * 4);
        uint8_t* rows[] = {pictures.back().data()};
        const int pitches[] = {width * 4};
        sws_scale(scaler, frame.data, frame.linesize, 0, height, rows, pitches);
        sws_freeContext(scaler);
    }
};

} // namespace fixture
