#include "platform/MediaDecoder.h"

#include "platform/LazyLibav.h"
#include "platform/MediaInput.h"
#include "platform/MidiMusic.h"
#include "platform/SoundConverter.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/imgutils.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cmath>
#include <cstring>
#include <deque>
#include <filesystem>
#include <limits>
#include <thread>
#include <utility>

namespace ambrel::platform {

namespace {

constexpr double noTime = -1;
constexpr int UsualRate = 44100;
constexpr size_t MostWaiting = 32 << 20; ///< bytes of one track that are read while the other one is wanted

struct FreePacket {
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
};
using PacketPtr = std::unique_ptr<AVPacket, FreePacket>;

/// Older versions of the libraries call it otherwise.
template <class Frame>
int64_t DurationOf(const Frame& frame) {
    if constexpr (requires { frame.duration; })
        return frame.duration;
    else
        return frame.pkt_duration;
}

/// Some films of the web are see-through: a second film inside tells how much. The library's own decoders
/// leave it out. Null for all others.
const AVCodec* FindSeeThroughDecoder(const AVStream& stream) {
    if (!av_dict_get(stream.metadata, "alpha_mode", nullptr, 0)) return nullptr;
    switch (stream.codecpar->codec_id) {
    case AV_CODEC_ID_VP8: return avcodec_find_decoder_by_name("libvpx");
    case AV_CODEC_ID_VP9: return avcodec_find_decoder_by_name("libvpx-vp9");
    default: return nullptr;
    }
}

/// One stream of the file with its decoder, and the packets that were read while the other one was wanted.
struct Track {
    AVStream* stream = nullptr;
    AVCodecContext* codec = nullptr;
    AVFrame* frame = av_frame_alloc();
    AVFrame* seen = av_frame_alloc(); ///< the picture before it: the next one's time is its end
    double seenFrom = 0;
    std::deque<PacketPtr> packets;
    size_t packedBytes = 0;      ///< of the packets
    int heldBack = 0;            ///< packets of which the decoder has given nothing yet
    bool drained = false;        ///< the decoder knows that nothing follows
    double skipUntil = 0;        ///< what ends before this time was only needed for decoding
    double next = noTime;        ///< the end of what was read last
    bool isSearching = false;    ///< nothing has been found since the last Seek
    double firstNeeded = noTime; ///< of pictures: where decoding begins

    ~Track() {
        av_frame_free(&frame);
        av_frame_free(&seen);
        avcodec_free_context(&codec);
    }

    explicit operator bool() const { return codec != nullptr; }

    bool Open(AVFormatContext& format, AVMediaType type) {
        const AVCodec* decoder = nullptr;
        const int index = av_find_best_stream(&format, type, -1, -1, &decoder, 0);
        if (index < 0) return false;
        stream = format.streams[index];
        if (const AVCodec* seeThrough = FindSeeThroughDecoder(*stream)) decoder = seeThrough;
        codec = avcodec_alloc_context3(decoder);
        if (codec && avcodec_parameters_to_context(codec, stream->codecpar) >= 0) {
            codec->pkt_timebase = stream->time_base;
            codec->max_pixels = MostFilmPixels;
            codec->thread_count = std::clamp(static_cast<int>(std::thread::hardware_concurrency()), 1, 8);
            // Threads that work on a picture each hold them back: for seconds where these follow slowly.
            constexpr double slow = 5; // pictures a second
            const double rate = av_q2d(stream->avg_frame_rate);
            // Theirs of Theora mix up the pictures after a jump, since FFmpeg 7.
            const bool isTheora = codec->codec_id == AV_CODEC_ID_THEORA;
            if (type == AVMEDIA_TYPE_AUDIO || isTheora || (rate > 0 && rate < slow))
                codec->thread_type = FF_THREAD_SLICE;
            if (avcodec_open2(codec, decoder, nullptr) >= 0) return true;
        }
        avcodec_free_context(&codec);
        return false;
    }

