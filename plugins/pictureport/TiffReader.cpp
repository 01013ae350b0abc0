#include "plugins/pictureport/TiffReader.h"

#include <algorithm>
#include <cstring>
#include <tiffio.h>

namespace ambrel {

namespace {

struct CloseTiff {
    void operator()(TIFF* file) const { TIFFClose(file); }
};

/// Lets libtiff read from memory.
class TiffFile {
public:
    explicit TiffFile(std::span<const uint8_t> bytes) : bytes_(bytes) {
        TIFFSetErrorHandler(nullptr);
        TIFFSetWarningHandler(nullptr);
        file_.reset(TIFFClientOpen("", "r", this, Read, Write, Seek, Close, Size, Map, Unmap));
    }
    TiffFile(const TiffFile&) = delete;
    TiffFile& operator=(const TiffFile&) = delete;

    TIFF* Get() const { return file_.get(); }
    uint32_t Number(uint32_t tag) const {
        uint32_t value = 0;
        return TIFFGetField(file_.get(), tag, &value) ? value : 0;
    }

private:
    static tmsize_t Read(thandle_t self, void* out, tmsize_t size) {
        auto& file = *static_cast<TiffFile*>(self);
        const size_t count = std::min<size_t>(size, file.bytes_.size() - file.at_);
        std::memcpy(out, file.bytes_.data() + file.at_, count);
        file.at_ += count;
        return static_cast<tmsize_t>(count);
    }
    static tmsize_t Write(thandle_t, void*, tmsize_t) { return -1; }
    static toff_t Seek(thandle_t self, toff_t offset, int origin) {
        auto& file = *static_cast<TiffFile*>(self);
        if (origin == SEEK_CUR) offset += file.at_;
        if (origin == SEEK_END) offset += file.bytes_.size();
        file.at_ = std::min<toff_t>(offset, file.bytes_.size());
        return file.at_;
    }
    static int Close(thandle_t) { return 0; }
    static toff_t Size(thandle_t self) { return static_cast<TiffFile*>(self)->bytes_.size(); }
    static int Map(thandle_t self, void** start, toff_t* size) {
        const auto bytes = static_cast<TiffFile*>(self)->bytes_;
        *start = const_cast<uint8_t*>(bytes.data());
        *size = bytes.size();
        return 1;
    }
    static void Unmap(thandle_t, void*, toff_t) {}

    const std::span<const uint8_t> bytes_;
    size_t at_ = 0;
    std::unique_ptr<TIFF, CloseTiff> file_;
};

} // namespace

bool IsTiff(std::span<const uint8_t> bytes) {
    return bytes.size() >= 8 &&
           (std::memcmp(bytes.data(), "II*\0", 4) == 0 || std::memcmp(bytes.data(), "MM\0*", 4) == 0);
}

Picture ReadTiff(std::span<const uint8_t> bytes, int& orientation) {
    const TiffFile file(bytes);
    if (!file.Get()) return nullptr;
    const uint32_t width = file.Number(TIFFTAG_IMAGEWIDTH);
    const uint32_t height = file.Number(TIFFTAG_IMAGELENGTH);
    // Largest accepted width and height of a picture in pixels.
    constexpr uint32_t LargestSide = 32767;
    // Refuse damaged files that claim impossible sizes, before allocating memory. Each row of a picture needs
    // at least one bit in the file.
    if (width - 1 >= LargestSide || height - 1 >= LargestSide || height > bytes.size() * 8 ||
        int64_t{width} * height > MaximumPixelCount())
        return nullptr;
    uint16_t stored = ORIENTATION_TOPLEFT;
    if (!TIFFGetField(file.Get(), TIFFTAG_ORIENTATION, &stored) || stored < 1 || stored > 8)
        stored = ORIENTATION_TOPLEFT;
    std::vector<uint32_t> pixels(size_t(width) * height);
    // Request the stored orientation, so that libtiff does not rotate the picture.
    if (!TIFFReadRGBAImageOriented(file.Get(), width, height, pixels.data(), stored, 1)) return nullptr;
    orientation = stored;

    const auto isOpaque = [](uint32_t pixel) { return TIFFGetA(pixel) == 255; };
    const int size = std::ranges::all_of(pixels, isOpaque) ? 3 : 4;
    auto picture = std::make_unique<FIBITMAP>(int(width), int(height), 8 * size);
    for (uint32_t y = 0; y < height; ++y) {
        uint8_t* to = picture->Row(int(height - 1 - y));
        for (const uint32_t pixel : std::span(pixels).subspan(size_t(y) * width, width)) {
            // The colours are multiplied by their opacity. Divide them to get the original colours.
            const uint32_t alpha = TIFFGetA(pixel);
            const auto whole = [&](uint32_t part) {
                return static_cast<uint8_t>(alpha ? std::min(part * 255 / alpha, 255u) : part);
            };
            to[0] = whole(TIFFGetB(pixel));
            to[1] = whole(TIFFGetG(pixel));
            to[2] = whole(TIFFGetR(pixel));
            if (size == 4) to[3] = static_cast<uint8_t>(alpha);
            to += size;
        }
    }
    return picture;
}

} // namespace ambrel
