#include "platform/media/MediaTracks.h"

#include "platform/media/MediaInput.h"
#include "platform/media/MidiMusic.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <algorithm>
#include <cstring>
#include <limits>
#include <thread>
#include <utility>

namespace ambrel::platform {

namespace {

constexpr double NoTime = MediaTrack::NoTime;
/// Limit, in bytes, for packets that are read in advance. If more are waiting, they may be only one second
/// ahead instead of four. Searches for sound in the file also end after this size.
constexpr size_t MostWaiting = 32 << 20;

/// Returns the decoder for web films with transparent parts (VP8 or VP9 with an alpha channel). The usual
/// decoders ignore the transparency. Returns null for all other streams.
const AVCodec* FindSeeThroughDecoder(const AVStream& stream) {
    if (!av_dict_get(stream.metadata, "alpha_mode", nullptr, 0)) return nullptr;
    switch (stream.codecpar->codec_id) {
    case AV_CODEC_ID_VP8: return avcodec_find_decoder_by_name("libvpx");
    case AV_CODEC_ID_VP9: return avcodec_find_decoder_by_name("libvpx-vp9");
    default: return nullptr;
    }
}

int ReadMidi(void* midi, uint8_t* out, int wanted) {
    const int count = static_cast<MidiMusic*>(midi)->Read(out, wanted);
    return count > 0 ? count : AVERROR_EOF;
}

int64_t SeekMidi(void* opaque, int64_t offset, int whence) {
    MidiMusic& midi = *static_cast<MidiMusic*>(opaque);
    if (whence & AVSEEK_SIZE) return midi.Size();
    if ((whence & ~AVSEEK_FORCE) == SEEK_CUR) offset += midi.Position();
    if ((whence & ~AVSEEK_FORCE) == SEEK_END) offset += midi.Size();
    if (offset < 0 || offset > midi.Size()) return AVERROR(EINVAL);
    midi.Seek(offset);
    return offset;
}

} // namespace

void FreePacket::operator()(AVPacket* packet) const {
    av_packet_free(&packet);
}

MediaTrack::MediaTrack() : frame(av_frame_alloc()), seen(av_frame_alloc()) {}

MediaTrack::~MediaTrack() {
    av_frame_free(&frame);
    av_frame_free(&seen);
    avcodec_free_context(&codec);
}

bool MediaTrack::Open(AVFormatContext& format, int type) {
    const AVCodec* decoder = nullptr;
    const int index = av_find_best_stream(&format, static_cast<AVMediaType>(type), -1, -1, &decoder, 0);
    if (index < 0) return false;
    stream = format.streams[index];
    if (const AVCodec* seeThrough = FindSeeThroughDecoder(*stream)) decoder = seeThrough;
    codec = avcodec_alloc_context3(decoder);
    if (codec && avcodec_parameters_to_context(codec, stream->codecpar) >= 0) {
        codec->pkt_timebase = stream->time_base;
        codec->max_pixels = MostFilmPixels;
        codec->thread_count = std::clamp(static_cast<int>(std::thread::hardware_concurrency()), 1, 8);
        // If a film has fewer pictures per second than this, decode them one after the other. A decoder that
        // works on several pictures at a time would return them seconds too late.
        constexpr double slow = 5;
        const double rate = av_q2d(stream->avg_frame_rate);
        // Decode the pictures of Theora films one after the other, too. Otherwise, since FFmpeg 7, they are
        // in the wrong order after a seek.
        const bool isTheora = codec->codec_id == AV_CODEC_ID_THEORA;
        if (type == AVMEDIA_TYPE_AUDIO || isTheora || (rate > 0 && rate < slow))
            codec->thread_type = FF_THREAD_SLICE;
        if (avcodec_open2(codec, decoder, nullptr) >= 0) return true;
    }
    avcodec_free_context(&codec);
    return false;
}

void MediaTrack::Keep(PacketPtr packet) {
    packedBytes += static_cast<size_t>(packet->size);
    packets.push_back(std::move(packet));
}

void MediaTrack::RestartDecodingAt(double time) {
    if (!codec) return;
    avcodec_flush_buffers(codec);
    av_frame_unref(seen);
    packets.clear();
    packedBytes = 0;
    heldBack = 0;
    drained = false;
    skipUntil = time;
    next = NoTime;
}

double MediaTrack::Seconds(int64_t time) const {
    return static_cast<double>(time) * av_q2d(stream->time_base);
}

double MediaTrack::DecodedEndTime() const {
    return std::max(skipUntil, seen->data[0] ? seenFrom : next);
}

MediaTracks::~MediaTracks() {
    avformat_close_input(&format);
    if (midi_) {
        av_freep(&reader_->buffer);
        avio_context_free(&reader_);
    } else {
        avio_closep(&reader_);
    }
}

void MediaTracks::SetInterruptionFlag(const std::atomic<bool>& interrupted) {
    interrupted_ = &interrupted;
    if (midi_) midi_->SetInterruptionFlag(interrupted);
}

bool MediaTracks::OpenFile(const std::string& file) {
    if (avio_open(&reader_, ("file:" + file).c_str(), AVIO_FLAG_READ) < 0) return false;
    if (!OpenMediaInput(format, reader_, file.c_str())) return false;
    // Refuse text files. The library would accept them as films of terminal output.
    if (format->iformat == av_find_input_format("tty")) return false;
    FindStreams(*format);
    return format->nb_streams > 0;
}

bool MediaTracks::OpenMidi(const std::string& file, std::string& error) {
    midi_ = MidiMusic::Open(file, UsualSampleRate, error);
    if (!midi_) return false;
    constexpr int bufferSize = 16384;
    reader_ = avio_alloc_context(static_cast<uint8_t*>(av_malloc(bufferSize)), bufferSize, 0, midi_.get(),
                                 ReadMidi, nullptr, SeekMidi);
    format = avformat_alloc_context();
    format->pb = reader_;
    AVDictionary* layout = nullptr;
    av_dict_set(&layout, "sample_rate", std::to_string(UsualSampleRate).c_str(), 0);
    av_dict_set(&layout, "ch_layout", "stereo", 0);
    const int result = avformat_open_input(&format, nullptr, av_find_input_format("s16le"), &layout);
    av_dict_free(&layout);
    if (result < 0) return false;
    format->duration = midi_->Size() * AV_TIME_BASE / (int64_t{UsualSampleRate} * 4);
    return true;
}

void MediaTracks::StartDecodingAt(double pictureTime, double soundTime) {
    atEnd_ = false;
    picture.RestartDecodingAt(pictureTime);
    sound.RestartDecodingAt(soundTime);
    converter.Reset();
}

bool MediaTracks::SeekToTime(double time) {
    searchFrom_ = time;
    const auto target = static_cast<int64_t>((time + start) * AV_TIME_BASE);
    const auto go = [&] {
        return avformat_seek_file(format, -1, INT64_MIN, target, target, 0) >= 0 ||
               av_seek_frame(format, -1, target, AVSEEK_FLAG_BACKWARD) >= 0;
    };
    isSoundTimed = true;
    if (!go()) return false;
    if (std::strcmp(format->iformat->name, "ogg") != 0 || !picture || !sound) return true;
    isSoundTimed = FindTimedSoundPacket();
    return go();
}

/// Reads an Ogg file up to the next sound packet whose time is stored in the file. Needed after a seek,
/// because the library would otherwise give the next sound packet the time of the picture. Returns false if
/// there is no such packet nearby.
bool MediaTracks::FindTimedSoundPacket() {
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

bool MediaTracks::SeekToFileStart() {
    searchFrom_ = NoTime;
    isSoundTimed = true;
    const bool isStream = format->iformat->flags & (AVFMT_GENERIC_INDEX | AVFMT_TS_DISCONT);
    const auto goToStartOf = [this](const MediaTrack& track) {
        return track && av_seek_frame(format, track.stream->index, 0, AVSEEK_FLAG_BACKWARD) >= 0;
    };
    return (!isStream && (goToStartOf(sound) || goToStartOf(picture))) ||
           av_seek_frame(format, -1, 0, AVSEEK_FLAG_BYTE) >= 0;
}

bool MediaTracks::SeekFurtherBack(MediaTrack& track) {
    if (searchFrom_ == NoTime) return false;
    constexpr double usualBytes = 1 << 20; // bytes per second; used if the file does not state its data rate
    const double bytes = format->bit_rate > 0 ? static_cast<double>(format->bit_rate) / 8 : usualBytes;
    const double farthest = &track == &sound ? MostWaiting / bytes : std::numeric_limits<double>::infinity();
    const double before = track.skipUntil - searchFrom_;
    const double from = std::max(track.skipUntil - std::max(before * 2, 1.0), 0.0);
    if (before > farthest || (!(searchFrom_ > 0 && SeekToTime(from)) && !SeekToFileStart())) return false;
    if (&track == &picture) picture.firstNeeded = NoTime;
    StartDecodingAt(picture.DecodedEndTime(), sound.DecodedEndTime());
    return track.isSearching = true;
}

double MediaTracks::FindUnstoredDuration(int64_t fileSize) {
    // Formats with this flag store no times, so the whole file must be read to find its length. For other
    // formats, reading the end of the file is enough.
    const bool isPlain = format->iformat->flags & AVFMT_GENERIC_INDEX;
    for (int64_t tail = 4 << 20;; tail *= 8) {
        const bool isWhole = isPlain || tail >= fileSize;
        if (isWhole ? tail > 4 << 20 && !SeekToFileStart()
                    : av_seek_frame(format, -1, fileSize - tail, AVSEEK_FLAG_BYTE) < 0) {
            return 0;
        }
        const double length = MeasureDurationByReading();
        if (length > 0 || isWhole) return length;
    }
}

double MediaTracks::MeasureDurationByReading() {
    double end = 0;
    int count = 0;
    for (const PacketPtr packet(av_packet_alloc()); av_read_frame(format, packet.get()) >= 0; ++count) {
        const AVStream& stream = *format->streams[packet->stream_index];
        const double unit = av_q2d(stream.time_base);
        const double stated = packet->pts != AV_NOPTS_VALUE ? packet->pts * unit - start : end;
        end = std::max(end, stated + packet->duration * unit);
        av_packet_unref(packet.get());
    }
    return count > 1 ? end : 0; // a single picture has no length of its own
}

bool MediaTracks::IsAvi() const {
    return std::strcmp(format->iformat->name, "avi") == 0;
}

double MediaTracks::TimeOf(const MediaTrack& track, const AVPacket& packet) const {
    const int64_t time = packet.dts != AV_NOPTS_VALUE ? packet.dts : packet.pts;
    return time != AV_NOPTS_VALUE ? track.Seconds(time) - start : NoTime;
}

/// True if too many packets of the other track are waiting, because `track` has ended, begins later or has a
/// gap. If `track` contains the pictures, more packets are accepted, because the decoder may need them to
/// return the next picture.
bool MediaTracks::ArePacketsPilingUp(const MediaTrack& other, const MediaTrack& track) const {
    if (other.packets.empty()) return false;
    const bool isHeavy = other.packedBytes > MostWaiting;
    if (&track == &picture && (track.heldBack > 0 || track.next == NoTime) && !isHeavy) return false;
    const double farthest = isHeavy ? 1 : 4; // number of seconds by which the other track may be ahead
    const double reached = std::max({track.skipUntil, track.next, TimeOf(other, *other.packets.front())});
    return TimeOf(other, *other.packets.back()) > reached + farthest;
}

/// True if the packet must be decoded. False if decoding can begin later, at a packet nearer to the wanted
/// time.
bool MediaTracks::MustDecodePacket(MediaTrack& track, const AVPacket& packet) const {
    const double time = TimeOf(track, packet);
    if (time == NoTime || track.HasReadPackets()) return true;
    if (&track == &picture) {
        if (track.firstNeeded == NoTime) track.firstNeeded = time;
        return time >= track.firstNeeded;
    }
    return packet.duration <= 0 || time + track.Seconds(packet.duration) + SoundLead > track.skipUntil;
}

bool MediaTracks::ReadNextPacket(MediaTrack& track, bool* later) {
    MediaTrack& other = &track == &picture ? sound : picture;
    while (track.packets.empty()) {
        if (atEnd_ || IsInterrupted()) return false;
        if (later && ArePacketsPilingUp(other, track)) {
            *later = true;
            return false;
        }
        PacketPtr packet(av_packet_alloc());
        if (!packet || av_read_frame(format, packet.get()) < 0) {
            atEnd_ = true;
            return false;
        }
        if (track.stream->index == packet->stream_index) {
            if (MustDecodePacket(track, *packet)) track.Keep(std::move(packet));
        } else if (later && other && other.stream->index == packet->stream_index) {
            if (MustDecodePacket(other, *packet)) other.Keep(std::move(packet));
        }
    }
    return true;
}

bool MediaTracks::Decode(MediaTrack& track, bool* later) {
    if (!track) return false;
    for (;;) {
        if (IsInterrupted()) return false;
        const int result = avcodec_receive_frame(track.codec, track.frame);
        if (result >= 0) {
            track.heldBack = std::max(track.heldBack - 1, 0);
            return true;
        }
        if (result != AVERROR(EAGAIN) || track.drained) return false;
        if (ReadNextPacket(track, later)) {
            // Ignore errors. A damaged packet only affects its own pictures or samples.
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

} // namespace ambrel::platform
