#include "plugins/pictureport/PictureEncoder.h"

#include "plugins/pictureport/Libav.h"
#include "plugins/pictureport/WirelessBitmap.h"

#include <algorithm>

namespace ambrel {

namespace {

struct Format {
    const char* extension;
    AVCodecID codec;
    AVPixelFormat pixels;
    /// Name of the file format that contains the encoded picture. Null if the encoder writes a complete file.
    const char* container = nullptr;
    /// Pixel format for pictures with transparency.
    AVPixelFormat seeThrough = AV_PIX_FMT_NONE;

    AVPixelFormat PixelsFor(const FIBITMAP& picture) const {
        return picture.bits == 32 && seeThrough != AV_PIX_FMT_NONE ? seeThrough : pixels;
    }
};

constexpr Format Formats[] = {
    {"bmp", AV_CODEC_ID_BMP, AV_PIX_FMT_BGR24},
    {"gif", AV_CODEC_ID_GIF, AV_PIX_FMT_RGB8, "gif"},
    {"jif", AV_CODEC_ID_MJPEG, AV_PIX_FMT_YUVJ444P},
    {"jpeg", AV_CODEC_ID_MJPEG, AV_PIX_FMT_YUVJ444P},
    {"jpg", AV_CODEC_ID_MJPEG, AV_PIX_FMT_YUVJ444P},
    {"pbm", AV_CODEC_ID_PBM, AV_PIX_FMT_MONOWHITE},
    {"pcx", AV_CODEC_ID_PCX, AV_PIX_FMT_RGB24},
    {"pgm", AV_CODEC_ID_PGM, AV_PIX_FMT_GRAY8},
    {"png", AV_CODEC_ID_PNG, AV_PIX_FMT_RGB24},
    {"ppm", AV_CODEC_ID_PPM, AV_PIX_FMT_RGB24},
    {"ras", AV_CODEC_ID_SUNRAST, AV_PIX_FMT_BGR24},
    {"tga", AV_CODEC_ID_TARGA, AV_PIX_FMT_BGR24},
    {"tif", AV_CODEC_ID_TIFF, AV_PIX_FMT_RGB24, nullptr, AV_PIX_FMT_RGBA},
    {"tiff", AV_CODEC_ID_TIFF, AV_PIX_FMT_RGB24, nullptr, AV_PIX_FMT_RGBA},
    {"webp", AV_CODEC_ID_WEBP, AV_PIX_FMT_BGRA},
};

Libav<AVFrame> ToFrame(FIBITMAP& picture, AVPixelFormat format) {
    Libav<AVFrame> frame(av_frame_alloc());
    frame->format = format;
    frame->width = picture.width;
    frame->height = picture.height;
    if (av_frame_get_buffer(frame.get(), 0) < 0) return nullptr;
    const bool isJpeg = format == AV_PIX_FMT_YUVJ444P;
    const Libav<SwsContext> scaler(
        sws_getContext(picture.width, picture.height,
                       picture.bits == 8    ? AV_PIX_FMT_GRAY8
                       : picture.bits == 24 ? AV_PIX_FMT_BGR24
                                            : AV_PIX_FMT_BGRA,
                       picture.width, picture.height, isJpeg ? AV_PIX_FMT_YUV444P : format,
                       SWS_BILINEAR | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INP, nullptr, nullptr, nullptr));
    if (!scaler) return nullptr;
    const int* coefficients = sws_getCoefficients(SWS_CS_DEFAULT);
    sws_setColorspaceDetails(scaler.get(), coefficients, 1, coefficients, isJpeg, 0, 1 << 16, 1 << 16);
    const uint8_t* const rows[] = {picture.Row(picture.height - 1)};
    const int pitch[] = {-picture.pitch};
    sws_scale(scaler.get(), rows, pitch, 0, picture.height, frame->data, frame->linesize);
    return frame;
}

Libav<AVCodecContext> OpenEncoder(const Format& format, const FIBITMAP& picture) {
    const AVCodec* codec = avcodec_find_encoder(format.codec);
    if (!codec) return nullptr;
    Libav<AVCodecContext> encoder(avcodec_alloc_context3(codec));
    encoder->width = picture.width;
    encoder->height = picture.height;
    encoder->pix_fmt = format.PixelsFor(picture);
    encoder->time_base = {1, 25};
    // With square pixels, the JPEG encoder writes the usual JFIF header.
    encoder->sample_aspect_ratio = {1, 1};
    encoder->flags |= AV_CODEC_FLAG_QSCALE;
    encoder->global_quality = 2 * FF_QP2LAMBDA;
    AVDictionary* options = nullptr;
    if (format.codec == AV_CODEC_ID_WEBP) av_dict_set(&options, "lossless", "1", 0);
    const int opened = avcodec_open2(encoder.get(), codec, &options);
    av_dict_free(&options);
    return opened < 0 ? nullptr : std::move(encoder);
}

std::vector<uint8_t> Wrapped(const char* container, const AVCodecContext& encoder, AVPacket& packet) {
    AVFormatContext* file = nullptr;
    if (avformat_alloc_output_context2(&file, nullptr, container, nullptr) < 0) return {};
    std::vector<uint8_t> bytes;
    AVStream* stream = avformat_new_stream(file, nullptr);
    avcodec_parameters_from_context(stream->codecpar, &encoder);
    stream->time_base = encoder.time_base;
    if (avio_open_dyn_buf(&file->pb) >= 0) {
        packet.stream_index = 0;
        packet.pts = packet.dts = 0;
        const bool written = avformat_write_header(file, nullptr) >= 0 &&
                             av_write_frame(file, &packet) >= 0 && av_write_trailer(file) >= 0;
        uint8_t* buffer = nullptr;
        const int size = avio_close_dyn_buf(file->pb, &buffer);
        if (written) bytes.assign(buffer, buffer + size);
        av_free(buffer);
    }
    avformat_free_context(file);
    return bytes;
}

} // namespace

std::vector<uint8_t> EncodePicture(FIBITMAP& picture, const WString& extension) {
    if (extension == "wbmp" || extension == "wbm") return WriteWirelessBitmap(picture);
    const auto format = std::find_if(std::begin(Formats), std::end(Formats),
                                     [&](const Format& f) { return extension == f.extension; });
    if (format == std::end(Formats)) return {};
    const Libav<AVCodecContext> encoder = OpenEncoder(*format, picture);
    const Libav<AVFrame> frame = ToFrame(picture, format->PixelsFor(picture));
    if (!encoder || !frame) return {};
    frame->quality = encoder->global_quality;
    const Libav<AVPacket> packet(av_packet_alloc());
    if (avcodec_send_frame(encoder.get(), frame.get()) < 0) return {};
    avcodec_send_frame(encoder.get(), nullptr);
    if (avcodec_receive_packet(encoder.get(), packet.get()) < 0) return {};
    if (format->container) return Wrapped(format->container, *encoder, *packet);
    return {packet->data, packet->data + packet->size};
}

} // namespace ambrel
