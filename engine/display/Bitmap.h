#pragma once

#include "engine/display/BlitParams.h"
#include "engine/display/FrameStyle.h"
#include "engine/display/PixelFormat.h"
#include "engine/display/PixelRect.h"
#include "engine/display/Surface.h"
#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <stop_token>
#include <vector>

namespace ambrel {

class Bank;
struct FIBITMAP;

enum BitmapFlags : uint64_t {
    BITMAP_VIDEO = 0x0001,
    BITMAP_AGP = 0x0002,
    BITMAP_SYSTEM = 0x0004,
    BITMAP_3DTARGET = 0x0080,
    BITMAP_PRIMARY = 0x1000,
    BITMAP_PERSISTENT = 0x4000, ///< the pixels are kept when memory is freed
};

/// Options of Bitmap::Create. The defaults create a bitmap of 16 x 16 pixels in the format of the display.
struct BitmapSettings {
    int width = 0;
    int height = 0;
    /// Bits per pixel: 8, 16, 24 or 32; 0 for the format of the display.
    int depth = 0;
    /// File to load. If no size is given, the bitmap gets the size of the picture in the file.
    WString fileName{};
    /// Picture bank from which one item is copied into the bitmap. If no size is given, the bitmap gets the
    /// size of the item.
    Bank* bank = nullptr;
    int bankRow = 0;
    int bankColumn = 0;
    uint64_t flags = 0;
    int bufferCount = 1;
    /// Largest size at which the picture is shown, see Bitmap::SetLargestDisplaySize.
    int largestWidth = 0;
    int largestHeight = 0;
};

/// A picture that can be drawn, drawn into and loaded from a file.
///
/// All drawing is limited to the clip rectangle. The right and bottom edges of a Rect belong to the area.
class Bitmap {
public:
    Bitmap() = default;
    virtual ~Bitmap() = default;
    Bitmap(const Bitmap&) = delete;
    Bitmap& operator=(const Bitmap&) = delete;

    // Functions that create and load bitmaps; implemented in Bitmap.cpp
    bool Create(const BitmapSettings& settings);
    bool CloneFrom(const Bitmap& source);
    void Uninitialise();
    /// Changes the size. Reducing it keeps the pixels. Enlarging it beyond the allocated size clears them.
    bool SetSize(int width, int height);
    void DestroySurfaces();
    bool RestoreSurfaces();
    /// If `purge` is true, frees the pixels to save memory. If `purge` is false, loads the pixels again.
    /// Throws std::bad_alloc if there is not enough memory.
    void SetPurgeState(bool purge);
    bool IsPurged() const { return purged_; }
    bool HasLostPixels() const;
    bool HasSurface() const { return !buffers_.empty(); }
    /// Loads the picture again from its file or picture bank. Returns false if the bitmap has neither, or if
    /// loading fails.
    bool Reload();
    void Flip();

