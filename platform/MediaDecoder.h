#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

/// One picture of a film: rows from the top, four bytes a pixel: blue, green, red, opacity.
struct MediaFrame {
    int width = 0;
    int height = 0;
    double time = 0;     ///< seconds from the start of the film
    double duration = 0; ///< seconds until the next picture
    std::vector<uint8_t> pixels;
};

/// A stretch of sound: 16-bit stereo at MediaDecoder::SampleRate.
struct MediaSound {
    double time = 0;
    std::vector<int16_t> samples;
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
    std::string codec; ///< of the picture, or else of the sound
};

/// Reads a media file frame by frame, in the order of their times. Nothing here waits or plays.
class MediaDecoder {
public:
    static constexpr int SampleRate = 48000;

    /// Null, with a reason, when nothing in the file can be decoded.
    static std::unique_ptr<MediaDecoder> Open(const std::string& file, std::string& error);
    ~MediaDecoder();

    const MediaInfo& Info() const { return info_; }
    /// False at the end of the track. The frame's memory is used again.
    ///
    /// Who reads both tracks passes `later`: it becomes true, and the result false, while the file holds
    /// nothing for this track in the next seconds. The other one has to be read on then. Without `later`,
    /// the other track is dropped up to the next Seek.
    bool NextPicture(MediaFrame& frame, bool* later = nullptr);
    bool NextSound(MediaSound& sound, bool* later = nullptr);
    /// The next picture is the one that is seen at this time, the next sound begins there.
    bool Seek(double time);

private:
    struct Tracks;

    explicit MediaDecoder(std::unique_ptr<Tracks> tracks);
    void Describe();
    void FindLength(const std::string& file);

    std::unique_ptr<Tracks> tracks_;
    MediaInfo info_;
};

} // namespace ambrel::platform
