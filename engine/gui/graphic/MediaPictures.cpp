#include "engine/gui/graphic/MediaPictures.h"

#include "engine/display/Bitmap.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "platform/MediaDecoder.h"

#include <algorithm>
#include <cstring>

namespace ambrel {

namespace {

class DecodedPicture : public MediaPicture {
public:
    explicit DecodedPicture(std::unique_ptr<platform::MediaDecoder> decoder) : decoder_(std::move(decoder)) {}

    Bitmap* NextFrame() override {
        constexpr int depth = 32;
        if (!decoder_->NextPicture(picture_)) return nullptr;
        if (!bitmap_.HasSurface() &&
            !bitmap_.Create({.width = picture_.width, .height = picture_.height, .depth = depth})) {
            return nullptr;
        }
        const BitmapLock lock(bitmap_);
        if (!lock) return nullptr;
        const int width = std::min(picture_.width, bitmap_.GetWidth());
        const int height = std::min(picture_.height, bitmap_.GetHeight());
        for (int y = 0; y < height; ++y) {
            const uint8_t* from = &picture_.pixels[static_cast<size_t>(y) * picture_.width * 4];
            uint8_t* to = bitmap_.GetPixelAddress(0, y);
            for (int x = 0; x < width; ++x, from += 4, to += 4) {
                // What is transparent in the file becomes black, the colour key of new pictures.
                from[3] == 0 ? std::memset(to, 0, 4) : std::memcpy(to, from, 4);
            }
        }
        return &bitmap_;
    }

    bool IsAnimation() const override { return decoder_->Info().duration > 0; }

private:
    std::unique_ptr<platform::MediaDecoder> decoder_;
    platform::MediaFrame picture_;
    Bitmap bitmap_;
};

} // namespace

std::unique_ptr<MediaPicture> OpenMediaPictures(const WString& name) {
    std::string error;
    std::unique_ptr<platform::MediaDecoder> decoder = platform::MediaDecoder::Open(NativePath(name), error);
    if (decoder && decoder->Info().hasPicture) return std::make_unique<DecodedPicture>(std::move(decoder));
    LogPrintfLn("The picture %s cannot be read. %s", name, error);
    return nullptr;
}

void InstallMediaPictures() {
    SetMediaPictureOpener(OpenMediaPictures);
}

} // namespace ambrel
