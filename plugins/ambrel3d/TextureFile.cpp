#include "plugins/ambrel3d/TextureFile.h"

#include "plugins/ambrel3d/Resample.h"

#include <algorithm>
#include <bit>
#include <exception>
#include <semaphore>

namespace ambrel {

namespace {

/// A picture loaded by the picture plug-in. Freed with this object.
class Picture {
public:
    Picture(PicturePort& port, const WString& file, int least)
        : port_(port), loaded_(port.LoadReducedPicture(file, least)) {
        constexpr int lastConvertible = 4;
        if (!loaded_.image || port.GetBitsPerPixel(loaded_.image) == 24) return;
        if (port.GetColourType(loaded_.image) <= lastConvertible)
            converted_ = port.ConvertTo24Bits(loaded_.image);
    }
    ~Picture() {
        if (converted_) port_.Unload(converted_);
        if (loaded_.source) {
            port_.ReleaseSource(loaded_.source);
        } else if (loaded_.image) {
            port_.Unload(loaded_.image);
        }
    }
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    /// Returns the picture with 24 bits per pixel, or null.
    FIBITMAP* Get() const {
        if (converted_) return converted_;
        return loaded_.image && port_.GetBitsPerPixel(loaded_.image) == 24 ? loaded_.image : nullptr;
    }

private:
    PicturePort& port_;
    PicturePort::Loaded loaded_;
    FIBITMAP* converted_ = nullptr;
};

/// Limits the number of files read at the same time, because each needs memory for a whole photograph.
constexpr int MostReaders = 4;
std::counting_semaphore<MostReaders> freeReaders(MostReaders);

class ReaderTurn {
public:
    ReaderTurn() { freeReaders.acquire(); }
    ~ReaderTurn() { freeReaders.release(); }
    ReaderTurn(const ReaderTurn&) = delete;
    ReaderTurn& operator=(const ReaderTurn&) = delete;
};

ReadTexture Read(PicturePort& pictures, const WString& file, int size) {
    const Picture picture(pictures, file, size);
    FIBITMAP* image = picture.Get();
    if (!image) return {};
    const int width = pictures.GetWidth(image), height = pictures.GetHeight(image);
    ReadTexture read{.levels = {}, .isWhole = std::max(width, height) <= size};
    const auto fill = [&read](int size, const PixelLines& from) {
        TextureLevel level(size);
        Resample(from, level);
        read.levels.push_back(std::move(level));
    };
    fill(read.isWhole ? MeshTexture::TextureSizeFor(width, height) : size,
         {width, height, 3, [&](int y) { return pictures.GetScanLine(image, height - 1 - y); }});
    constexpr int smallest = 4;
    while (read.levels.back().Size() > smallest) {
        TextureLevel& larger = read.levels.back();
        const int size = larger.Size();
        fill(static_cast<int>(std::bit_floor(static_cast<unsigned>(size - 1))),
             {size, size, 4, [&](int y) { return reinterpret_cast<const uint8_t*>(larger.Row(y)); }});
    }
    return read;
}

} // namespace

ReadTexture ReadTextureFile(PicturePort& pictures, const WString& file, int size,
                            const std::stop_token& stop) {
    const ReaderTurn turn;
    if (stop.stop_requested()) return {};
    try {
        return Read(pictures, file, size);
    } catch (const std::exception&) {
        return {}; // there is not enough memory
    }
}

} // namespace ambrel