    void Keep(PacketPtr packet) {
        packedBytes += static_cast<size_t>(packet->size);
        packets.push_back(std::move(packet));
    }

    void Flush(double time) {
        if (!codec) return;
        avcodec_flush_buffers(codec);
        av_frame_unref(seen);
        packets.clear();
        packedBytes = 0;
        heldBack = 0;
        drained = false;
        skipUntil = time;
        next = noTime;
    }

    double Seconds(int64_t time) const { return static_cast<double>(time) * av_q2d(stream->time_base); }
    /// Something was found since the last Flush.
    bool HasBegun() const { return next != noTime || heldBack > 0 || !packets.empty(); }
    /// What has been given need not be decoded again.
    double Reached() const { return std::max(skipUntil, seen->data[0] ? seenFrom : next); }
};

/// Cameras store their pictures as the sensor lies, and say how to turn them.
struct Turn {
    // Each is -1, 0 or 1: how far a step right or down in the turned picture leads in the stored one.
    int xByRight = 1, xByDown = 0;
    int yByRight = 0, yByDown = 1;

    Turn() = default;
    explicit Turn(const AVStream& stream) {
        for (int i = 0; i < stream.nb_side_data; ++i) {
            const AVPacketSideData& data = stream.side_data[i];
            int32_t matrix[9];
            if (data.type != AV_PKT_DATA_DISPLAYMATRIX || data.size < sizeof(matrix)) continue;
            std::memcpy(matrix, data.data, sizeof(matrix));
            const auto sign = [](int32_t value) { return (value > 0) - (value < 0); };
            const int a = sign(matrix[0]), b = sign(matrix[1]), c = sign(matrix[3]), d = sign(matrix[4]);
            const bool isQuarter = (a && d && !b && !c) || (b && c && !a && !d);
            if (isQuarter) xByRight = a, xByDown = b, yByRight = c, yByDown = d;
        }
    }

    bool IsNone() const { return xByRight == 1 && yByDown == 1; }
    bool IsSideways() const { return xByRight == 0; }

    void Apply(const std::vector<uint8_t>& from, int width, int height, MediaFrame& to) const {
        to.pixels.resize(from.size());
        const auto* source = reinterpret_cast<const uint32_t*>(from.data());
        auto* out = reinterpret_cast<uint32_t*>(to.pixels.data());
        const int firstX = xByRight + xByDown < 0 ? width - 1 : 0;
        const int firstY = yByRight + yByDown < 0 ? height - 1 : 0;
        const ptrdiff_t right = xByRight + ptrdiff_t{yByRight} * width;
        for (int y = 0; y < to.height; ++y) {
            const uint32_t* pixel = source + (firstY + ptrdiff_t{y} * yByDown) * width + firstX + y * xByDown;
            for (int x = 0; x < to.width; ++x) *out++ = pixel[x * right];
        }
    }
};

/// Films that do not say it: those of high definition mix their colours in another way than the rest.
int ColoursOf(const AVFrame& picture) {
    constexpr int highDefinition = 720;
    if (picture.colorspace != AVCOL_SPC_UNSPECIFIED) return picture.colorspace;
    return picture.height >= highDefinition ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
}

struct Tracks {
    std::unique_ptr<MidiMusic> midi;
    AVIOContext* reader = nullptr;
    AVFormatContext* format = nullptr;
    Track picture;
    Track sound;
    SwsContext* scaler = nullptr;
    Turn turn;
    std::vector<uint8_t> lying; ///< a picture before it is turned
    SoundConverter converter;
    double start = 0;         ///< files may count from any time
    double widening = 1;      ///< of pictures whose pixels are no squares
    double searchFrom = 0;    ///< where in the film reading began after the last Seek
    bool isSoundTimed = true; ///< from there on
    bool atEnd = false;
    const std::atomic<bool>* interrupted = nullptr; ///< once there is somebody who may do so

    ~Tracks() {
        sws_freeContext(scaler);
        avformat_close_input(&format);
        if (midi) {
            av_freep(&reader->buffer);
            avio_context_free(&reader);
        } else {
            avio_closep(&reader);
        }
    }

