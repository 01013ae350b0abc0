/*
 * Reads TIFF pictures with JPEG compression from memory through libtiff, which is loaded at run
 * time. Both public functions wrap the bytes in a TiffFile, whose callbacks serve libtiff from the
 * caller's memory. The function pointers are found once and shared by the whole program. If the
 * library is missing, files do not open, so IsJpegTiff returns false and ReadJpegTiff returns
 * null.
 */
#include "plugins/pictureport/JpegTiff.h"

#include <algorithm>
#include <cstring>
#include <dlfcn.h>
#include <tiffio.h>

namespace ambrel {

namespace {

/// Loaded when the first such file is read: it brings half a dozen other libraries with it.
struct Libtiff {
    // The types come from the header, but naming them in decltype does not require linking with
    // libtiff.
    decltype(&TIFFClientOpen) open = nullptr;
    decltype(&TIFFClose) close = nullptr;
    decltype(&TIFFGetField) getField = nullptr;
    decltype(&TIFFReadRGBAImageOriented) read = nullptr;
    decltype(&TIFFSetErrorHandler) setErrorHandler = nullptr;
    decltype(&TIFFSetWarningHandler) setWarningHandler = nullptr;
    // The pointers may be called only if this is true.
    bool complete = false;

    Libtiff() {
        void* library = dlopen("libtiff.so.6", RTLD_NOW | RTLD_LOCAL);
        // Version 5 is the fallback for systems without version 6.
        if (!library) library = dlopen("libtiff.so.5", RTLD_NOW | RTLD_LOCAL);
        if (!library) return;
        complete = true;
        const auto find = [&](auto& function, const char* name) {
            function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(dlsym(library, name));
            // Once a function is missing, the result stays false, whatever is found later.
            complete = complete && function;
        };
        find(open, "TIFFClientOpen");
        find(close, "TIFFClose");
        find(getField, "TIFFGetField");
        find(read, "TIFFReadRGBAImageOriented");
        find(setErrorHandler, "TIFFSetErrorHandler");
        find(setWarningHandler, "TIFFSetWarningHandler");
        if (!complete) return;
        // Without handlers, libtiff prints no messages about damaged files.
        setErrorHandler(nullptr);
        setWarningHandler(nullptr);
    }
};

const Libtiff& Tiff() {
    // Created by the first call, even if several threads arrive at once. A failure is remembered
    // too, so loading is not tried again.
    static const Libtiff library;
    return library;
}

struct CloseTiff {
    void operator()(TIFF* file) const { Tiff().close(file); }
};

/// An open file in memory, which libtiff sees as one that is mapped as a whole.
class TiffFile {
public:
    explicit TiffFile(std::span<const uint8_t> bytes) : bytes_(bytes) {
        // libtiff keeps the address of this object and calls back during open, so bytes_ and at_
        // are declared before file_. The object must not be copied or moved, and the caller's
        // bytes must outlive it.
        if (Tiff().complete)
            file_.reset(Tiff().open("", "r", this, Read, Write, Seek, Close, Size, Map, Unmap));
    }
    TiffFile(const TiffFile&) = delete;
    TiffFile& operator=(const TiffFile&) = delete;

    TIFF* Get() const { return file_.get(); }
    // Returns 0 if the tag is absent. Only for tags that libtiff stores in 32 bits, because it
    // writes through the pointer in the tag's own size.
    uint32_t Number(uint32_t tag) const {
        uint32_t value = 0;
        return Tiff().getField(file_.get(), tag, &value) ? value : 0;
    }

private:
    static tmsize_t Read(thandle_t self, void* out, tmsize_t size) {
        auto& file = *static_cast<TiffFile*>(self);
        // Seek keeps the position within the data, so the difference cannot wrap. At position 90
        // of 100 bytes, a request for 20 yields 10.
        const size_t count = std::min<size_t>(size, file.bytes_.size() - file.at_);
        std::memcpy(out, file.bytes_.data() + file.at_, count);
        file.at_ += count;
        return static_cast<tmsize_t>(count);
    }
    static tmsize_t Write(thandle_t, void*, tmsize_t) { return -1; }
    static toff_t Seek(thandle_t self, toff_t offset, int origin) {
        auto& file = *static_cast<TiffFile*>(self);
        // The offset is unsigned, so a step back arrives as a huge number, and the addition wraps
        // round to the right place.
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
        // Reports success: libtiff gets the caller's bytes without a copy, and so there is nothing
        // to release in Unmap.
        return 1;
    }
    static void Unmap(thandle_t, void*, toff_t) {}

    const std::span<const uint8_t> bytes_;
    size_t at_ = 0;
    std::unique_ptr<TIFF, CloseTiff> file_;
};

} // namespace

bool IsJpegTiff(std::span<const uint8_t> bytes) {
    // This cheap look at the header keeps other files from loading libtiff. The size is tested
    // first because the comparisons read four bytes.
    if (bytes.size() < 8 || (std::memcmp(bytes.data(), "II*\0", 4) && std::memcmp(bytes.data(), "MM\0*", 4)))
        return false;
    const TiffFile file(bytes);
    // libtiff stores this tag in 16 bits, so Number cannot be used.
    uint16_t packing = 0;
    return file.Get() && Tiff().getField(file.Get(), TIFFTAG_COMPRESSION, &packing) &&
           (packing == COMPRESSION_JPEG || packing == COMPRESSION_OJPEG);
}

Picture ReadJpegTiff(std::span<const uint8_t> bytes) {
    const TiffFile file(bytes);
    if (!file.Get()) return nullptr;
    const uint32_t width = file.Number(TIFFTAG_IMAGEWIDTH);
    const uint32_t height = file.Number(TIFFTAG_IMAGELENGTH);
    // JPEG packs at most some 230 pixels into a byte; what claims more would only fill memory.
    constexpr uint64_t PixelsInAByte = 256;
    // A file of 1000 bytes may claim 256000 pixels: 500 x 500 passes, 600 x 500 does not. The
    // product needs 64 bits, as 65536 x 65536 would be 0 in 32.
    if (width < 1 || height < 1 || uint64_t(width) * height > bytes.size() * PixelsInAByte) return nullptr;
    std::vector<uint32_t> pixels(size_t(width) * height);
    // Rows arrive with the bottom one first. The final 1 makes libtiff stop at the first error, so
    // a damaged picture gives null instead of a partial one.
    if (!Tiff().read(file.Get(), width, height, pixels.data(), ORIENTATION_BOTLEFT, 1)) return nullptr;
    auto picture = std::make_unique<FIBITMAP>(int(width), int(height), 24);
    for (uint32_t y = 0; y < height; ++y) {
        // Fetching the start of each row makes no assumption about padding between rows. The
        // opacity is dropped.
        uint8_t* to = picture->Row(int(y));
        for (const uint32_t pixel : std::span(pixels).subspan(size_t(y) * width, width)) {
            *to++ = TIFFGetB(pixel);
            *to++ = TIFFGetG(pixel);
            *to++ = TIFFGetR(pixel);
        }
    }
    return picture;
}

} // namespace ambrel
