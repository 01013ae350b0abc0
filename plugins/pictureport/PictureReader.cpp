#include "plugins/pictureport/PictureReader.h"

#include "plugins/pictureport/JpegTiff.h"
#include "plugins/pictureport/Libav.h"
#include "plugins/pictureport/WirelessBitmap.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace ambrel {

namespace {

/// Feeds a demuxer from memory.
class MemorySource {
public:
    explicit MemorySource(std::span<const uint8_t> bytes) : bytes_(bytes) {
        constexpr int BufferSize = 32768;
        auto* buffer = static_cast<uint8_t*>(av_malloc(BufferSize));
        context_.reset(avio_alloc_context(buffer, BufferSize, 0, this, Read, nullptr, Seek));
    }
    MemorySource(const MemorySource&) = delete;
    MemorySource& operator=(const MemorySource&) = delete;
    AVIOContext* Context() const { return context_.get(); }

private:
    static int Read(void* self, uint8_t* out, int size) {
        auto& source = *static_cast<MemorySource*>(self);
        const size_t count = std::min<size_t>(size, source.bytes_.size() - source.at_);
        std::memcpy(out, source.bytes_.data() + source.at_, count);
        source.at_ += count;
        return count ? static_cast<int>(count) : AVERROR_EOF;
    }
    static int64_t Seek(void* self, int64_t offset, int origin) {
        auto& source = *static_cast<MemorySource*>(self);
        const auto size = static_cast<int64_t>(source.bytes_.size());
        if (origin == AVSEEK_SIZE) return size;
        if (origin == SEEK_CUR) offset += source.at_;
        if (origin == SEEK_END) offset += size;
        if (offset < 0 || offset > size) return AVERROR(EINVAL);
        source.at_ = offset;
        return offset;
    }

    const std::span<const uint8_t> bytes_;
    size_t at_ = 0;
    Libav<AVIOContext> context_;
};

/// The names of the full-range twins of these formats are being given up; the range is told apart instead.
AVPixelFormat WithoutRange(int format, int& fullRange) {
    const std::pair<AVPixelFormat, AVPixelFormat> twins[] = {{AV_PIX_FMT_YUVJ420P, AV_PIX_FMT_YUV420P},
                                                             {AV_PIX_FMT_YUVJ422P, AV_PIX_FMT_YUV422P},
                                                             {AV_PIX_FMT_YUVJ444P, AV_PIX_FMT_YUV444P},
                                                             {AV_PIX_FMT_YUVJ440P, AV_PIX_FMT_YUV440P},
                                                             {AV_PIX_FMT_YUVJ411P, AV_PIX_FMT_YUV411P}};
    for (const auto& [full, plain] : twins)
        if (format == full) {
            fullRange = 1;
            return plain;
        }
    return static_cast<AVPixelFormat>(format);
}

Picture ToPicture(const AVFrame& frame) {
    const AVPixFmtDescriptor* description = av_pix_fmt_desc_get(static_cast<AVPixelFormat>(frame.format));
    const bool grey =
        description && description->nb_components <= 2 && !(description->flags & AV_PIX_FMT_FLAG_PAL);
    int fullRange = frame.color_range == AVCOL_RANGE_JPEG;
    const AVPixelFormat format = WithoutRange(frame.format, fullRange);
    const Libav<SwsContext> scaler(sws_getContext(frame.width, frame.height, format, frame.width,
                                                  frame.height, grey ? AV_PIX_FMT_GRAY8 : AV_PIX_FMT_BGR24,
                                                  SWS_BILINEAR | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT,
                                                  nullptr, nullptr, nullptr));
    if (!scaler) return nullptr;
    const int* coefficients = sws_getCoefficients(SWS_CS_DEFAULT);
    sws_setColorspaceDetails(scaler.get(), coefficients, fullRange, coefficients, 1, 0, 1 << 16, 1 << 16);
    auto picture = std::make_unique<FIBITMAP>(frame.width, frame.height, grey ? 8 : 24);
    uint8_t* const rows[] = {picture->Row(frame.height - 1)};
    const int pitch[] = {-picture->pitch};
    sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, rows, pitch);
    return picture;
}