    bool OpenFile(const std::string& file) {
        if (avio_open(&reader, ("file:" + file).c_str(), AVIO_FLAG_READ) < 0) return false;
        if (!OpenMediaInput(format, reader, file.c_str())) return false;
        // The library would film any text, letter by letter.
        if (format->iformat == av_find_input_format("tty")) return false;
        FindStreams(*format);
        return format->nb_streams > 0;
    }

    /// MIDI music is read as the plain sound that it makes.
    bool OpenMidi(const std::string& file, std::string& error) {
        midi = MidiMusic::Open(file, UsualRate, error);
        if (!midi) return false;
        constexpr int bufferSize = 16384;
        reader = avio_alloc_context(static_cast<uint8_t*>(av_malloc(bufferSize)), bufferSize, 0, midi.get(),
                                    ReadMidi, nullptr, SeekMidi);
        format = avformat_alloc_context();
        format->pb = reader;
        AVDictionary* layout = nullptr;
        av_dict_set(&layout, "sample_rate", std::to_string(UsualRate).c_str(), 0);
        av_dict_set(&layout, "ch_layout", "stereo", 0);
        const int result = avformat_open_input(&format, nullptr, av_find_input_format("s16le"), &layout);
        av_dict_free(&layout);
        if (result < 0) return false;
        format->duration = midi->Size() * AV_TIME_BASE / (int64_t{UsualRate} * 4);
        return true;
    }

    static int ReadMidi(void* midi, uint8_t* out, int wanted) {
        const int count = static_cast<MidiMusic*>(midi)->Read(out, wanted);
        return count > 0 ? count : AVERROR_EOF;
    }

    static int64_t SeekMidi(void* opaque, int64_t offset, int whence) {
        MidiMusic& midi = *static_cast<MidiMusic*>(opaque);
        if (whence & AVSEEK_SIZE) return midi.Size();
        if ((whence & ~AVSEEK_FORCE) == SEEK_CUR) offset += midi.Position();
        if ((whence & ~AVSEEK_FORCE) == SEEK_END) offset += midi.Size();
        if (offset < 0 || offset > midi.Size()) return AVERROR(EINVAL);
        midi.Seek(offset);
        return offset;
    }

    /// Nothing is known of what was read before.
    void BeginAt(double pictureTime, double soundTime) {
        atEnd = false;
        picture.Flush(pictureTime);
        sound.Flush(soundTime);
        converter.Reset();
    }

    /// Some packet before this time is the next one.
    bool GoTo(double time) {
        searchFrom = time;
        const auto target = static_cast<int64_t>((time + start) * AV_TIME_BASE);
        const auto go = [&] {
            return avformat_seek_file(format, -1, INT64_MIN, target, target, 0) >= 0 ||
                   av_seek_frame(format, -1, target, AVSEEK_FLAG_BACKWARD) >= 0;
        };
        isSoundTimed = true;
        if (!go()) return false;
        if (std::strcmp(format->iformat->name, "ogg") != 0 || !picture || !sound) return true;
        isSoundTimed = FindTimeOfSound();
        return go();
    }

    /// After a jump, these files leave open when the last piece of their sound begins, which may be a second
    /// long. The library would give it the time of the picture that it went to.
    bool FindTimeOfSound() {
        const PacketPtr packet(av_packet_alloc());
        bool isFound = false;
        format->flags |= AVFMT_FLAG_NOFILLIN;
        for (size_t bytes = 0; !isFound && bytes < MostWaiting && av_read_frame(format, packet.get()) >= 0;) {
            bytes += static_cast<size_t>(packet->size);
            isFound = packet->stream_index == sound.stream->index && packet->pts != AV_NOPTS_VALUE;
            av_packet_unref(packet.get());
        }
        format->flags &= ~AVFMT_FLAG_NOFILLIN;
        return isFound;
    }

    /// These count what they read instead of noting times.
    bool IsAvi() const { return std::strcmp(format->iformat->name, "avi") == 0; }

