#include "platform/media/MovieFile.h"

#include "platform/files/NewFile.h"
#include "platform/media/LazyLibav.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libavutil/pixdesc.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <unistd.h>

namespace ambrel::platform {

namespace {

constexpr int bufferSize = 1 << 18;
constexpr int BytesOfPixel = 3;

const AVCodecTag* const* TagsOf(MovieKind kind) {
    static const AVCodecTag* const avi[] = {avformat_get_riff_video_tags(), nullptr};
    static const AVCodecTag* const quickTime[] = {avformat_get_mov_video_tags(), nullptr};
    return kind == MovieKind::Avi ? avi : quickTime;
}

const AVCodec* FindEncoder(MovieKind kind, uint32_t code) {
    if (!HasLibav()) return nullptr;
    const AVCodecID id = code ? av_codec_get_id(TagsOf(kind), code) : AV_CODEC_ID_RAWVIDEO;
    return id == AV_CODEC_ID_NONE ? nullptr : avcodec_find_encoder(id);
}

/// Chooses the pixel format for the encoder. Prefers YUV 4:2:0, which all players can show.
AVPixelFormat PixelsFor(const AVCodec& encoder, const MovieFormat& format) {
    if (!encoder.pix_fmts) return format.kind == MovieKind::Avi ? AV_PIX_FMT_BGR24 : AV_PIX_FMT_RGB24;
    const auto offers = [&](AVPixelFormat wanted) {
        const AVPixelFormat* each = encoder.pix_fmts;
        while (*each != AV_PIX_FMT_NONE && *each != wanted) ++each;
        return *each == wanted;
    };
    if (offers(AV_PIX_FMT_YUV420P)) return AV_PIX_FMT_YUV420P;
    return avcodec_find_best_pix_fmt_of_list(
        encoder.pix_fmts, format.highColour ? AV_PIX_FMT_RGB555 : AV_PIX_FMT_BGR24, 0, nullptr);
}

void SetQuality(AVCodecContext& encoder, const MovieFormat& format) {
    if (format.bytesPerSecond > 0) {
        encoder.bit_rate = int64_t{format.bytesPerSecond} * 8;
        return;
    }
    const double loss = 1 - std::clamp(format.quality, 0.0, 1.0);
    if (av_opt_find(encoder.priv_data, "crf", nullptr, 0, 0)) {
        av_opt_set_double(encoder.priv_data, "crf", 15 + 25 * loss, 0);
    } else {
        encoder.flags |= AV_CODEC_FLAG_QSCALE;
        encoder.global_quality = static_cast<int>(FF_QP2LAMBDA * std::min(31.0, std::exp2(1 + 4 * loss)));
    }
}

} // namespace

std::vector<MovieCodec> MovieCodecs(MovieKind kind) {
    static constexpr struct {
        MovieKind kind;
        const char* name;
        char code[5];
    } known[] = {
        {MovieKind::Avi, "Motion JPEG", "MJPG"},     {MovieKind::Avi, "MPEG-4 Video", "FMP4"},
        {MovieKind::Avi, "H.264", "H264"},           {MovieKind::Avi, "Huffman (lossless)", "HFYU"},
        {MovieKind::QuickTime, "H.264", "avc1"},     {MovieKind::QuickTime, "MPEG-4 Video", "mp4v"},
        {MovieKind::QuickTime, "Animation", "rle "}, {MovieKind::QuickTime, "JPEG", "jpeg"},
        {MovieKind::QuickTime, "PNG", "png "},       {MovieKind::QuickTime, "None", "raw "},
    };
    std::vector<MovieCodec> codecs;
    for (const auto& each : known) {
        const uint32_t code = MKTAG(each.code[0], each.code[1], each.code[2], each.code[3]);
        if (each.kind == kind && FindEncoder(kind, code)) codecs.push_back({each.name, code});
    }
    return codecs;
}

const char* MovieExtension(MovieKind kind, uint32_t codec) {
    if (kind == MovieKind::Avi) return "avi";
    // MP4 files are almost the same as QuickTime files, but browsers and phones only play MP4 files.
    const bool isMpeg4 = codec == MKTAG('a', 'v', 'c', '1') || codec == MKTAG('m', 'p', '4', 'v');
    return isMpeg4 ? "mp4" : "mov";
}

struct MovieFile::Output {
    explicit Output(const std::string& path) : file(path) {}
    ~Output() {
        sws_freeContext(scaler);
        av_frame_free(&frame);
        av_packet_free(&packet);
        avcodec_free_context(&encoder);
        if (container) {
            if (container->pb) av_freep(&container->pb->buffer);
            avio_context_free(&container->pb);
            avformat_free_context(container);
        }
    }