class Decoder {
public:
    Decoder(AVCodecID id, const AVCodecParameters* parameters) {
        const AVCodec* codec = avcodec_find_decoder(id);
        if (!codec) return;
        context_.reset(avcodec_alloc_context3(codec));
        if (parameters) avcodec_parameters_to_context(context_.get(), parameters);
        context_->thread_count = 1;
        if (avcodec_open2(context_.get(), codec, nullptr) < 0) context_.reset();
    }
    explicit operator bool() const { return context_ != nullptr; }

    /// Null while the packets so far make no picture. A null packet asks for what is left.
    Picture Decode(const AVPacket* packet) {
        if (avcodec_send_packet(context_.get(), packet) < 0 && packet) return nullptr;
        const Libav<AVFrame> frame(av_frame_alloc());
        return avcodec_receive_frame(context_.get(), frame.get()) == 0 ? ToPicture(*frame) : nullptr;
    }

private:
    Libav<AVCodecContext> context_;
};

/// Films and sounds are no pictures, even though their first frame could be shown.
bool IsPictureFormat(std::string_view name) {
    return name.ends_with("_pipe") || name == "gif" || name == "ico" || name == "iff" || name == "apng" ||
           name == "jpegxl_anim";
}

/// The largest picture of a file that holds several, such as an icon.
const AVStream* LargestStream(const AVFormatContext& file) {
    const AVStream* largest = nullptr;
    for (unsigned i = 0; i < file.nb_streams; ++i) {
        const AVStream* stream = file.streams[i];
        if (stream->codecpar->codec_type != AVMEDIA_TYPE_VIDEO) continue;
        if (!largest || stream->codecpar->width > largest->codecpar->width) largest = stream;
    }
    return largest;
}

Picture ReadByContents(std::span<const uint8_t> bytes) {
    std::vector<uint8_t> start(bytes.begin(), bytes.begin() + std::min<size_t>(bytes.size(), 65536));
    AVProbeData probe = {"", start.data(), static_cast<int>(start.size()), nullptr};
    start.resize(start.size() + AVPROBE_PADDING_SIZE);
    probe.buf = start.data();
    const AVInputFormat* format = av_probe_input_format(&probe, 1);
    if (!format || !IsPictureFormat(format->name)) return nullptr;

    MemorySource source(bytes);
    AVFormatContext* opened = avformat_alloc_context();
    opened->pb = source.Context();
    if (avformat_open_input(&opened, "", format, nullptr) < 0) return nullptr;
    const Libav<AVFormatContext> file(opened);
    const AVStream* stream = LargestStream(*file);
    if (!stream) return nullptr;
    Decoder decoder(stream->codecpar->codec_id, stream->codecpar);
    if (!decoder) return nullptr;
    const Libav<AVPacket> packet(av_packet_alloc());
    while (av_read_frame(file.get(), packet.get()) >= 0) {
        Picture picture = packet->stream_index == stream->index ? decoder.Decode(packet.get()) : nullptr;
        av_packet_unref(packet.get());
        if (picture) return picture;
    }
    return decoder.Decode(nullptr);
}

/// For formats whose files start with nothing to know them by.
Picture ReadByExtension(std::span<const uint8_t> bytes, const WString& extension) {
    const std::pair<const char*, AVCodecID> codecs[] = {
        {"tga", AV_CODEC_ID_TARGA},   {"pcx", AV_CODEC_ID_PCX},     {"pict", AV_CODEC_ID_QDRAW},
        {"ras", AV_CODEC_ID_SUNRAST}, {"pcd", AV_CODEC_ID_PHOTOCD},
    };
    for (const auto& [name, id] : codecs) {
        if (extension != name) continue;
        Decoder decoder(id, nullptr);
        const Libav<AVPacket> packet(av_packet_alloc());
        if (!decoder || bytes.size() > INT32_MAX ||
            av_new_packet(packet.get(), static_cast<int>(bytes.size())) < 0)
            return nullptr;
        std::memcpy(packet->data, bytes.data(), bytes.size());
        return decoder.Decode(packet.get());
    }
    return nullptr;
}

} // namespace

Picture ReadPicture(std::span<const uint8_t> bytes, const WString& extension) {
    if (extension == "wbmp" || extension == "wbm") return ReadWirelessBitmap(bytes);
    av_log_set_level(AV_LOG_QUIET); // whoever asked tells the user what is wrong
    if (IsJpegTiff(bytes)) return ReadJpegTiff(bytes);
    Picture picture = ReadByContents(bytes);
    return picture ? std::move(picture) : ReadByExtension(bytes, extension);
}

} // namespace ambrel
