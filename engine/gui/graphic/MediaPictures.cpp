#include "engine/gui/graphic/MediaPictures.h"

#include "engine/display/Bitmap.h"
#include "engine/display/files/PngFile.h"
#include "engine/host/DrawnPixel.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <limits>

namespace ambrel {

void CopyPicture(const platform::MediaFrame& picture, Bitmap& bitmap) {
    const int width = std::min(picture.width, bitmap.GetWidth());
    const int height = std::min(picture.height, bitmap.GetHeight());
    const BitmapLock lock(bitmap);
    if (!lock) return;
    const auto eachRow = [&](auto&& copy) {
        for (int y = 0; y < height; ++y) {
            const size_t start = static_cast<size_t>(y) * picture.width * 4;
            copy(reinterpret_cast<const uint32_t*>(&picture.pixels[start]),
                 reinterpret_cast<uint32_t*>(bitmap.GetPixelAddress(0, y)), y);
        }
    };
    uint32_t all = UINT32_MAX;
    eachRow([&](const uint32_t* from, uint32_t* to, int) {
        for (int x = 0; x < width; ++x) {
            all &= from[x];
            to[x] = from[x] & 0xFFFFFF;
        }
    });
    const bool isOpaque = all >> 24 == 255;
    bitmap.SetPixelOpacityEnabled(!isOpaque);
    if (!bitmap.HasPixelOpacity()) return;
    eachRow([&](const uint32_t* from, uint32_t* to, int y) {
        uint8_t* coverage = bitmap.GetPixelOpacityRow(y);
        for (int x = 0; x < width; ++x) {
            coverage[x] = static_cast<uint8_t>(from[x] >> 24);
            to[x] = AvoidTransparentBlack(from[x], coverage[x]);
        }
    });
}

namespace {

/// Tolerance in seconds when times are compared.
constexpr double rounding = 0.0005;

class DecodedPicture : public MediaPicture {
public:
    DecodedPicture(const WString& name, std::unique_ptr<platform::MediaDecoder> decoder, double end)
        : name_(name), decoder_(std::move(decoder)), end_(end) {}

    Bitmap* NextFrame() override {
        constexpr int depth = 32;
        if (!decoder_->DecodeNextPicture(picture_) || picture_.time > end_ - rounding) return nullptr;
        if (!bitmap_.HasSurface() &&
            !bitmap_.Create({.width = picture_.width, .height = picture_.height, .depth = depth})) {
            return nullptr;
        }
        CopyPicture(picture_, bitmap_);
        return &bitmap_;
    }

    /// True if the file contains an animation. Normally, only animations have a duration. An animated PNG
    /// file may have no duration, so it is checked separately.
    bool IsAnimation() const override { return decoder_->Info().duration > 0 || IsAnimatedPng(name_); }
    double Seconds() const override { return picture_.duration; }

private:
    const WString name_;
    std::unique_ptr<platform::MediaDecoder> decoder_;
    const double end_;
    platform::MediaFrame picture_;
    Bitmap bitmap_;
};

} // namespace

std::unique_ptr<MediaPicture> OpenMediaPictures(const WString& name) {
    return OpenMediaPictures(name, 0, std::numeric_limits<double>::infinity());
}

std::unique_ptr<MediaPicture> OpenMediaPictures(const WString& name, double start, double end) {
    std::string error;
    std::unique_ptr<platform::MediaDecoder> decoder = platform::MediaDecoder::Open(NativePath(name), error);
    if (decoder && decoder->Info().hasPicture && (start <= 0 || decoder->Seek(start + rounding)))
        return std::make_unique<DecodedPicture>(name, std::move(decoder), end);
    LogPrintfLn("The picture %s cannot be read. %s", PathOrNameForDisplay(name), error);
    return nullptr;
}

void RegisterMediaPictureLoader() {
    SetMediaPictureOpener(OpenMediaPictures);
}

} // namespace ambrel
