/*
 * Turns decoded film pictures into upright BGRA ones with square pixels. Rotation and pixel shape
 * are read from the stream first; until then pictures are neither turned nor widened. Convert
 * widens and recolours in one pass of the scaler, and a turned film takes a second pass from
 * lying_ into the output. ConvertedPictureSize uses the same arithmetic, so both agree on the
 * final size.
 */
#include "platform/PictureConverter.h"

#include "platform/MediaInput.h"

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/frame.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace ambrel::platform {

namespace {

/// Returns the colour matrix of a film, i.e. the formula that converts its colours to RGB. If the film does
/// not state it, it is chosen by the height of the picture, because high-definition films use another matrix.
int ColoursOf(const AVFrame& picture) {
    constexpr int highDefinition = 720;
    if (picture.colorspace != AVCOL_SPC_UNSPECIFIED) return picture.colorspace;
    return picture.height >= highDefinition ? AVCOL_SPC_BT709 : AVCOL_SPC_SMPTE170M;
}

} // namespace

PictureConverter::~PictureConverter() {
    sws_freeContext(scaler_);
}

void PictureConverter::ReadRotationAndProportions(AVFormatContext& format, AVStream& stream) {
    turn_ = ReadRotation(stream);
    const AVRational shape = av_guess_sample_aspect_ratio(&format, &stream, nullptr);
    const double proportion = shape.den > 0 ? av_q2d(shape) : 0;
    // An unknown shape arrives as 0, fails this test like an absurd one, and counts as square.
    const bool makesSense = proportion > 0.1 && proportion < 10;
    widening_ = makesSense ? proportion : 1;
}

PictureConverter::Turn PictureConverter::ReadRotation(const AVStream& stream) {
    Turn turn;
    for (int i = 0; i < stream.nb_side_data; ++i) {
        const AVPacketSideData& data = stream.side_data[i];
        int32_t matrix[9];
        if (data.type != AV_PKT_DATA_DISPLAYMATRIX || data.size < sizeof(matrix)) continue;
        std::memcpy(matrix, data.data, sizeof(matrix));
        const auto sign = [](int32_t value) { return (value > 0) - (value < 0); };
        const int a = sign(matrix[0]), b = sign(matrix[1]), c = sign(matrix[3]), d = sign(matrix[4]);
        // Upright, mirrored and quarter-turned pictures have either only a and d or only b and c.
        // A matrix for any other angle is ignored.
        const bool isQuarter = (a && d && !b && !c) || (b && c && !a && !d);
        if (isQuarter) turn = {.xByRight = a, .xByDown = b, .yByRight = c, .yByDown = d};
    }
    return turn;
}

// Only the width is adapted: 720 x 576 with pixels of 16:15 becomes 768 x 576. A picture that
// would then exceed MostFilmPixels keeps its decoded width.
int PictureConverter::WidthWithSquarePixels(Size decoded) const {
    const double wide = std::max(decoded.width * widening_, 1.0);
    return wide * decoded.height > MostFilmPixels ? decoded.width : static_cast<int>(std::lround(wide));
}

Size PictureConverter::ConvertedPictureSize(Size decoded) const {
    Size size{WidthWithSquarePixels(decoded), decoded.height};
    if (turn_.SwapsWidthAndHeight()) std::swap(size.width, size.height);
    return size;
}

bool PictureConverter::Convert(const AVFrame& in, MediaFrame& out) {
    const int width = WidthWithSquarePixels({in.width, in.height});
    // The scaler is reused until size or format changes. At an unchanged width no neighbouring
    // pixels need blending, so SWS_POINT is enough.
    scaler_ = sws_getCachedContext(scaler_, in.width, in.height, static_cast<AVPixelFormat>(in.format), width,
                                   in.height, AV_PIX_FMT_BGRA, width == in.width ? SWS_POINT : SWS_BILINEAR,
                                   nullptr, nullptr, nullptr);
    if (!scaler_) return false;
    // RGB pictures have no matrix to undo. For the others, brightness 0 and 1 << 16 (1.0) for
    // contrast and saturation change nothing.
    if (in.colorspace != AVCOL_SPC_RGB) {
        sws_setColorspaceDetails(scaler_, sws_getCoefficients(ColoursOf(in)),
                                 in.color_range == AVCOL_RANGE_JPEG, sws_getCoefficients(SWS_CS_DEFAULT), 0,
                                 0, 1 << 16, 1 << 16);
    }
    std::vector<uint8_t>& pixels = turn_.LeavesPictureUnchanged() ? out.pixels : lying_;
    // Extra bytes after the last row, because the library writes several pixels at a time and may write
    // beyond the end.
    constexpr size_t overhang = 64;
    const size_t size = static_cast<size_t>(width) * in.height * 4;
    pixels.resize(size + overhang);
    uint8_t* const rows[] = {pixels.data()};
    const int pitches[] = {width * 4};
    if (sws_scale(scaler_, in.data, in.linesize, 0, in.height, rows, pitches) != in.height) return false;
    pixels.resize(size);
    const Size shown = ConvertedPictureSize({in.width, in.height});
    // Must be set before RotateFrame, which loops up to these.
    out.width = shown.width;
    out.height = shown.height;
    if (!turn_.LeavesPictureUnchanged()) RotateFrame(width, in.height, out);
    return true;
}

// Walks the target row by row and steps through the source by a fixed offset. Example: stored 4 x
// 2, with xByDown 1 and yByRight -1, gives 2 x 4. Then firstY is 1 and right is -4, so the first
// target row takes source pixels 4 and 0, the last one 7 and 3.
void PictureConverter::RotateFrame(int width, int height, MediaFrame& out) const {
    out.pixels.resize(lying_.size());
    const auto* source = reinterpret_cast<const uint32_t*>(lying_.data());
    auto* target = reinterpret_cast<uint32_t*>(out.pixels.data());
    const int firstX = turn_.xByRight + turn_.xByDown < 0 ? width - 1 : 0;
    const int firstY = turn_.yByRight + turn_.yByDown < 0 ? height - 1 : 0;
    const ptrdiff_t right = turn_.xByRight + ptrdiff_t{turn_.yByRight} * width;
    for (int y = 0; y < out.height; ++y) {
        const uint32_t* pixel =
            source + (firstY + ptrdiff_t{y} * turn_.yByDown) * width + firstX + y * turn_.xByDown;
        for (int x = 0; x < out.width; ++x) *target++ = pixel[x * right];
    }
}

} // namespace ambrel::platform
