#include "platform/media/MediaDecoder.h"

#include "platform/media/LazyLibav.h"
#include "platform/media/MediaInput.h"
#include "platform/media/MediaTracks.h"
#include "platform/media/MidiMusic.h"
#include "platform/media/PictureConverter.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <utility>

namespace ambrel::platform {

namespace {

/// Returns the duration of a frame. Older versions of the libav libraries have another name for this value.
template <class Frame>
int64_t DurationOf(const Frame& frame) {
    if constexpr (requires { frame.duration; })
        return frame.duration;
    else
        return frame.pkt_duration;
}

/// Returns the codec name of the first stream of this type that cannot be decoded, or an empty text. Cover
/// pictures do not count.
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

/// Decodes all formats that the libav libraries support.
class FilmDecoder : public MediaDecoder {
public:
    explicit FilmDecoder(std::unique_ptr<MediaTracks> tracks) : tracks_(std::move(tracks)) {
        tracks_->SetInterruptionFlag(interrupted_);
        Describe();
    }
    /// Reads the file to find its exact length if the library does not know it or has only estimated it.
    void FindLength(const std::string& file);

    bool DecodeNextPicture(MediaFrame& frame, bool* later) override;
    bool DecodeNextSound(MediaSound& sound, bool* later) override;
    bool Seek(double time) override;
    bool DecodePictureNearSeek(MediaFrame& frame) override;

private:
    void Describe();
    /// Seconds between two pictures; 0.04 if the file does not tell.
    double UsualDuration() const { return info_.frameRate > 0 ? 1 / info_.frameRate : 0.04; }
    double TimeOfPicture() const;
    bool TakeSeenPicture(MediaFrame& frame, double end);

