#pragma once

#include "platform/Geometry.h"
#include "platform/media/MediaDecoder.h"

struct AVFormatContext;
struct AVFrame;
struct AVStream;
struct SwsContext;

namespace ambrel::platform {

/// Converts decoded pictures of a film into upright ones with square pixels.
class PictureConverter {
public:
    PictureConverter() = default;
    PictureConverter(const PictureConverter&) = delete;
    PictureConverter& operator=(const PictureConverter&) = delete;
    ~PictureConverter();

    /// Reads rotation and pixel proportions from a stream.
    void ReadRotationAndProportions(AVFormatContext& format, AVStream& stream);
    /// Returns the size of the converted picture.
    Size ConvertedPictureSize(Size decoded) const;
    bool Convert(const AVFrame& in, MediaFrame& out);

private:
    /// Rotation of the picture. Cameras store pictures unrotated, together with the necessary rotation. Each
    /// value is the step in the stored picture (-1, 0 or 1) for one pixel to the right or down in the rotated
    /// picture.
    struct Turn {
        int xByRight = 1, xByDown = 0;
        int yByRight = 0, yByDown = 1;

        bool LeavesPictureUnchanged() const { return xByRight == 1 && yByDown == 1; }
        bool SwapsWidthAndHeight() const { return xByRight == 0; }
    };

    static Turn ReadRotation(const AVStream& stream);
    int WidthWithSquarePixels(Size decoded) const;
    bool ConvertByLibrary(const AVFrame& in, int width, uint8_t* pixels);
    void RotateFrame(int width, int height, MediaFrame& out) const;

    SwsContext* scaler_ = nullptr;
    Turn turn_;
    double widening_ = 1;        ///< factor for the width if pixels are not square
    std::vector<uint8_t> lying_; ///< the picture before it is rotated
};

} // namespace ambrel::platform