    /// Files whose bytes make sense from any place on are read from the first one. In others it leads
    /// nowhere.
    bool GoToFileStart() {
        searchFrom = noTime;
        isSoundTimed = true;
        const bool isStream = format->iformat->flags & (AVFMT_GENERIC_INDEX | AVFMT_TS_DISCONT);
        const auto goToStartOf = [this](const Track& track) {
            return track && av_seek_frame(format, track.stream->index, 0, AVSEEK_FLAG_BACKWARD) >= 0;
        };
        return (!isStream && (goToStartOf(sound) || goToStartOf(picture))) ||
               av_seek_frame(format, -1, 0, AVSEEK_FLAG_BYTE) >= 0;
    }

    /// Some files lead to a packet from which no picture can be decoded before the wanted moment, or to one
    /// far behind the sound of that moment. Then reading begins earlier: 1, 2, 4 seconds before, and so on.
    /// There may be no sound, so this is worth less.
    bool SearchEarlier(Track& track) {
        if (searchFrom == noTime) return false;
        constexpr double usualBytes = 1 << 20; // a second
        const double bytes = format->bit_rate > 0 ? static_cast<double>(format->bit_rate) / 8 : usualBytes;
        const double farthest =
            &track == &sound ? MostWaiting / bytes : std::numeric_limits<double>::infinity();
        const double before = track.skipUntil - searchFrom;
        const double from = std::max(track.skipUntil - std::max(before * 2, 1.0), 0.0);
        if (before > farthest || (!(searchFrom > 0 && GoTo(from)) && !GoToFileStart())) return false;
        if (&track == &picture) picture.firstNeeded = noTime;
        BeginAt(picture.Reached(), sound.Reached());
        return track.isSearching = true;
    }

    /// In seconds, for files that do not state it.
    double ReadLength(int64_t fileSize) {
        // Without times of its own, a file has to be counted through.
        const bool isPlain = format->iformat->flags & AVFMT_GENERIC_INDEX;
        for (int64_t tail = 4 << 20;; tail *= 8) {
            const bool isWhole = isPlain || tail >= fileSize;
            if (isWhole ? tail > 4 << 20 && !GoToFileStart()
                        : av_seek_frame(format, -1, fileSize - tail, AVSEEK_FLAG_BYTE) < 0) {
                return 0;
            }
            const double length = ReadToEnd();
            if (length > 0 || isWhole) return length;
        }
    }

    double ReadToEnd() {
        double end = 0;
        int count = 0;
        for (const PacketPtr packet(av_packet_alloc()); av_read_frame(format, packet.get()) >= 0; ++count) {
            const AVStream& stream = *format->streams[packet->stream_index];
            const double unit = av_q2d(stream.time_base);
            const double stated = packet->pts != AV_NOPTS_VALUE ? packet->pts * unit - start : end;
            end = std::max(end, stated + packet->duration * unit);
            av_packet_unref(packet.get());
        }
        return count > 1 ? end : 0; // a single picture lasts as long as one likes
    }

    double TimeOf(const Track& track, const AVPacket& packet) const {
        const int64_t time = packet.dts != AV_NOPTS_VALUE ? packet.dts : packet.pts;
        return time != AV_NOPTS_VALUE ? track.Seconds(time) - start : noTime;
    }

    /// The track ended early, begins late or has a hole, and meanwhile the other one piles up. Pictures are
    /// worth more patience: their decoder may hold some back until it gets others.
    bool IsFarAhead(const Track& other, const Track& track) const {
        if (other.packets.empty()) return false;
        const bool isHeavy = other.packedBytes > MostWaiting;
        if (&track == &picture && (track.heldBack > 0 || track.next == noTime) && !isHeavy) return false;
        const double farthest = isHeavy ? 1 : 4; // seconds
        const double reached = std::max({track.skipUntil, track.next, TimeOf(other, *other.packets.front())});
        return TimeOf(other, *other.packets.back()) > reached + farthest;
    }

