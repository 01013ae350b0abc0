#include "platform/media/PictureConverter.h"

#include "platform/media/MediaInput.h"

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/frame.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <future>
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

/// True for films with high dynamic range (HDR) in the pixel format that phones use.
bool IsHdr(const AVFrame& picture) {
    return picture.format == AV_PIX_FMT_YUV420P10 &&
           (picture.color_trc == AVCOL_TRC_ARIB_STD_B67 || picture.color_trc == AVCOL_TRC_SMPTE2084);
}

/// Returns the light for a stored value from 0 to 1 of an HDR film, as defined in ITU-R BT.2100. The white of
/// ordinary films is 1.
double LightOf(double value, AVColorTransferCharacteristic curve) {
    if (curve == AVCOL_TRC_ARIB_STD_B67) {
        const double light = value <= 0.5 ? value * value / 3
                                          : (std::exp((value - 0.55991073) / 0.17883277) + 0.28466892) / 12;
        return std::pow(light / 0.265, 1.2);
    }
    const double root = std::pow(value, 1 / 78.84375);
    const double light = std::max(root - 0.8359375, 0.0) / (18.8515625 - 18.6875 * root);
    return std::pow(light, 1 / 0.1593017578125) / 0.0203;
}

/// Converts HDR pictures to the colours of ordinary films.
class HdrConverter {
public:
    explicit HdrConverter(AVColorTransferCharacteristic curve) {
        // Converts light from the primary colours of ITU-R BT.2020 to those of BT.709.
        constexpr double primaries[3][3] = {
            {1.6605, -0.5876, -0.0728}, {-0.1246, 1.1329, -0.0083}, {-0.0182, -0.1006, 1.1187}};
        // Because some factors are negative, bright colours can have a negative sum. Sums are read as 16 bits
        // without a sign, so a negative one appears as a number above `highest`. It is stored as black.
        constexpr int white = 27000, highest = 45000;
        for (int value = 0; value < Values; ++value) {
            double light = LightOf(std::clamp((value - Black) / 876.0, 0.0, 1.0), curve);
            // HDR films contain light that is brighter than white, e.g. clouds. Make bright light a little
            // darker, so that it stays visible.
            constexpr double bright = 0.75;
            if (light > bright) light = 1 - (1 - bright) * (1 - bright) / (light + 1 - 2 * bright);
            for (int from = 0; from < 3; ++from)
                for (int to = 0; to < 3; ++to)
                    light_[from][value] +=
                        std::llround(primaries[to][from] * light * white) * (int64_t{1} << 16 * to);
        }
        for (int light = 0; light < highest; ++light)
            stored_[light] = static_cast<uint8_t>(
                std::lround(255 * std::pow(static_cast<double>(std::min(light, white)) / white, 1 / 2.4)));
    }

    void ConvertRow(const AVFrame& in, int y, uint32_t* pixels) const {
        const auto row = [&in](int plane, int line) {
            return reinterpret_cast<const uint16_t*>(in.data[plane] + ptrdiff_t{line} * in.linesize[plane]);
        };
        const uint16_t *greys = row(0, y), *blues = row(1, y / 2), *reds = row(2, y / 2);
        for (int x = 0, width = in.width; x < width; x += 2) {
            // Calculate red, green and blue as defined in ITU-R BT.2020. The factors are multiplied by 1024.
            const int u = (blues[x / 2] & Most) - 512, v = (reds[x / 2] & Most) - 512;
            const int64_t* red = &light_[0][Black - 64 + (1476 * v >> 10)];
            const int64_t* green = &light_[1][Black - 64 - ((165 * u + 572 * v) >> 10)];
            const int64_t* blue = &light_[2][Black - 64 + (1884 * u >> 10)];
            const auto convert = [&](int at) {
                const int grey = greys[at] & Most;
                const int64_t light = red[grey] + green[grey] + blue[grey];
                pixels[at] = 0xFF000000 | stored_[light & 0xFFFF] << 16 | stored_[light >> 16 & 0xFFFF] << 8 |
                             stored_[light >> 32 & 0xFFFF];
            };
            convert(x);
            if (x + 1 < width) convert(x + 1);
        }
    }

private:
    static constexpr int Most = 1023; ///< largest value with 10 bits; damaged films may contain larger ones
    /// Calculated values of red, green and blue may be darker than black. Therefore, the tables contain black
    /// at this index.
    static constexpr int Black = 1024;
    static constexpr int Values = 3000; ///< size of the tables; enough for all calculated values
    /// For each value of red, green and blue: the red, green and blue light of an ordinary film. Each number
    /// contains all three, with 16 bits each.
    std::array<std::array<int64_t, Values>, 3> light_{};
    std::array<uint8_t, 65536> stored_{}; ///< the stored value for each amount of light
};