    /// Gives access to the pixels until Unlock is called. Calls may be nested: returns the number of Lock
    /// calls without Unlock, or 0 if there are no pixels. Prefer the class BitmapLock, which unlocks
    /// automatically.
    int Lock();
    int Unlock();

    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }
    int GetPitch() const { return HasSurface() ? DrawingBuffer().pitch : 0; }
    int GetBytesPerPixel() const { return format_.bytesPerPixel; }
    int GetBitsPerPixel() const { return format_.bitsPerPixel; }
    const PixelFormat& GetPixelFormat() const { return format_; }
    /// Returns the pixels, or null if the bitmap is not locked.
    uint8_t* GetPixels() const { return pixels_; }
    uint8_t* GetPixelAddress(int x, int y) const;
    uint64_t GetFlags() const { return flags_; }
    bool HasFlags(uint64_t mask) const { return (flags_ & mask) != 0; }
    const WString& GetFileName() const { return fileName_; }
    /// True if the file contains the picture rotated by 90 degrees, as some cameras store it. The bitmap
    /// itself is upright.
    bool IsRotatedInFile() const { return liesInFile_; }
    void SetRotatedInFile(bool lies) { liesInFile_ = lies; }
    /// Sets the largest size at which the whole picture is shown. Larger photographs are loaded at a reduced
    /// resolution to save memory. 0 means any size.
    void SetLargestDisplaySize(int width, int height) {
        largestWidth_ = width;
        largestHeight_ = height;
    }
    /// Factor by which the picture was reduced while loading; 1 for full resolution.
    int GetReductionFactor() const { return reduction_; }
    void SetReductionFactor(int reduction) { reduction_ = reduction; }
    /// Returns the factor by which a picture of this size is reduced while loading.
    int ReductionFactorForSize(int width, int height) const;
    bool IsLargeEnoughFor(int width, int height) const {
        return reduction_ == 1 || (width > 0 && height > 0 && width <= width_ && height <= height_);
    }
    /// Sets the file name of the picture, if the pixels were not loaded by this object.
    void SetFileName(const WString& name) { fileName_ = name; }
    int CalcMemUsage() const;

    /// Returns a pixel of a locked bitmap, or 0 outside the bitmap and with 8 bits per pixel. Pixels with 24
    /// and 32 bits have the form 0x00RRGGBB.
    uint32_t GetPixel(int x, int y) const;
    Colour GetPixelColour(int x, int y) const;
    void SetPixel(int x, int y, uint32_t pixel);
    void SetPixelColour(int x, int y, const Colour& colour) { SetPixel(x, y, ColourToPixel(colour)); }
    /// Reads a row of pixels and converts them to 0x00RRGGBB.
    void ReadRow(int y, uint32_t* rgb) const;
    uint32_t ColourToPixel(const Colour& colour) const { return format_.ColourToPixel(colour); }
    Colour PixelToColour(uint32_t pixel) const { return format_.PixelToColour(pixel); }

    // Besides its colour, each pixel can have an opacity from 0 (transparent) to 255 (opaque), called
    // coverage. If a picture is copied to a bitmap with coverage, its coverage is copied, too. Otherwise, its
    // pixels are blended with those of the bitmap.
    bool HasPixelOpacity() const { return coverage_ != nullptr; }
    /// Adds or removes the coverage, i.e. the opacity of each pixel. New coverage is 0 (transparent)
    /// everywhere.
    void SetPixelOpacityEnabled(bool on);
    /// Returns the opacity of the pixels in a row. Null if the bitmap has no transparency.
    uint8_t* GetPixelOpacityRow(int y) const { return coverage_ ? coverage_->Row(y) : nullptr; }
    /// True if the pixel is more than half opaque.
    bool IsPixelOpaque(int x, int y) const;
    /// Draws something whose transparency is unknown: `draw` is called twice, on two different backgrounds.
    /// Pixels that are equal both times are opaque.
    void DrawWithTransparency(const std::function<void()>& draw);

    // Clipping, lines and filled areas; implemented in BitmapDraw.cpp
    /// Limits drawing to `area` until PopClip is called. Unlike with ClipGuard, `area` may extend beyond the
    /// previous clip rectangle.
    const Rect& PushClip(const Rect& area);
    void PopClip();
    const Rect& GetClipRectangle() const { return clip_; }
    /// Returns the clip rectangle in whole pixels, limited to the bitmap.
    PixelRect GetClipPixels() const;
    /// Limits the area to the clip rectangle. Returns false and leaves the area unchanged if they do not
    /// overlap.
    bool ClipRect(Rect& area) const;
    /// Draws a line without its lower end, or without its right end if it is horizontal.
    void DrawLine(double x1, double y1, double x2, double y2, const Colour& colour);
    /// Fill an area. Its width (FillSpanX) or height (FillSpanY) may be negative.
    void FillSpanX(const Rect& area, const Colour& colour);
    void FillSpanY(const Rect& area, const Colour& colour);
    /// Fills an area. It is opaque by default. With BLIT_ALPHA, `params` contains the opacity.
    void FillRect(const Rect& area, const Colour& colour, uint32_t mode = BLIT_COPY,
                  const BlitParams& params = {});
    /// Replaces the pixel value `oldPixel` by `newPixel` in an area. If both are equal, `newPixel` is changed
    /// slightly first, so that the caller can recognise the replaced pixels.
    void ReplacePixelValue(const Rect& area, uint32_t oldPixel, uint32_t& newPixel);