    /// Reading may begin earlier than a track needs it, for the sake of the other one.
    bool IsNeeded(Track& track, const AVPacket& packet) const {
        const double time = TimeOf(track, packet);
        if (time == noTime || track.HasBegun()) return true;
        if (&track == &picture) {
            if (track.firstNeeded == noTime) track.firstNeeded = time;
            return time >= track.firstNeeded;
        }
        // Sound takes only a little of what comes before it to be decoded.
        constexpr double lead = 1;
        return packet.duration <= 0 || time + track.Seconds(packet.duration) + lead > track.skipUntil;
    }

    bool IsInterrupted() const { return interrupted && *interrupted; }

    /// Reads until the track has a packet. False at the end of the file, or when `later` is set. Without
    /// `later`, only this track is wanted.
    bool Fetch(Track& track, bool* later) {
        Track& other = &track == &picture ? sound : picture;
        while (track.packets.empty()) {
            if (atEnd || IsInterrupted()) return false;
            if (later && IsFarAhead(other, track)) {
                *later = true;
                return false;
            }
            PacketPtr packet(av_packet_alloc());
            if (!packet || av_read_frame(format, packet.get()) < 0) {
                atEnd = true;
                return false;
            }
            if (track.stream->index == packet->stream_index) {
                if (IsNeeded(track, *packet)) track.Keep(std::move(packet));
            } else if (later && other && other.stream->index == packet->stream_index) {
                if (IsNeeded(other, *packet)) other.Keep(std::move(packet));
            }
        }
        return true;
    }

    /// Puts the next decoded frame into track.frame; false at the end of the track, or when `later` is set.
    bool Decode(Track& track, bool* later) {
        if (!track) return false;
        for (;;) {
            if (IsInterrupted()) return false;
            const int result = avcodec_receive_frame(track.codec, track.frame);
            if (result >= 0) {
                track.heldBack = std::max(track.heldBack - 1, 0);
                return true;
            }
            if (result != AVERROR(EAGAIN) || track.drained) return false;
            if (Fetch(track, later)) {
                // A broken packet costs its own frames only.
                if (avcodec_send_packet(track.codec, track.packets.front().get()) >= 0) ++track.heldBack;
                track.packedBytes -= static_cast<size_t>(track.packets.front()->size);
                track.packets.pop_front();
            } else if (later && *later) {
                return false;
            } else {
                avcodec_send_packet(track.codec, nullptr);
                track.drained = true;
            }
        }
    }

    /// The film's pixels are of this shape. Senseless ones count as squares.
    void SetPixelShape(AVRational shape) {
        const double proportion = shape.den > 0 ? av_q2d(shape) : 0;
        widening = proportion > 0.1 && proportion < 10 ? proportion : 1;
    }
    int Widened(int width, int height) const {
        const double wide = std::max(width * widening, 1.0);
        return wide * height > MostFilmPixels ? width : static_cast<int>(std::lround(wide));
    }