void ConvertHdr(const AVFrame& in, uint32_t* pixels) {
    static const HdrConverter hlg(AVCOL_TRC_ARIB_STD_B67), pq(AVCOL_TRC_SMPTE2084);
    const HdrConverter& converter = in.color_trc == AVCOL_TRC_SMPTE2084 ? pq : hlg;
    // Use several threads. Otherwise, films in 4K would not play smoothly.
    std::future<void> parts[4];
    for (int part = 0; part < 4; ++part)
        parts[part] = std::async([&, part] {
            for (int y = in.height * part / 4; y < in.height * (part + 1) / 4; ++y)
                converter.ConvertRow(in, y, pixels + ptrdiff_t{y} * in.width);
        });
    for (std::future<void>& part : parts) part.get();
}

} // namespace

PictureConverter::~PictureConverter() {
    sws_freeContext(scaler_);
}

void PictureConverter::ReadRotationAndProportions(AVFormatContext& format, AVStream& stream) {
    turn_ = ReadRotation(stream);
    const AVRational shape = av_guess_sample_aspect_ratio(&format, &stream, nullptr);
    const double proportion = shape.den > 0 ? av_q2d(shape) : 0;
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
        const bool isQuarter = (a && d && !b && !c) || (b && c && !a && !d);
        if (isQuarter) turn = {.xByRight = a, .xByDown = b, .yByRight = c, .yByDown = d};
    }
    return turn;
}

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
    std::vector<uint8_t>& pixels = turn_.LeavesPictureUnchanged() ? out.pixels : lying_;
    // Extra bytes after the last row, because the library writes several pixels at a time and may write
    // beyond the end.
    constexpr size_t overhang = 64;
    const size_t size = static_cast<size_t>(width) * in.height * 4;
    pixels.resize(size + overhang);
    if (width == in.width && IsHdr(in))
        ConvertHdr(in, reinterpret_cast<uint32_t*>(pixels.data()));
    else if (!ConvertByLibrary(in, width, pixels.data()))
        return false;
    pixels.resize(size);
    const Size shown = ConvertedPictureSize({in.width, in.height});
    out.width = shown.width;
    out.height = shown.height;
    if (!turn_.LeavesPictureUnchanged()) RotateFrame(width, in.height, out);
    return true;
}

bool PictureConverter::ConvertByLibrary(const AVFrame& in, int width, uint8_t* pixels) {
    scaler_ = sws_getCachedContext(scaler_, in.width, in.height, static_cast<AVPixelFormat>(in.format), width,
                                   in.height, AV_PIX_FMT_BGRA, width == in.width ? SWS_POINT : SWS_BILINEAR,
                                   nullptr, nullptr, nullptr);
    if (!scaler_) return false;
    if (in.colorspace != AVCOL_SPC_RGB) {
        sws_setColorspaceDetails(scaler_, sws_getCoefficients(ColoursOf(in)),
                                 in.color_range == AVCOL_RANGE_JPEG, sws_getCoefficients(SWS_CS_DEFAULT), 0,
                                 0, 1 << 16, 1 << 16);
    }
    uint8_t* const rows[] = {pixels};
    const int pitches[] = {width * 4};
    return sws_scale(scaler_, in.data, in.linesize, 0, in.height, rows, pitches) == in.height;
}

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
