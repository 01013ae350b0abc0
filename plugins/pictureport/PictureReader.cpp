#include "plugins/pictureport/PictureReader.h"

#include "engine/host/DrawnPixel.h"
#include "engine/host/PictureTurn.h"
#include "platform/media/MediaInput.h"
#include "plugins/pictureport/Libav.h"
#include "plugins/pictureport/PackBits.h"
#include "plugins/pictureport/TiffReader.h"
#include "plugins/pictureport/WirelessBitmap.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace ambrel {

namespace {

/// Lets libavformat read from memory.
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

/// Replaces an outdated pixel format (YUVJ) by the current one. The outdated formats use a larger range of
/// brightness. To mark this, sets `fullRange` to 1 for them.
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

/// True if the alpha channel contains only zeros. Old files contain such an unused channel, although their
/// pictures are not transparent.
bool IsBlank(FIBITMAP& picture) {
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            if (picture.Row(y)[4 * x + 3] != 0) return false;
    return true;
}

Picture ToPicture(const AVFrame& frame) {
    const AVPixFmtDescriptor* description = av_pix_fmt_desc_get(static_cast<AVPixelFormat>(frame.format));
    const uint64_t flags = description ? description->flags : 0;
    const bool seeThrough = flags & (AV_PIX_FMT_FLAG_ALPHA | AV_PIX_FMT_FLAG_PAL);
    const bool grey = description && description->nb_components <= 2 && !seeThrough;
    constexpr AVPixelFormat formats[] = {AV_PIX_FMT_GRAY8, AV_PIX_FMT_BGR24, AV_PIX_FMT_BGRA};
    const int kind = grey ? 0 : seeThrough ? 2 : 1;
    int fullRange = frame.color_range == AVCOL_RANGE_JPEG;
    const AVPixelFormat format = WithoutRange(frame.format, fullRange);
    const Libav<SwsContext> scaler(
        sws_getContext(frame.width, frame.height, format, frame.width, frame.height, formats[kind],
                       SWS_BILINEAR | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT, nullptr, nullptr, nullptr));
    if (!scaler) return nullptr;
    const int* coefficients = sws_getCoefficients(SWS_CS_DEFAULT);
    sws_setColorspaceDetails(scaler.get(), coefficients, fullRange, coefficients, 1, 0, 1 << 16, 1 << 16);
    constexpr int bits[] = {8, 24, 32};
    auto picture = std::make_unique<FIBITMAP>(frame.width, frame.height, bits[kind]);
    uint8_t* const rows[] = {picture->Row(frame.height - 1)};
    const int pitch[] = {-picture->pitch};
    sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, rows, pitch);
    if (seeThrough && IsBlank(*picture))
        for (int y = 0; y < picture->height; ++y)
            for (int x = 0; x < picture->width; ++x) picture->Row(y)[4 * x + 3] = 255;
    return picture;
}

class Decoder {
public:
    Decoder(AVCodecID id, const AVCodecParameters* parameters, int halvings = 0) {
        const AVCodec* codec = avcodec_find_decoder(id);
        if (!codec) return;
        context_.reset(avcodec_alloc_context3(codec));
        if (parameters) avcodec_parameters_to_context(context_.get(), parameters);
        context_->thread_count = 1;
        context_->max_pixels = MaximumPixelCount();
        // Use a lower limit for GIF files, because even a file with tiny frames can have a huge canvas.
        if (id == AV_CODEC_ID_GIF)
            context_->max_pixels = std::min(MaximumPixelCount(), platform::MostFilmPixels);
        context_->lowres = halvings;
        if (avcodec_open2(context_.get(), codec, nullptr) < 0) context_.reset();
    }
    explicit operator bool() const { return context_ != nullptr; }

    /// Decodes a packet and returns the picture, or null if more packets are needed. A null packet requests
    /// the remaining picture.
    Picture Decode(const AVPacket* packet) {
        if (avcodec_send_packet(context_.get(), packet) < 0 && packet) return nullptr;
        const Libav<AVFrame> frame(av_frame_alloc());
        return avcodec_receive_frame(context_.get(), frame.get()) == 0 ? ToPicture(*frame) : nullptr;
    }

private:
    Libav<AVCodecContext> context_;
};

/// True for picture formats. The first frame of a film is not accepted as a picture.
bool IsPictureFormat(std::string_view name) {
    return name.ends_with("_pipe") || name == "gif" || name == "ico" || name == "iff" || name == "apng" ||
           name == "jpegxl_anim";
}

/// Returns the largest picture in a file with several, e.g. an icon.
const AVStream* LargestStream(const AVFormatContext& file) {
    const AVStream* largest = nullptr;
    for (unsigned i = 0; i < file.nb_streams; ++i) {
        const AVStream* stream = file.streams[i];
        if (stream->codecpar->codec_type != AVMEDIA_TYPE_VIDEO) continue;
        if (!largest || stream->codecpar->width > largest->codecpar->width) largest = stream;
    }
    return largest;
}