    bool Convert(const AVFrame& in, MediaFrame& out) {
        const int width = Widened(in.width, in.height);
        scaler = sws_getCachedContext(
            scaler, in.width, in.height, static_cast<AVPixelFormat>(in.format), width, in.height,
            AV_PIX_FMT_BGRA, width == in.width ? SWS_POINT : SWS_BILINEAR, nullptr, nullptr, nullptr);
        if (!scaler) return false;
        if (in.colorspace != AVCOL_SPC_RGB) {
            sws_setColorspaceDetails(scaler, sws_getCoefficients(ColoursOf(in)),
                                     in.color_range == AVCOL_RANGE_JPEG, sws_getCoefficients(SWS_CS_DEFAULT),
                                     0, 0, 1 << 16, 1 << 16);
        }
        std::vector<uint8_t>& pixels = turn.IsNone() ? out.pixels : lying;
        // Whole groups of pixels are written, so the last row needs room behind it.
        constexpr size_t overhang = 64;
        const size_t size = static_cast<size_t>(width) * in.height * 4;
        pixels.resize(size + overhang);
        uint8_t* const rows[] = {pixels.data()};
        const int pitches[] = {width * 4};
        if (sws_scale(scaler, in.data, in.linesize, 0, in.height, rows, pitches) != in.height) return false;
        pixels.resize(size);
        out.width = turn.IsSideways() ? in.height : width;
        out.height = turn.IsSideways() ? width : in.height;
        if (!turn.IsNone()) turn.Apply(lying, width, in.height, out);
        return true;
    }
};

/// What the file holds of this type without a decoder for it. Empty where nothing is left out but covers.
std::string NameUnknown(const AVFormatContext& format, AVMediaType type) {
    for (unsigned i = 0; i < format.nb_streams; ++i) {
        const AVStream& stream = *format.streams[i];
        const AVCodecID kind = stream.codecpar->codec_id;
        const bool counts =
            stream.codecpar->codec_type == type && !(stream.disposition & AV_DISPOSITION_ATTACHED_PIC);
        if (counts && !avcodec_find_decoder(kind))
            return kind == AV_CODEC_ID_NONE ? "of an unknown kind" : avcodec_get_name(kind);
    }
    return {};
}

/// Decodes whatever the libav family knows.
class FilmDecoder : public MediaDecoder {
public:
    explicit FilmDecoder(std::unique_ptr<Tracks> tracks) : tracks_(std::move(tracks)) {
        tracks_->interrupted = &interrupted_;
        if (tracks_->midi) tracks_->midi->HearInterruption(interrupted_);
        Describe();
    }
    /// A length that the library guesses from the first seconds is as good as none.
    void FindLength(const std::string& file);

    bool NextPicture(MediaFrame& frame, bool* later) override;
    bool NextSound(MediaSound& sound, bool* later) override;
    bool Seek(double time) override;
    bool NearbyPicture(MediaFrame& frame) override;

private:
    void Describe();
    /// Seconds between two pictures, as far as the file tells.
    double UsualDuration() const { return info_.frameRate > 0 ? 1 / info_.frameRate : 0.04; }
    double TimeOfPicture() const;
    bool TakeSeenPicture(MediaFrame& frame, double end);