    // Dashed selection frames; implemented in BitmapDashes.cpp. `phase` tells at which point of the dash
    // pattern the line begins. The functions return the phase at the end of the line, so that the next line
    // can continue the pattern. The functions for single lines return -1 if the line is outside the clip
    // rectangle.
    int DrawDashedHLine(const Rect& line, int dashLength, int phase, const Colour& first,
                        const Colour& second);
    int DrawDashedVLine(const Rect& line, int dashLength, int phase, const Colour& first,
                        const Colour& second);
    /// Draws a dashed rectangle. `skip` is the sum of the sides that are not drawn: top (1), right (2),
    /// bottom (4), left (8).
    int DrawDashedRect(const Rect& area, int dashLength, int phase, const Colour& first, const Colour& second,
                       int skip = 0);

    // Copying between bitmaps; implemented in BitmapBlit.cpp
    /// Draws an area of `source`, scaled to the size of `destArea`. An area that is not set or has the size 0
    /// means the whole bitmap.
    void Blit(const Bitmap& source, const Rect& sourceArea = {}, const Rect& destArea = {},
              uint32_t mode = BLIT_COPY, const BlitParams& params = {});
    /// Copies an area between bitmaps whose pixel formats may differ. With `smooth`, pixels are averaged when
    /// the size changes.
    bool CopyConverted(const Bitmap& source, const Rect& sourceArea = {}, const Rect& destArea = {},
                       bool smooth = false);
    /// Returns a copy of an area, reduced to the given size by averaging pixels. Returns null if there is not
    /// enough memory. To save time, PrepareReducedCopy can calculate a copy of the whole picture in advance.
    std::unique_ptr<Bitmap> CreateReducedCopy(const Rect& area, int width, int height) const;
    void PrepareReducedCopy(int width, int height);
    /// Fills `area` with repeated copies of `sourceArea`. The copies are aligned to the top left corner of
    /// this bitmap, not of `area`.
    bool TileRect(const Bitmap& source, const Rect& sourceArea, const Rect& area);
    /// Like TileRect, but the copies are repeated only horizontally (TileColumns) or vertically (TileRows),
    /// and stretched to the size of this bitmap in the other direction.
    bool TileColumns(const Bitmap& source, const Rect& sourceArea, const Rect& area);
    bool TileRows(const Bitmap& source, const Rect& sourceArea, const Rect& area);

    // Frames and shapes; implemented in BitmapFrame.cpp
    /// Draws a frame. The top line is interrupted from `gapStart` to `gapEnd`, where a caption can be drawn.
    void DrawFrame(const Rect& area, const FrameStyle& style, int gapStart = 0, int gapEnd = 0);
    void FillChequered(const Rect& area, int cellWidth, int cellHeight, const Colour& first,
                       const Colour& second);
    void DrawCircle(int centreX, int centreY, int radius, const Colour& colour);
    void FillCircle(int centreX, int centreY, int radius, const Colour& colour);

