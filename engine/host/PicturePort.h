#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// A picture inside the plug-in that reads and writes picture files.
struct FIBITMAP;

/// The interface of that plug-in. A picture that LoadImage gave is freed with ReleaseSource when it came
/// with a source, else with Unload.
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

    /// The format follows from the file's contents. The image is null when it cannot be read.
    virtual Loaded LoadImage(const WString& file) = 0;
    /// The format follows from the extension: at least bmp, jpg, png, tif and wbmp.
    virtual bool SaveImage(const WString& file, FIBITMAP* image) = 0;
    virtual void ReleaseSource(void* source) = 0;
    virtual bool GetImageSize(const WString& file, int& width, int& height) = 0;

    virtual FIBITMAP* Allocate(int width, int height, int bitsPerPixel) = 0;
    virtual void Unload(FIBITMAP* image) = 0;
    virtual int GetWidth(FIBITMAP* image) = 0;
    virtual int GetHeight(FIBITMAP* image) = 0;
    virtual int GetBitsPerPixel(FIBITMAP* image) = 0;
    /// 0 to 4 for pictures that the conversions take.
    virtual int GetColourType(FIBITMAP* image) = 0;
    /// Row 0 is the bottom line; 24-bit pixels are blue, green, red, those of 32 bits have their opacity too.
    virtual uint8_t* GetScanLine(FIBITMAP* image, int row) = 0;
    virtual uint8_t* GetPixelAddress(FIBITMAP* image, int x, int y) = 0;
    /// A new picture for the caller to free, or null when the picture is best read as it is.
    virtual FIBITMAP* ConvertTo24Bits(FIBITMAP* image) = 0;
    virtual FIBITMAP* ConvertTo8Bits(FIBITMAP* image) = 0;

    /// For who shows it small, on any thread: where that saves work, the picture is a half, a quarter or an
    /// eighth as large, and still larger than `least` both ways.
    virtual Loaded LoadReduced(const WString& file, int least) = 0;

protected:
    ~PicturePort() = default;
};

} // namespace ambrel