/// Returns how often a JPEG picture can be halved while both sides stay larger than `least`.
int HalvingsOf(std::span<const uint8_t> bytes, int least) {
    constexpr int most = 3;
    constexpr size_t header = 9;
    const auto number = [&](size_t at) { return bytes[at] << 8 | bytes[at + 1]; };
    if (least < 1 || bytes.size() < header || number(0) != 0xFFD8) return 0;
    for (size_t at = 2; at + header <= bytes.size() && bytes[at] == 0xFF; at += 2 + number(at + 2)) {
        const uint8_t kind = bytes[at + 1];
        const bool isFrame = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
        if (!isFrame) continue;
        const int shorter = std::min(number(at + 5), number(at + 7));
        int halvings = 0;
        while (halvings < most && shorter >> (halvings + 1) > least) ++halvings;
        return halvings;
    }
    return 0;
}

Picture ReadByContents(std::span<const uint8_t> bytes, int least) {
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
    Decoder decoder(stream->codecpar->codec_id, stream->codecpar, HalvingsOf(bytes, least));
    if (!decoder) return nullptr;
    const Libav<AVPacket> packet(av_packet_alloc());
    while (av_read_frame(file.get(), packet.get()) >= 0) {
        Picture picture = packet->stream_index == stream->index ? decoder.Decode(packet.get()) : nullptr;
        av_packet_unref(packet.get());
        if (picture) return picture;
    }
    return decoder.Decode(nullptr);
}

/// Reads picture formats that can only be recognised by the file's extension.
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

/// Replaces black pixels that are not transparent by a slightly lighter colour. Authors use a colour key to
/// make the black background of GIF and TIFF pictures transparent. Without this change, black parts of the
/// drawing would disappear, too.
void KeepDrawnBlack(FIBITMAP& picture) {
    for (int y = 0; y < picture.height; ++y) {
        uint8_t* at = picture.Row(y);
        for (int x = 0; x < picture.width; ++x, at += 4) {
            uint32_t pixel;
            std::memcpy(&pixel, at, sizeof(pixel));
            pixel = (pixel & 0xFF000000) | AvoidTransparentBlack(pixel, pixel >> 24);
            std::memcpy(at, &pixel, sizeof(pixel));
        }
    }
}

bool StartsWith(std::span<const uint8_t> bytes, std::string_view text) {
    return bytes.size() >= text.size() && std::memcmp(bytes.data(), text.data(), text.size()) == 0;
}

/// Returns the rotation stored in the Exif chunk of a WebP picture.
PictureTurn TurnOfWebP(std::span<const uint8_t> bytes) {
    constexpr size_t HeaderSize = 12, ChunkHeaderSize = 8;
    if (!StartsWith(bytes, "RIFF") || bytes.size() < HeaderSize || !StartsWith(bytes.subspan(8), "WEBP"))
        return {};
    bytes = bytes.subspan(HeaderSize);
    while (bytes.size() > ChunkHeaderSize) {
        uint32_t size;
        std::memcpy(&size, bytes.data() + 4, sizeof(size));
        const size_t whole = std::min<size_t>(bytes.size() - ChunkHeaderSize, size);
        if (StartsWith(bytes, "EXIF")) return PictureTurn::FromExif(bytes.subspan(ChunkHeaderSize, whole));
        bytes = bytes.subspan(std::min(bytes.size(), ChunkHeaderSize + whole + whole % 2));
    }
    return {};
}

Picture Turned(Picture picture, const PictureTurn& turn) {
    if (!picture || turn.LeavesPictureUnchanged()) return picture;
    const int width = turn.SwapsWidthAndHeight() ? picture->height : picture->width;
    const int height = turn.SwapsWidthAndHeight() ? picture->width : picture->height;
    auto turned = std::make_unique<FIBITMAP>(width, height, picture->bits);
    const int size = picture->bits / 8;
    for (int y = 0; y < picture->height; ++y) {
        const uint8_t* from = picture->Row(picture->height - 1 - y);
        const auto [start, step] = turn.LineInUprightPicture(y, picture->width, picture->height);
        for (int x = 0; x < picture->width; ++x, from += size) {
            const ptrdiff_t at = start + x * step;
            std::copy_n(from, size, turned->Row(height - 1 - int(at / width)) + at % width * size);
        }
    }
    return turned;
}

} // namespace

Picture ReadPicture(std::span<const uint8_t> bytes, const WString& extension, int least) {
    if (bytes.empty()) return nullptr;
    if (extension == "wbmp" || extension == "wbm") return ReadWirelessBitmap(bytes);
    av_log_set_level(AV_LOG_QUIET); // no messages from the library, because the caller reports errors
    const bool isTiff = IsTiff(bytes);
    PictureTurn turn = TurnOfWebP(bytes);
    Picture picture = isTiff ? ReadTiff(bytes, turn.tag) : nullptr;
    if (!picture) {
        const std::vector<uint8_t> unpacked = UnpackPhotoshop(bytes);
        picture = ReadByContents(unpacked.empty() ? bytes : unpacked, least);
    }
    if (!picture) picture = ReadByExtension(bytes, extension);
    if (picture && picture->bits == 32 && (isTiff || StartsWith(bytes, "GIF8"))) KeepDrawnBlack(*picture);
    return Turned(std::move(picture), turn);
}

} // namespace ambrel