    /// Called by the encoding library to write bytes to the file. A template, because `bytes` is const only
    /// in some versions of the library.
    template <class Byte>
    static int Write(void* file, Byte* bytes, int count) {
        return static_cast<NewFile*>(file)->Write(bytes, count) ? count : AVERROR(EIO);
    }
    static int64_t Seek(void* file, int64_t offset, int whence) {
        const int descriptor = static_cast<NewFile*>(file)->FileDescriptor();
        if (whence & AVSEEK_SIZE) return -1;
        const int64_t place = lseek(descriptor, offset, whence);
        return place < 0 ? AVERROR(errno) : place;
    }

    bool OpenContainer(const MovieFormat& format) {
        const char* name = MovieExtension(format.kind, format.codec);
        if (avformat_alloc_output_context2(&container, nullptr, name, nullptr) < 0) return false;
        uint8_t* buffer = static_cast<uint8_t*>(av_malloc(bufferSize));
        container->pb = avio_alloc_context(buffer, bufferSize, 1, &file, nullptr, Write, Seek);
        container->flags |= AVFMT_FLAG_CUSTOM_IO;
        return container->pb != nullptr;
    }

    bool OpenEncoder(const AVCodec& codec, const MovieFormat& format) {
        encoder = avcodec_alloc_context3(&codec);
        encoder->pix_fmt = PixelsFor(codec, format);
        const bool isHalved = encoder->pix_fmt == AV_PIX_FMT_YUV420P;
        encoder->width = format.width + (isHalved ? format.width % 2 : 0);
        encoder->height = format.height + (isHalved ? format.height % 2 : 0);
        encoder->sample_aspect_ratio = {1, 1};
        encoder->time_base = {1, format.rate};
        encoder->framerate = {format.rate, 1};
        encoder->codec_tag = format.codec;
        // Many players of AVI files cannot handle B-frames.
        encoder->max_b_frames = 0;
        encoder->thread_count = 0;
        if (format.keyInterval > 0) encoder->gop_size = format.keyInterval;
        if (!(av_pix_fmt_desc_get(encoder->pix_fmt)->flags & AV_PIX_FMT_FLAG_RGB)) {
            // Choose the colour matrix (the formula that converts RGB to YUV) by the height of the picture.
            // Not all movie files store it, and players then choose it in this way. JPEG always uses the same
            // matrix.
            constexpr int highDefinition = 720;
            const bool isHigh = codec.id != AV_CODEC_ID_MJPEG && encoder->height >= highDefinition;
            encoder->colorspace = isHigh ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
            // Browsers ignore the stored matrix if these two values are missing.
            encoder->color_primaries = AVCOL_PRI_BT709;
            encoder->color_trc = AVCOL_TRC_BT709;
            encoder->color_range = codec.id == AV_CODEC_ID_MJPEG ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG;
        }
        if (container->oformat->flags & AVFMT_GLOBALHEADER) encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        SetQuality(*encoder, format);
        return avcodec_open2(encoder, &codec, nullptr) >= 0;
    }

    bool WriteHeader(const MovieFormat& format) {
        stream = avformat_new_stream(container, nullptr);
        if (!stream || avcodec_parameters_from_context(stream->codecpar, encoder) < 0) return false;
        stream->time_base = encoder->time_base;
        stream->avg_frame_rate = encoder->framerate;
        // Uncompressed pictures in AVI files are stored from bottom to top.
        bottomUp = format.kind == MovieKind::Avi && encoder->codec_id == AV_CODEC_ID_RAWVIDEO;
        AVDictionary* options = nullptr;
        if (bottomUp) av_dict_set(&options, "flipped_raw_rgb", "1", 0);
        const int result = avformat_write_header(container, &options);
        av_dict_free(&options);
        return result >= 0;
    }

    bool MakeFrame() {
        frame = av_frame_alloc();
        packet = av_packet_alloc();
        frame->width = encoder->width;
        frame->height = encoder->height;
        frame->format = encoder->pix_fmt;
        scaler = sws_getContext(frame->width, frame->height, AV_PIX_FMT_BGR24, frame->width, frame->height,
                                encoder->pix_fmt, SWS_BILINEAR | SWS_ACCURATE_RND, nullptr, nullptr, nullptr);
        if (!scaler || av_frame_get_buffer(frame, 0) < 0) return false;
        const int* colours = sws_getCoefficients(encoder->colorspace);
        const bool wholeRange = encoder->color_range == AVCOL_RANGE_JPEG;
        sws_setColorspaceDetails(scaler, colours, 1, colours, wholeRange, 0, 1 << 16, 1 << 16);
        return true;
    }

