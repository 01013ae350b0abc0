#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// A picture in the memory of the picture plug-in.
struct FIBITMAP;

/// Interface of the plug-in that reads and writes picture files. LoadImage returns a picture and possibly its
/// `source`. If there is a source, release it with ReleaseSource, otherwise release the picture with Unload.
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

    /// Detects the format from the file's contents. The returned image is null if the file cannot be read.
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
    /// Returns 0 to 4 for pictures that ConvertTo24Bits and ConvertTo8Bits accept.
    virtual int GetColourType(FIBITMAP* image) = 0;
    /// Returns the address of a row of pixels. Row 0 is the bottom row. Pixels are stored as blue, green, red
    /// and, with 32 bits, opacity.
    virtual uint8_t* GetScanLine(FIBITMAP* image, int row) = 0;
    virtual uint8_t* GetPixelAddress(FIBITMAP* image, int x, int y) = 0;
    /// The conversion functions return a new picture that the caller must release, or null if no conversion
    /// is needed.
    virtual FIBITMAP* ConvertTo24Bits(FIBITMAP* image) = 0;
    virtual FIBITMAP* ConvertTo8Bits(FIBITMAP* image) = 0;

    /// Loads a picture to be shown small. If this saves time, the picture is reduced to a half, a quarter or
    /// an eighth, but stays larger than `least` in both dimensions. Can be called on any thread.
    virtual Loaded LoadReducedPicture(const WString& file, int least) = 0;

protected:
    ~PicturePort() = default;
};

} // namespace ambrel