    std::unique_ptr<Tracks> tracks_;
};

} // namespace

std::unique_ptr<MediaDecoder> MediaDecoder::Open(const std::string& file, std::string& error) {
    if (!HasLibav()) {
        error = "FFmpeg is not installed.";
        return nullptr;
    }
    av_log_set_level(AV_LOG_QUIET);
    auto tracks = std::make_unique<Tracks>();
    std::error_code ignored;
    const bool isFile = std::filesystem::is_regular_file(file, ignored); // a pipe would wait for ever
    if (isFile && MidiMusic::IsMidi(file)) {
        if (!tracks->OpenMidi(file, error)) return nullptr;
    } else if (!isFile || !tracks->OpenFile(file)) {
        error = "The file cannot be read, or holds neither film nor sound.";
        return nullptr;
    }
    const bool picture = tracks->picture.Open(*tracks->format, AVMEDIA_TYPE_VIDEO);
    // The sound alone would pass for a piece of music.
    if (const std::string unknown = picture ? "" : NameUnknown(*tracks->format, AVMEDIA_TYPE_VIDEO);
        !unknown.empty()) {
        error = "There is no decoder for its pictures: " + unknown + ".";
        return nullptr;
    }
    const bool sound = tracks->sound.Open(*tracks->format, AVMEDIA_TYPE_AUDIO);
    if (!picture && !sound) {
        error = "There is no decoder for what the file holds.";
        return nullptr;
    }
    if (tracks->format->start_time != AV_NOPTS_VALUE) {
        tracks->start = static_cast<double>(tracks->format->start_time) / AV_TIME_BASE;
    }
    auto decoder = std::make_unique<FilmDecoder>(std::move(tracks));
    decoder->FindLength(file);
    return decoder;
}

void FilmDecoder::FindLength(const std::string& file) {
    const AVFormatContext& format = *tracks_->format;
    const bool isStated =
        format.duration > 0 && format.duration_estimation_method != AVFMT_DURATION_FROM_BITRATE;
    if (isStated || tracks_->midi || !info_.canSeek) return;
    std::error_code error;
    const auto size = static_cast<int64_t>(std::filesystem::file_size(file, error));
    Tracks reader;
    reader.start = tracks_->start;
    if (!error && reader.OpenFile(file)) info_.duration = reader.ReadLength(size);
}

void FilmDecoder::Describe() {
    const AVFormatContext& format = *tracks_->format;
    const Track& picture = tracks_->picture;
    // The cover of a piece of music is no film.
    const bool film = picture && !(picture.stream->disposition & AV_DISPOSITION_ATTACHED_PIC);
    info_.hasPicture = film && picture.codec->width > 0 && picture.codec->height > 0;
    if (info_.hasPicture) {
        tracks_->turn = Turn(*picture.stream);
        tracks_->SetPixelShape(av_guess_sample_aspect_ratio(tracks_->format, picture.stream, nullptr));
    }
    info_.hasSound = static_cast<bool>(tracks_->sound);
    if (info_.hasPicture && !info_.hasSound) info_.unknownSound = NameUnknown(format, AVMEDIA_TYPE_AUDIO);
    const int rate = info_.hasSound ? tracks_->sound.codec->sample_rate : 0;
    info_.sampleRate = rate >= SoundConverter::LowestRate && rate <= MostSampleRate ? rate : UsualRate;
    info_.canSeek = !(format.ctx_flags & AVFMTCTX_UNSEEKABLE);
    if (format.duration > 0) info_.duration = static_cast<double>(format.duration) / AV_TIME_BASE;
    if (info_.hasPicture) {
        info_.width = tracks_->Widened(picture.codec->width, picture.codec->height);
        info_.height = picture.codec->height;
        if (tracks_->turn.IsSideways()) std::swap(info_.width, info_.height);
        info_.frameRate = av_q2d(av_guess_frame_rate(tracks_->format, picture.stream, nullptr));
    }
    const Track& main = info_.hasPicture ? picture : tracks_->sound;
    if (main && main.codec->codec->long_name) info_.codec = main.codec->codec->long_name;
}

double FilmDecoder::TimeOfPicture() const {
    const Track& track = tracks_->picture;
    const AVFrame& decoded = *track.frame;
    if (decoded.best_effort_timestamp == AV_NOPTS_VALUE) return std::max(track.next, 0.0);
    const double time = track.Seconds(decoded.best_effort_timestamp) - tracks_->start;
    // Counted in the order of decoding, they are late by as many pictures as wait for others.
    return tracks_->IsAvi() ? time - track.codec->has_b_frames * UsualDuration() : time;
}

bool FilmDecoder::NextPicture(MediaFrame& frame, bool* later) {
    if (!info_.hasPicture) return false;
    Track& track = tracks_->picture;
    const bool hasStart = track.stream->start_time != AV_NOPTS_VALUE;
    const double filmStart = hasStart ? track.Seconds(track.stream->start_time) - tracks_->start : 0;
    constexpr double rounding = 0.001;
    for (;;) {
        while (tracks_->Decode(track, later)) {
            const double time = TimeOfPicture();
            const bool isLate = time > std::max(track.skipUntil, filmStart) + rounding;
            if (std::exchange(track.isSearching, false) && isLate && tracks_->SearchEarlier(track)) continue;
            const bool isSeen = track.seen->data[0] && time > track.skipUntil + rounding;
            const bool isReady = isSeen && TakeSeenPicture(frame, time);
            av_frame_unref(track.seen);
            av_frame_move_ref(track.seen, track.frame);
            track.seenFrom = time;
            track.next = time + UsualDuration();
            if (isReady) return true;
        }
        if (interrupted_) return false;
        if (track.isSearching && tracks_->SearchEarlier(track)) {
            if (later) *later = false;
            continue;
        }
        break;
    }
    // Nothing follows, or not soon.
    if (!track.seen->data[0]) return false;
    const int64_t stated = DurationOf(*track.seen);
    const bool isReady =
        TakeSeenPicture(frame, track.seenFrom + (stated > 0 ? track.Seconds(stated) : UsualDuration()));
    av_frame_unref(track.seen);
    if (later && isReady) *later = false;
    return isReady;
}

bool FilmDecoder::TakeSeenPicture(MediaFrame& frame, double end) {
    const Track& track = tracks_->picture;
    frame.time = track.seenFrom;
    frame.duration = end - track.seenFrom;
    return tracks_->Convert(*track.seen, frame);
}

bool FilmDecoder::NextSound(MediaSound& sound, bool* later) {
    Track& track = tracks_->sound;
    if (!track) return false;
    const double soundStart = track.stream->start_time == AV_NOPTS_VALUE
                                  ? 0
                                  : track.Seconds(track.stream->start_time) - tracks_->start;
    for (;;) {
        sound.samples.clear();
        // Stated times are rounded: sound is counted on, except over a hole.
        constexpr double rounding = 0.1;
        const bool isFirst = track.next == noTime;
        double time = isFirst ? 0 : track.next;
        if (tracks_->Decode(track, later)) {
            if (const int64_t stated = track.frame->best_effort_timestamp; stated != AV_NOPTS_VALUE) {
                const double statedTime = track.Seconds(stated) - tracks_->start;
                const bool isLate =
                    info_.hasPicture &&
                    (!tracks_->isSoundTimed || statedTime > std::max(track.skipUntil, soundStart) + rounding);
                if (std::exchange(track.isSearching, false) && isLate && tracks_->SearchEarlier(track))
                    continue;
                const bool afterHole = statedTime > time + rounding && statedTime < info_.duration;
                if (isFirst || afterHole) time = statedTime;
            }
            if (!tracks_->converter.Convert(*track.frame, info_.sampleRate, sound.samples)) continue;
        } else {
            if (interrupted_) return false;
            if (std::exchange(track.isSearching, false) && info_.hasPicture &&
                tracks_->SearchEarlier(track)) {
                if (later) *later = false;
                continue;
            }
            if (!track.drained) return false;
            tracks_->converter.Finish(sound.samples);
            if (sound.samples.empty()) return false;
        }
        sound.time = time;
        track.next = time + static_cast<double>(sound.samples.size()) / info_.sampleRate;
        const auto surplus = std::llround((track.skipUntil - time) * info_.sampleRate);
        if (sound.samples.empty() || surplus >= static_cast<int64_t>(sound.samples.size())) continue;
        if (surplus > 0) {
            sound.samples.erase(sound.samples.begin(), sound.samples.begin() + surplus);
            sound.time = track.skipUntil;
        }
        return true;
    }
}

/// Usually the first packet holds a whole picture. A decoder that works on several at a time gives it at once
/// only when nothing seems to follow.
bool FilmDecoder::NearbyPicture(MediaFrame& frame) {
    Track& track = tracks_->picture;
    bool later = false;
    if (!info_.hasPicture || !tracks_->Fetch(track, &later)) return false;
    avcodec_send_packet(track.codec, track.packets.front().get());
    avcodec_send_packet(track.codec, nullptr);
    const bool found =
        avcodec_receive_frame(track.codec, track.frame) >= 0 && tracks_->Convert(*track.frame, frame);
    Seek(track.skipUntil);
    return found;
}

bool FilmDecoder::Seek(double time) {
    time = std::max(time, 0.0);
    // Sound takes some of what comes before it to be decoded, also before the start. Films begin earlier
    // anyway.
    constexpr double Lead = 0.1;
    const double from = info_.hasPicture ? time : time - Lead;
    if (!tracks_->GoTo(from) && !tracks_->GoTo(time) && !tracks_->GoToFileStart()) return false;
    tracks_->picture.firstNeeded = noTime;
    tracks_->BeginAt(time, time);
    tracks_->picture.isSearching = tracks_->sound.isSearching = true;
    return true;
}

} // namespace ambrel::platform