    std::unique_ptr<MediaTracks> tracks_;
    PictureConverter pictures_;
};

} // namespace

std::unique_ptr<MediaDecoder> MediaDecoder::Open(const std::string& file, std::string& error) {
    if (!HasLibav()) {
        error = "FFmpeg is not installed.";
        return nullptr;
    }
    av_log_set_level(AV_LOG_QUIET);
    auto tracks = std::make_unique<MediaTracks>();
    std::error_code ignored;
    const bool isFile = std::filesystem::is_regular_file(file, ignored); // opening a pipe would block forever
    if (isFile && MidiMusic::IsMidi(file)) {
        if (!tracks->OpenMidi(file, error)) return nullptr;
    } else if (!isFile || !tracks->OpenFile(file)) {
        error = "The file cannot be read, or contains neither film nor sound.";
        return nullptr;
    }
    const bool picture = tracks->picture.Open(*tracks->format, AVMEDIA_TYPE_VIDEO);
    // Refuse a film if its pictures cannot be decoded. Otherwise, it would play as if it were music.
    if (const std::string unknown = picture ? "" : NameUnknown(*tracks->format, AVMEDIA_TYPE_VIDEO);
        !unknown.empty()) {
        error = "There is no decoder for its pictures: " + unknown + ".";
        return nullptr;
    }
    const bool sound = tracks->sound.Open(*tracks->format, AVMEDIA_TYPE_AUDIO);
    if (!picture && !sound) {
        error = "There is no decoder for the contents of the file.";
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
    if (isStated || tracks_->IsMidi() || !info_.canSeek) return;
    std::error_code error;
    const auto size = static_cast<int64_t>(std::filesystem::file_size(file, error));
    MediaTracks reader;
    reader.start = tracks_->start;
    if (!error && reader.OpenFile(file)) info_.duration = reader.FindUnstoredDuration(size);
}

void FilmDecoder::Describe() {
    const AVFormatContext& format = *tracks_->format;
    const MediaTrack& picture = tracks_->picture;
    // Music files may contain a picture of the album cover. This does not make them films.
    const bool film = picture && !(picture.stream->disposition & AV_DISPOSITION_ATTACHED_PIC);
    info_.hasPicture = film && picture.codec->width > 0 && picture.codec->height > 0;
    info_.hasSound = static_cast<bool>(tracks_->sound);
    if (info_.hasPicture && !info_.hasSound) info_.unknownSound = NameUnknown(format, AVMEDIA_TYPE_AUDIO);
    const int rate = info_.hasSound ? tracks_->sound.codec->sample_rate : 0;
    info_.sampleRate = rate >= SoundConverter::LowestRate && rate <= MostSampleRate ? rate : UsualSampleRate;
    info_.canSeek = !(format.ctx_flags & AVFMTCTX_UNSEEKABLE);
    if (format.duration > 0) info_.duration = static_cast<double>(format.duration) / AV_TIME_BASE;
    if (info_.hasPicture) {
        pictures_.ReadRotationAndProportions(*tracks_->format, *picture.stream);
        const Size shown = pictures_.ConvertedPictureSize({picture.codec->width, picture.codec->height});
        info_.width = shown.width;
        info_.height = shown.height;
        info_.frameRate = av_q2d(av_guess_frame_rate(tracks_->format, picture.stream, nullptr));
    }
    const MediaTrack& main = info_.hasPicture ? picture : tracks_->sound;
    if (main && main.codec->codec->long_name) info_.codec = main.codec->codec->long_name;
}

double FilmDecoder::TimeOfPicture() const {
    const MediaTrack& track = tracks_->picture;
    const AVFrame& decoded = *track.frame;
    if (decoded.best_effort_timestamp == AV_NOPTS_VALUE) return std::max(track.next, 0.0);
    const double time = track.Seconds(decoded.best_effort_timestamp) - tracks_->start;
    // In AVI files, the time of a picture is the time at which it is decoded. Some pictures are decoded
    // before others that are shown earlier, so the times are too late by the number of pictures that the
    // decoder holds back.
    return tracks_->IsAvi() ? time - track.codec->has_b_frames * UsualDuration() : time;
}

bool FilmDecoder::DecodeNextPicture(MediaFrame& frame, bool* later) {
    if (!info_.hasPicture) return false;
    MediaTrack& track = tracks_->picture;
    const bool hasStart = track.stream->start_time != AV_NOPTS_VALUE;
    const double filmStart = hasStart ? track.Seconds(track.stream->start_time) - tracks_->start : 0;
    constexpr double rounding = 0.001;
    for (;;) {
        while (tracks_->Decode(track, later)) {
            const double time = TimeOfPicture();
            const bool isLate = time > std::max(track.skipUntil, filmStart) + rounding;
            if (std::exchange(track.isSearching, false) && isLate && tracks_->SeekFurtherBack(track))
                continue;
            const bool isSeen = track.seen->data[0] && time > track.skipUntil + rounding;
            const bool isReady = isSeen && TakeSeenPicture(frame, time);
            av_frame_unref(track.seen);
            av_frame_move_ref(track.seen, track.frame);
            track.seenFrom = time;
            track.next = time + UsualDuration();
            if (isReady) return true;
        }
        if (interrupted_) return false;
        if (track.isSearching && tracks_->SeekFurtherBack(track)) {
            if (later) *later = false;
            continue;
        }
        break;
    }
    // `seen` is the picture to return. It is empty if the film has no further picture, or none in the next
    // seconds.
    if (!track.seen->data[0]) return false;
    const int64_t stated = DurationOf(*track.seen);
    const bool isReady =
        TakeSeenPicture(frame, track.seenFrom + (stated > 0 ? track.Seconds(stated) : UsualDuration()));
    av_frame_unref(track.seen);
    if (later && isReady) *later = false;
    return isReady;
}

bool FilmDecoder::TakeSeenPicture(MediaFrame& frame, double end) {
    const MediaTrack& track = tracks_->picture;
    frame.time = track.seenFrom;
    frame.duration = end - track.seenFrom;
    return pictures_.Convert(*track.seen, frame);
}

bool FilmDecoder::DecodeNextSound(MediaSound& sound, bool* later) {
    MediaTrack& track = tracks_->sound;
    if (!track) return false;
    const double soundStart = track.stream->start_time == AV_NOPTS_VALUE
                                  ? 0
                                  : track.Seconds(track.stream->start_time) - tracks_->start;
    for (;;) {
        sound.samples.clear();
        // Largest rounding error of the times in files, in seconds. Up to this difference, the time
        // calculated from the number of samples is used, because it is more exact. A larger difference is a
        // gap in the sound.
        constexpr double rounding = 0.1;
        const bool isFirst = track.next == MediaTrack::NoTime;
        double time = isFirst ? 0 : track.next;
        if (tracks_->Decode(track, later)) {
            if (const int64_t stated = track.frame->best_effort_timestamp; stated != AV_NOPTS_VALUE) {
                const double statedTime = track.Seconds(stated) - tracks_->start;
                const bool isLate =
                    info_.hasPicture &&
                    (!tracks_->isSoundTimed || statedTime > std::max(track.skipUntil, soundStart) + rounding);
                if (std::exchange(track.isSearching, false) && isLate && tracks_->SeekFurtherBack(track))
                    continue;
                const bool afterHole = statedTime > time + rounding && statedTime < info_.duration;
                if (isFirst || afterHole) time = statedTime;
            }
            if (!tracks_->converter.Convert(*track.frame, info_.sampleRate, sound.samples)) continue;
        } else {
            if (interrupted_) return false;
            if (std::exchange(track.isSearching, false) && info_.hasPicture &&
                tracks_->SeekFurtherBack(track)) {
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

/// Decodes only the next packet, which usually contains a whole picture. Some decoders hold this picture back
/// until more packets arrive. They return it at once if they are told that no packet follows.
bool FilmDecoder::DecodePictureNearSeek(MediaFrame& frame) {
    MediaTrack& track = tracks_->picture;
    bool later = false;
    if (!info_.hasPicture || !tracks_->ReadNextPacket(track, &later)) return false;
    avcodec_send_packet(track.codec, track.packets.front().get());
    avcodec_send_packet(track.codec, nullptr);
    const bool found =
        avcodec_receive_frame(track.codec, track.frame) >= 0 && pictures_.Convert(*track.frame, frame);
    Seek(track.skipUntil);
    return found;
}

bool FilmDecoder::Seek(double time) {
    time = std::max(time, 0.0);
    // In films, reading begins at an earlier key frame anyway.
    const double from = info_.hasPicture ? time : time - MediaTracks::SoundLead;
    if (!tracks_->SeekToTime(from) && !tracks_->SeekToFileStart()) return false;
    tracks_->picture.firstNeeded = MediaTrack::NoTime;
    tracks_->StartDecodingAt(time, time);
    tracks_->picture.isSearching = tracks_->sound.isSearching = true;
    return true;
}

} // namespace ambrel::platform
