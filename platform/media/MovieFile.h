#pragma once

#include "platform/desktop/Window.h"

#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

enum class MovieKind { Avi, QuickTime };

/// A video codec. `code` is its four-character code, with the first character in the lowest byte.
struct MovieCodec {
    std::string name;
    uint32_t code;
};
/// Returns the codecs that this machine can write into files of this kind.
std::vector<MovieCodec> MovieCodecs(MovieKind kind);
/// Returns the usual file extension, without a dot. FFmpeg's name of the file format is the same.
const char* MovieExtension(MovieKind kind, uint32_t codec);

struct MovieFormat {
    MovieKind kind = MovieKind::Avi;
    /// Four-character code of the codec. 0 stores uncompressed pictures.
    uint32_t codec = 0;
    int width = 0;
    int height = 0;
    int rate = 25; ///< pictures per second
    /// Quality from 0 to 1. Lossless codecs ignore it.
    double quality = 0.75;
    int keyInterval = 0; ///< largest number of pictures from one key frame to the next; 0: the codec decides
    int bytesPerSecond = 0;  ///< if not 0, this data rate is used instead of `quality`
    bool highColour = false; ///< 16 bits per pixel, if the codec supports it
};

/// Writes a movie without sound. The file gets its name only when it is complete. If anything fails, an older
/// file of that name is left unchanged.
class MovieFile {
public:
    enum class Failure { None, NoFile, NoCodec, BadFormat, NotWritten };
    static constexpr int LargestSide = 16384;

    MovieFile(const std::string& nativePath, const MovieFormat& format);
    ~MovieFile();
    MovieFile(const MovieFile&) = delete;
    MovieFile& operator=(const MovieFile&) = delete;

    /// Adds a picture of the movie's size with 24 bits per pixel. All pictures are shown for the same time.
    bool AddPicture(const Frame& picture);
    bool FinishMovieFile();

    Failure GetFailure() const { return failure_; }
    /// Returns the system's error message if the file could not be created or written. May be empty.
    const std::string& FailureReason() const { return reason_; }

private:
    struct Output;

    bool SetFailure(Failure failure);

    std::unique_ptr<Output> output_;
    Failure failure_ = Failure::None;
    std::string reason_;
};

} // namespace ambrel::platform
