/*
 * Turns a compressed sound file in memory into interleaved 16-bit samples by means of FFmpeg's
 * libraries. DecodeSound has the file opened through callbacks that read from memory, then sends
 * the packets of the best audio stream to the codec, and TakeFrames converts what comes out and
 * appends it. The rate and the number of channels stay those of the file. One Decoder owns the
 * libav objects and frees them on every way out.
 */
#include "platform/SoundDecoder.h"

#include "platform/LazyLibav.h"
#include "platform/MediaInput.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <cstring>

namespace ambrel::platform {

namespace {

// Bytes for one sample of one channel; must match AV_SAMPLE_FMT_S16 in MakeConverter.
constexpr int sampleSize = 2;

// Does not own the data, which must stay in place while decoding. Read and Seek both keep position
// at or below size, so that size - position can't wrap around.
struct MemoryFile {
    const uint8_t* data;
    size_t size;
    size_t position = 0;

    static int Read(void* opaque, uint8_t* out, int wanted) {
        MemoryFile& file = *static_cast<MemoryFile*>(opaque);
        const size_t count = std::min(static_cast<size_t>(wanted), file.size - file.position);
        // The end must be reported as an error code, as libavformat does not take 0 for it.
        if (count == 0) return AVERROR_EOF;
        std::memcpy(out, file.data + file.position, count);
        file.position += count;
        return static_cast<int>(count);
    }

    static int64_t Seek(void* opaque, int64_t offset, int whence) {
        MemoryFile& file = *static_cast<MemoryFile*>(opaque);
        // This asks only for the size and must not move the position.
        if (whence & AVSEEK_SIZE) return static_cast<int64_t>(file.size);
        if ((whence & ~AVSEEK_FORCE) == SEEK_CUR) offset += static_cast<int64_t>(file.position);
        if ((whence & ~AVSEEK_FORCE) == SEEK_END) offset += static_cast<int64_t>(file.size);
        // The very end is a valid position, from which the next Read reports the end of the file.
        if (offset < 0 || offset > static_cast<int64_t>(file.size)) return AVERROR(EINVAL);
        file.position = static_cast<size_t>(offset);
        return offset;
    }
};

/// Everything a decoding run holds.
struct Decoder {
    AVIOContext* io = nullptr;
    AVFormatContext* format = nullptr;
    AVCodecContext* codec = nullptr;
    SwrContext* converter = nullptr;
    AVPacket* packet = av_packet_alloc();
    AVFrame* frame = av_frame_alloc();

    // Also cleans up after an Open that stopped halfway, as what was not made is still null. The
    // format is closed before the io through which it reads. The buffer is taken from io, because
    // libavformat may have replaced the one it was given.
    ~Decoder() {
        av_frame_free(&frame);
        av_packet_free(&packet);
        swr_free(&converter);
        avcodec_free_context(&codec);
        avformat_close_input(&format);
        if (io) av_freep(&io->buffer);
        avio_context_free(&io);
    }

    bool Open(MemoryFile& file, int& stream) {
        constexpr int ioSize = 65536;
        io = avio_alloc_context(static_cast<uint8_t*>(av_malloc(ioSize)), ioSize, 0, &file, MemoryFile::Read,
                                nullptr, MemoryFile::Seek);
        if (!io || !OpenMediaInput(format, io, nullptr)) return false;
        if (avformat_find_stream_info(format, nullptr) < 0) return false;
        const AVCodec* decoder = nullptr;
        stream = av_find_best_stream(format, AVMEDIA_TYPE_AUDIO, -1, -1, &decoder, 0);
        if (stream < 0) return false;
        codec = avcodec_alloc_context3(decoder);
        return codec && avcodec_parameters_to_context(codec, format->streams[stream]->codecpar) >= 0 &&
               avcodec_open2(codec, decoder, nullptr) >= 0 && codec->ch_layout.nb_channels > 0 &&
               codec->sample_rate > 0;
    }

    bool MakeConverter() {
        AVChannelLayout layout{};
        av_channel_layout_default(&layout, codec->ch_layout.nb_channels);
        // Some files tell only how many channels there are. The usual layout for that number then
        // stands in, since the converter needs to know which channel is which.
        AVChannelLayout& from = codec->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC ? layout : codec->ch_layout;
        const bool made =
            swr_alloc_set_opts2(&converter, &layout, AV_SAMPLE_FMT_S16, codec->sample_rate, &from,
                                codec->sample_fmt, codec->sample_rate, 0, nullptr) >= 0 &&
            swr_init(converter) >= 0;
        av_channel_layout_uninit(&layout);
        return made;
    }

    void TakeFrames(PcmSound& sound) {
        while (avcodec_receive_frame(codec, frame) >= 0) {
            const size_t start = sound.data.size();
            // Space for a whole frame and a little more, cut afterwards to what was written: 1024
            // stereo samples get 1088 * 2 * 2 = 4352 bytes, of which 4096 remain.
            const size_t room = static_cast<size_t>(frame->nb_samples) + 64;
            sound.data.resize(start + room * sound.channels * sampleSize);
            uint8_t* out = sound.data.data() + start;
            const int count =
                swr_convert(converter, &out, static_cast<int>(room),
                            const_cast<const uint8_t**>(frame->extended_data), frame->nb_samples);
            // A failed conversion gives a negative count and adds nothing; the sound before it is
            // kept.
            sound.data.resize(start + static_cast<size_t>(std::max(count, 0)) * sound.channels * sampleSize);
        }
    }
};

} // namespace

bool DecodeSound(const uint8_t* data, size_t size, PcmSound& sound) {
    if (!HasLibav()) return false;
    av_log_set_level(AV_LOG_QUIET);
    MemoryFile file{data, size};
    // Declared after the file, so it is destroyed first: its io points to the file.
    Decoder decoder;
    int stream = 0;
    if (!decoder.Open(file, stream) || !decoder.MakeConverter()) return false;
    sound.channels = static_cast<uint32_t>(decoder.codec->ch_layout.nb_channels);
    sound.sampleRate = static_cast<uint32_t>(decoder.codec->sample_rate);
    sound.bitsPerSample = sampleSize * 8;
    sound.data.clear();
    while (av_read_frame(decoder.format, decoder.packet) >= 0) {
        // A packet that the codec refuses is left out, and decoding goes on with the next.
        if (decoder.packet->stream_index == stream &&
            avcodec_send_packet(decoder.codec, decoder.packet) >= 0) {
            decoder.TakeFrames(sound);
        }
        av_packet_unref(decoder.packet);
    }
    // An empty packet makes the codec give out the frames that it still holds back, without which
    // the end could be missing.
    if (avcodec_send_packet(decoder.codec, nullptr) >= 0) decoder.TakeFrames(sound);
    return !sound.data.empty();
}

} // namespace ambrel::platform