    // Picture files; implemented in BitmapFile.cpp
    /// Loads a picture file. With `resizeToImage`, the bitmap gets the size of the picture. Otherwise, the
    /// picture is scaled to the size of the bitmap.
    bool Load(const WString& name, bool resizeToImage);
    /// Loads a picture file. Can be called on a background thread if no other thread uses the bitmap
    /// meanwhile. Supports only PNG and JPEG, and pictures of up to `mostBytes`. Returns false if loading
    /// fails, without an error message. The main thread then loads the picture again and reports the error.
    bool LoadInBackground(const WString& name, int64_t mostBytes, const std::stop_token& stop);
    bool LoadFromBank(const Bank& bank, int row, int column);
    /// Saves the bitmap. The extension of the file name determines the format. Throws veltroFileException
    /// with the reason if saving fails.
    void Write(const WString& name) const;
    /// Saves the bitmap like Write, but returns false if that fails. If `name` is empty, the user is asked
    /// for a file name.
    bool Save(WString& name) const;
    /// True if the picture file can be shown without the plug-in for additional formats. Only drawings and
    /// raw pictures are recognised by their extension, all others by their contents.
    static bool IsReadableWithoutPlugIn(const WString& name);
    static bool GetBitmapSize(const WString& name, int& width, int& height);
    bool CopyFromTransMap(FIBITMAP* image);
    bool CopyToTransMap(FIBITMAP* image) const;

    // Text; implemented in text/BitmapText.cpp
    /// Draws a text, which may contain markup. The default font is used if `face` is empty, and the default
    /// size if `size` is 0.
    void Text(int x, int y, const WString& text, const WString& face = {}, int size = 0);

private:
    friend class BitmapBlit;

    bool CreateSurface(int width, int height);
    const Surface& DrawingBuffer() const { return *buffers_[(currentBuffer_ + 1) % buffers_.size()]; }
    Surface& DrawingBuffer() { return *buffers_[(currentBuffer_ + 1) % buffers_.size()]; }
    void ResetClip();

    /// The pixels of the bitmap. Usually, there is only one buffer. If there are several, one of them is
    /// displayed while the program draws into the next one. Flip then displays that one.
    std::vector<std::unique_ptr<Surface>> buffers_;
    std::unique_ptr<Surface> coverage_;
    /// Reduced copy of the picture, calculated in advance by PrepareReducedCopy. CreateReducedCopy returns it
    /// if the requested size is the same.
    mutable std::unique_ptr<Bitmap> reduced_;
    size_t currentBuffer_ = 0;
    int bufferCount_ = 1;
    int width_ = 0;
    int height_ = 0;
    PixelFormat format_;
    bool followsDisplay_ = true;
    uint64_t flags_ = 0;
    uint8_t* pixels_ = nullptr;
    int lockCount_ = 0;
    bool purged_ = false;
    bool liesInFile_ = false;
    int largestWidth_ = 0;
    int largestHeight_ = 0;
    int reduction_ = 1;
    Rect clip_;
    std::vector<Rect> clipStack_;
    WString fileName_;
    Bank* bank_ = nullptr;
    int bankRow_ = 0;
    int bankColumn_ = 0;
};

/// Limits the area to its overlap with `clip`. Returns false and leaves the area unchanged if they do not
/// overlap.
bool ClipRectToRect(Rect& area, const Rect& clip);

/// Locks a bitmap during the lifetime of this object, which converts to false if locking failed.
class BitmapLock {
public:
    explicit BitmapLock(Bitmap& bitmap) : bitmap_(bitmap), locked_(bitmap.Lock() > 0) {}
    ~BitmapLock() {
        if (locked_) bitmap_.Unlock();
    }
    BitmapLock(const BitmapLock&) = delete;
    BitmapLock& operator=(const BitmapLock&) = delete;
    explicit operator bool() const { return locked_; }

private:
    Bitmap& bitmap_;
    const bool locked_;
};

/// Reduces the clip rectangle of a bitmap during the lifetime of this object. To draw outside the present
/// clip rectangle, use PushClip.
class ClipGuard {
public:
    ClipGuard(Bitmap& bitmap, const Rect& area);
    ~ClipGuard() { bitmap_.PopClip(); }
    ClipGuard(const ClipGuard&) = delete;
    ClipGuard& operator=(const ClipGuard&) = delete;

private:
    Bitmap& bitmap_;
};

} // namespace ambrel