    /// Returns the pixels of a picture that is smaller than the movie. The last column and row are repeated
    /// to fill the missing space.
    const uint8_t* Widened(const Frame& picture) {
        const size_t pitch = size_t(frame->width) * BytesOfPixel, used = size_t(picture.width) * BytesOfPixel;
        widened.resize(pitch * frame->height);
        for (int y = 0; y < frame->height; ++y) {
            const uint8_t* row = picture.pixels + size_t(picture.pitch) * std::min(y, picture.height - 1);
            uint8_t* target = std::copy_n(row, used, &widened[pitch * y]);
            std::copy_n(row + used - BytesOfPixel, pitch - used, target);
        }
        return widened.data();
    }

    bool Encode(const Frame& picture) {
        // Make sure that the frame's memory can be overwritten. If the encoder is still using it for the
        // previous picture, this call allocates new memory.
        if (av_frame_make_writable(frame) < 0) return false;
        const uint8_t* from = picture.pixels;
        int pitch = picture.pitch;
        if (picture.width != frame->width || picture.height != frame->height) {
            from = Widened(picture);
            pitch = frame->width * BytesOfPixel;
        }
        if (bottomUp) {
            from += static_cast<ptrdiff_t>(pitch) * (picture.height - 1);
            pitch = -pitch;
        }
        sws_scale(scaler, &from, &pitch, 0, frame->height, frame->data, frame->linesize);
        frame->pts = pictures++;
        // Set the quality here, too, because some encoders ignore the setting in `encoder`.
        frame->quality = encoder->global_quality;
        return Send(frame);
    }

    /// Encodes a picture and writes the finished packets. Null marks the end of the movie.
    bool Send(const AVFrame* next) {
        if (avcodec_send_frame(encoder, next) < 0) return false;
        int result;
        while ((result = avcodec_receive_packet(encoder, packet)) >= 0) {
            packet->stream_index = stream->index;
            packet->duration = 1;
            av_packet_rescale_ts(packet, encoder->time_base, stream->time_base);
            if (av_write_frame(container, packet) < 0) return false;
            av_packet_unref(packet);
        }
        return (result == AVERROR(EAGAIN) || result == AVERROR_EOF) && container->pb->error >= 0;
    }

    NewFile file;
    AVFormatContext* container = nullptr;
    AVStream* stream = nullptr;
    AVCodecContext* encoder = nullptr;
    SwsContext* scaler = nullptr;
    AVFrame* frame = nullptr;
    AVPacket* packet = nullptr;
    std::vector<uint8_t> widened;
    bool bottomUp = false;
    int64_t pictures = 0;
};

MovieFile::MovieFile(const std::string& nativePath, const MovieFormat& format) {
    const auto fits = [](int side) { return side > 0 && side <= LargestSide; };
    const AVCodec* codec = FindEncoder(format.kind, format.codec);
    if (!codec) {
        SetFailure(Failure::NoCodec);
        return;
    }
    if (!fits(format.width) || !fits(format.height) || format.rate <= 0) {
        SetFailure(Failure::BadFormat);
        return;
    }
    av_log_set_level(AV_LOG_QUIET);
    output_ = std::make_unique<Output>(nativePath);
    if (output_->file.FileDescriptor() < 0)
        SetFailure(Failure::NoFile);
    else if (!output_->OpenContainer(format) || !output_->OpenEncoder(*codec, format) ||
             !output_->WriteHeader(format) || !output_->MakeFrame())
        SetFailure(Failure::BadFormat);
}

MovieFile::~MovieFile() = default;

bool MovieFile::SetFailure(Failure failure) {
    failure_ = failure;
    if (output_ && output_->file.Error() != 0) reason_ = output_->file.FailureReason();
    output_.reset();
    return false;
}

bool MovieFile::AddPicture(const Frame& picture) {
    return output_ && (output_->Encode(picture) || SetFailure(Failure::NotWritten));
}

bool MovieFile::FinishMovieFile() {
    if (!output_) return false;
    const bool complete = output_->Send(nullptr) && av_write_trailer(output_->container) >= 0 &&
                          output_->container->pb->error >= 0 && output_->file.Commit();
    if (!complete) return SetFailure(Failure::NotWritten);
    output_.reset();
    return true;
}

} // namespace ambrel::platform
