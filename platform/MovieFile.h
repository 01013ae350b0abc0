#pragma once

#include "platform/Window.h"

#include <memory>
#include <string>
#include <vector>

namespace ambrel::platform {

enum class MovieKind { Avi, QuickTime };

/// A way to compress pictures, known by its four characters, the first in the lowest byte.
struct MovieCodec {
    std::string name;
    uint32_t code;
};
/// What this machine can write into files of the kind.
std::vector<MovieCodec> MovieCodecs(MovieKind kind);

struct MovieFormat {
    MovieKind kind = MovieKind::Avi;
    /// 0: the pictures are stored as they are.
    uint32_t codec = 0;
    int width = 0;
    int height = 0;
    int rate = 25; ///< pictures a second
    /// From 0 to 1, where the codec loses anything at all.
    double quality = 0.75;
    int keyInterval = 0;     ///< pictures from one that stands by itself to the next; 0: as the codec likes
    int bytesPerSecond = 0;  ///< takes the place of the quality
    bool highColour = false; ///< 16 bits a pixel, where the codec has them
};

/// A silent movie that is being written. The file appears under its name when it is finished; until then,
/// and after any failure, whatever had the name before stays.
class MovieFile {
public:
    enum class Failure { None, NoFile, NoCodec, BadFormat, NotWritten };
    static constexpr int LargestSide = 16384;

    MovieFile(const std::string& nativePath, const MovieFormat& format);
    ~MovieFile();
    MovieFile(const MovieFile&) = delete;
    MovieFile& operator=(const MovieFile&) = delete;

    /// A picture of the movie's size with 24 bits a pixel. Each is seen for the same time.
    bool AddPicture(const Frame& picture);
    bool Finish();

    Failure GetFailure() const { return failure_; }
    /// What the system says about a file that could not be made or written; may be empty.
    const std::string& Reason() const { return reason_; }

private:
    struct Output;

    bool Fail(Failure failure);

    std::unique_ptr<Output> output_;
    Failure failure_ = Failure::None;
    std::string reason_;
};

} // namespace ambrel::platform
