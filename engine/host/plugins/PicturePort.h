#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// A picture in the memory of the picture plug-in.
struct FIBITMAP;

/// Interface of the plug-in that reads and writes picture files.
///
/// LoadImage returns two pointers. If `source` is not null, pass it to ReleaseSource after use. Otherwise,
/// pass `image` to Unload.
class PicturePort {
public:
    static constexpr char PluginName[] = "PicturePort";
    static constexpr char ModuleName[] = "PicturePort.dll";
    static constexpr double LeastVersion = 2.330001;

    struct Loaded {
        FIBITMAP* image = nullptr;
        void* source = nullptr;
    };

    virtual double GetVersion() const = 0;
    virtual bool Initialise(const WString& pluginFolder) = 0;
    virtual void Release() = 0;

    /// Detects the format from the file's contents, or from its extension if the contents do not tell it. The
    /// returned image is null if the file cannot be read.
    virtual Loaded LoadImage(const WString& file) = 0;
    /// The extension selects the format. At least bmp, jpg, png, tif and wbmp are supported.
    virtual bool SaveImage(const WString& file, FIBITMAP* image) = 0;
    virtual void ReleaseSource(void* source) = 0;
    virtual bool GetImageSize(const WString& file, int& width, int& height) = 0;

    virtual FIBITMAP* Allocate(int width, int height, int bitsPerPixel) = 0;
    virtual void Unload(FIBITMAP* image) = 0;
    virtual int GetWidth(FIBITMAP* image) = 0;
    virtual int GetHeight(FIBITMAP* image) = 0;
    virtual int GetBitsPerPixel(FIBITMAP* image) = 0;
    /// Returns the colour type as a number. ConvertTo24Bits and ConvertTo8Bits only accept images with the
    /// types 0 to 4.
    virtual int GetColourType(FIBITMAP* image) = 0;
    /// Returns the address of a row of pixels. Row 0 is the bottom row. Pixels are stored as blue, green, red
    /// and, with 32 bits, opacity.
    virtual uint8_t* GetScanLine(FIBITMAP* image, int row) = 0;
    virtual uint8_t* GetPixelAddress(FIBITMAP* image, int x, int y) = 0;
    /// Return a converted image, which the caller must release. Return null if the image already has this
    /// format.
    virtual FIBITMAP* ConvertTo24Bits(FIBITMAP* image) = 0;
    virtual FIBITMAP* ConvertTo8Bits(FIBITMAP* image) = 0;

    /// Loads a picture that will be shown in a small size. To save time, it may be reduced to a half, a
    /// quarter or an eighth, but width and height stay larger than `least`. Can be called on any thread.
    virtual Loaded LoadReducedPicture(const WString& file, int least) = 0;

protected:
    ~PicturePort() = default;
};

} // namespace ambrel
