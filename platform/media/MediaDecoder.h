#pragma once

#include "platform/media/SoundOut.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

/// A picture of a film: rows from top to bottom, four bytes for each pixel: blue, green, red, opacity.
struct MediaFrame {
    int width = 0;
    int height = 0;
    double time = 0;       ///< seconds from the start of the film
    double duration = 0;   ///< seconds until the next picture
    bool isNearby = false; ///< true if this is a temporary picture, shown until the exact one is ready
    std::vector<uint8_t> pixels;
};

/// A piece of sound. Its sample rate is MediaInfo::sampleRate.
struct MediaSound {
    double time = 0;
    std::vector<SoundSample> samples;
};

/// Properties of a media file.
struct MediaInfo {
    bool hasPicture = false;
    bool hasSound = false;
    bool canSeek = false;
    int width = 0;
    int height = 0;
    double duration = 0; ///< in seconds; 0 if unknown
    double frameRate = 0;
    int sampleRate = 0; ///< samples per second of the sound
    std::string codec;  ///< name of the picture codec, or of the sound codec if there are no pictures
    /// Name of the sound codec if there is no decoder for it. The film then plays without sound.
    std::string unknownSound;
};

/// Decodes a media file picture by picture, in order of time and as fast as possible.
class MediaDecoder {
public:
    /// Returns null and sets `error` if nothing in the file can be decoded.
    static std::unique_ptr<MediaDecoder> Open(const std::string& file, std::string& error);
    virtual ~MediaDecoder() = default;

    const MediaInfo& Info() const { return info_; }
    /// Decodes the next picture into the given frame. Returns false at the end of the film.
    ///
    /// Also returns false, and sets `later` to true, if the next seconds of the file contain only sound. The
    /// caller must then call DecodeNextSound before it can decode the next picture. If `later` is null, this
    /// sound is skipped instead.
    virtual bool DecodeNextPicture(MediaFrame&, bool* /*later*/ = nullptr) { return false; }
    /// Decodes the next piece of sound. Returns false at the end of the sound. Also returns false, and sets
    /// `later` to true, if pictures must be decoded first or the sound has not been unpacked yet.
    virtual bool DecodeNextSound(MediaSound& sound, bool* later = nullptr) = 0;
    /// Seeks to `time`. The next picture is the one visible at that moment, even if it began earlier. The
    /// next sound starts exactly at `time`.
    virtual bool Seek(double time) = 0;
    /// Quickly decodes a picture near the position of the last Seek. DecodeNextPicture still returns the
    /// exact picture.
    virtual bool DecodePictureNearSeek(MediaFrame&) { return false; }

    /// Interrupt(true) makes a running DecodeNextPicture or DecodeNextSound return false soon. It can be
    /// called from any thread. Before decoding again, call Interrupt(false) and Seek.
    void Interrupt(bool on) { interrupted_ = on; }

protected:
    MediaInfo info_;
    std::atomic<bool> interrupted_ = false;
};

} // namespace ambrel::platform
