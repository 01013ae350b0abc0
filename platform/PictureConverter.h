#pragma once

#include "platform/Geometry.h"
#include "platform/MediaDecoder.h"

struct AVFormatContext;
struct AVFrame;
struct AVStream;
struct SwsContext;

namespace ambrel::platform {

/// Makes upright pictures with square pixels of every kind of decoded ones.
class PictureConverter {
public:
    PictureConverter() = default;
    PictureConverter(const PictureConverter&) = delete;
    PictureConverter& operator=(const PictureConverter&) = delete;
    ~PictureConverter();

    /// How the pictures of this stream lie in the file, and what shape their pixels have.
    void SetSource(AVFormatContext& format, AVStream& stream);
    /// What a decoded picture of this size becomes.
    Size ShownSize(Size decoded) const;
    bool Convert(const AVFrame& in, MediaFrame& out);

private:
    /// Cameras store their pictures as the sensor lies, and say how to turn them. Each is -1, 0 or 1: how far
    /// a step right or down in the turned picture leads in the stored one.
    struct Turn {
        int xByRight = 1, xByDown = 0;
        int yByRight = 0, yByDown = 1;

        bool IsNone() const { return xByRight == 1 && yByDown == 1; }
        bool IsSideways() const { return xByRight == 0; }
    };

    static Turn FindTurn(const AVStream& stream);
    int Widened(Size decoded) const;
    void TurnRound(int width, int height, MediaFrame& out) const;

    SwsContext* scaler_ = nullptr;
    Turn turn_;
    double widening_ = 1;        ///< of pictures whose pixels are no squares
    std::vector<uint8_t> lying_; ///< a picture before it is turned
};

} // namespace ambrel::platform
