#pragma once

#include "platform/SoundOut.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

/// One picture of a film: rows from the top, four bytes a pixel: blue, green, red, opacity.
struct MediaFrame {
    int width = 0;
    int height = 0;
    double time = 0;       ///< seconds from the start of the film
    double duration = 0;   ///< seconds until the next picture
    bool isNearby = false; ///< stands in until the one that was sought is there
    std::vector<uint8_t> pixels;
};

/// A stretch of sound at the rate that MediaInfo tells.
struct MediaSound {
    double time = 0;
    std::vector<SoundSample> samples;
};

/// What a media file holds.
struct MediaInfo {
    bool hasPicture = false;
    bool hasSound = false;
    bool canSeek = false;
    int width = 0;
    int height = 0;
    double duration = 0; ///< seconds
    double frameRate = 0;
    int sampleRate = 0; ///< of the sound
    std::string codec;  ///< of the picture, or else of the sound
    /// What a film's sound is when there is no decoder for it, and the film plays without.
    std::string unknownSound;
};

/// Reads a media file frame by frame, in the order of their times. Nothing here waits or plays.
class MediaDecoder {
public:
    /// Null, with a reason, when nothing in the file can be decoded.
    static std::unique_ptr<MediaDecoder> Open(const std::string& file, std::string& error);
    virtual ~MediaDecoder() = default;

    const MediaInfo& Info() const { return info_; }
    /// False at the end of the track. The frame's memory is used again.
    ///
    /// Who reads both tracks passes `later`: it becomes true, and the result false, while the file holds
    /// nothing for this track in the next seconds. The other one has to be read on then. Without `later`,
    /// the other track is dropped up to the next Seek.
    virtual bool NextPicture(MediaFrame&, bool* /*later*/ = nullptr) { return false; }
    virtual bool NextSound(MediaSound& sound, bool* later = nullptr) = 0;
    /// The next picture is the one that is seen at this time, the next sound begins there.
    virtual bool Seek(double time) = 0;
    /// After that, a picture from nearby that is to be had at once. The exact one comes next all the same.
    virtual bool NearbyPicture(MediaFrame&) { return false; }

    /// From any thread: what is being decoded is not wanted any more, and ends soon, as at the end of a
    /// track. Only a Seek gives sense to what comes afterwards.
    void Interrupt(bool on) { interrupted_ = on; }

protected:
    MediaInfo info_;
    std::atomic<bool> interrupted_ = false;
};

} // namespace ambrel::platform
