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
    BITMAP_PERSISTENT = 0x4000, ///< survives DestroySurfaces, and RestoreSurfaces keeps its picture
};

/// What Bitmap::Create makes. Members left alone give a 16 x 16 bitmap in the display's format.
struct BitmapSettings {
    int width = 0;
    int height = 0;
    /// 8, 16, 24 or 32; 0 follows the display.
    int depth = 0;
    /// Loaded into the bitmap; gives the size when none is named.
    WString fileName{};
    /// An item copied into the bitmap; gives the size when none is named.
    Bank* bank = nullptr;
    int bankRow = 0;
    int bankColumn = 0;
    uint64_t flags = 0;
    int bufferCount = 1;
    /// As for Bitmap::SetLargestShown.
    int largestWidth = 0;
    int largestHeight = 0;
};

/// The drawable picture of the whole system.
///
/// All drawing is cut to the clip rectangle. Areas are doubles; a Rect's edges are inclusive.
class Bitmap {
public:
    Bitmap() = default;
    virtual ~Bitmap() = default;
    Bitmap(const Bitmap&) = delete;
    Bitmap& operator=(const Bitmap&) = delete;

    // Life: Bitmap.cpp
    bool Create(const BitmapSettings& settings);
    bool CloneFrom(const Bitmap& source);
    void Uninitialise();
    /// Shrinking keeps the memory and the pixels; growing beyond it loses them.
    bool SetSize(int width, int height);
    void DestroySurfaces();
    bool RestoreSurfaces();
    /// Purging frees the pixels; un-purging loads them again and throws std::bad_alloc when it cannot.
    void SetPurgeState(bool purge);
    bool IsPurged() const { return purged_; }
    bool IsLost() const;
    bool HasSurface() const { return !buffers_.empty(); }
    /// Fills the bitmap again from its file or bank item, if it has one.
    bool Reload();
    void Flip();

    /// The new depth of locking, 0 when there are no pixels to lock. See BitmapLock.
    int Lock(bool readOnly = false);
    int Unlock();

    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }
    int GetPitch() const { return HasSurface() ? Target().pitch : 0; }
    int GetBytesPerPixel() const { return format_.bytesPerPixel; }
    int GetBitsPerPixel() const { return format_.bitsPerPixel; }
    const PixelFormat& GetPixelFormat() const { return format_; }
    /// Null unless locked.
    uint8_t* GetPixels() const { return pixels_; }
    uint8_t* GetPixelAddress(int x, int y) const;
    uint64_t GetFlags() const { return flags_; }
    bool HasFlags(uint64_t mask) const { return (flags_ & mask) != 0; }
    const WString& GetFileName() const { return fileName_; }
    /// Whether the file holds the picture lying on a side, as cameras do; here it is upright.
    bool LiesInFile() const { return liesInFile_; }
    void SetLiesInFile(bool lies) { liesInFile_ = lies; }
    /// No more of a photograph is read than it takes to show the whole of it at this size. 0 for any size.
    void SetLargestShown(int width, int height) {
        largestWidth_ = width;
        largestHeight_ = height;
    }
    /// How many times smaller than in its file the picture is.
    int GetReduction() const { return reduction_; }
    void SetReduction(int reduction) { reduction_ = reduction; }
    /// What it will be for a picture of that size.
    int ReductionFor(int width, int height) const;
    bool IsEnoughFor(int width, int height) const {
        return reduction_ == 1 || (width > 0 && height > 0 && width <= width_ && height <= height_);
    }
    /// For a picture that did not come straight from a file.
    void SetFileName(const WString& name) { fileName_ = name; }
    int CalcMemUsage() const;

    /// 24- and 32-bit pixels read as 0x00RRGGBB; 0 outside the bitmap. The bitmap must be locked.
    uint32_t GetPixel(int x, int y) const;
    Colour GetPixelColour(int x, int y) const;
    void SetPixel(int x, int y, uint32_t pixel);
    void SetPixelColour(int x, int y, const Colour& colour) { SetPixel(x, y, ColourToPixel(colour)); }
    /// A whole row as 0x00RRGGBB, whatever the format.
    void ReadRow(int y, uint32_t* rgb) const;
    uint32_t ColourToPixel(const Colour& colour) const { return format_.ColourToPixel(colour); }
    Colour PixelToColour(uint32_t pixel) const { return format_.PixelToColour(pixel); }

    // Pictures that let the ground show through have one byte a pixel for how much they cover it, 255 for
    // all. Blits onto a bitmap without coverage obey it; plain copies onto one that has it take it along.
    bool HasCoverage() const { return coverage_ != nullptr; }
    /// New coverage is 0 everywhere.
    void SetCoverage(bool on);
    /// Null without coverage.
    uint8_t* GetCoverageRow(int y) const { return coverage_ ? coverage_->Row(y) : nullptr; }
    /// Whether a pixel hides more than half of what lies below it.
    bool Covers(int x, int y) const;
    /// Fills the bitmap with a drawing that nobody knows the coverage of: `draw` draws it on two grounds, and
    /// where they agree, it covers them.
    void DrawSeeThrough(const std::function<void()>& draw);

    // Clip, lines and fills: BitmapDraw.cpp
    /// The new clip is cut to the bitmap, not to the clip before it. See ClipGuard.
    const Rect& PushClip(const Rect& area);
    void PopClip();
    const Rect& GetClip() const { return clip_; }
    /// The clip in whole pixels, never outside the bitmap.
    PixelRect GetClipPixels() const;
    /// Cuts the area to the clip; false, with the area unchanged, when nothing is left.
    bool ClipRect(Rect& area) const;
    /// The last point is left out.
    void DrawLine(double x1, double y1, double x2, double y2, const Colour& colour);
    /// Fill after turning a negative width (height) round.
    void FillSpanX(const Rect& area, const Colour& colour);
    void FillSpanY(const Rect& area, const Colour& colour);
    /// Solid, or translucent with BLIT_ALPHA and the parameters' alpha.
    void FillRect(const Rect& area, const Colour& colour, uint32_t mode = BLIT_COPY,
                  const BlitParams& params = {});
    /// A new value equal to the old one is changed first, so that the replacement can be told apart.
    void ReplacePixelValue(const Rect& area, uint32_t oldPixel, uint32_t& newPixel);

    // Selection outlines: BitmapDashes.cpp. All return the phase at their end, the lines -1 outside the clip.
    int DrawDashedHLine(const Rect& line, int dashLength, int phase, const Colour& first,
                        const Colour& second);
    int DrawDashedVLine(const Rect& line, int dashLength, int phase, const Colour& first,
                        const Colour& second);
    /// `skip` leaves out the top (1), right (2), bottom (4) and left (8) edge.
    int DrawDashedRect(const Rect& area, int dashLength, int phase, const Colour& first, const Colour& second,
                       int skip = 0);

    // Pictures onto pictures: BitmapBlit.cpp
    /// Unset areas, and areas of size 0, mean the whole bitmap. Areas of different sizes scale.
    void Blit(const Bitmap& source, const Rect& sourceArea = {}, const Rect& destArea = {},
              uint32_t mode = BLIT_COPY, const BlitParams& params = {});
    /// A copy between any two formats; `smooth` averages instead of picking pixels.
    bool CopyConverted(const Bitmap& source, const Rect& sourceArea = {}, const Rect& destArea = {},
                       bool smooth = false);
    /// An area, averaged into a picture of that size; null without memory for it. PrepareReduced does the
    /// work for the whole picture before somebody asks.
    std::unique_ptr<Bitmap> Reduced(const Rect& area, int width, int height) const;
    void PrepareReduced(int width, int height);
    /// Repeats the source area on a grid that starts at the bitmap's origin.
    bool TileRect(const Bitmap& source, const Rect& sourceArea, const Rect& area);
    /// The same in one direction, each piece stretched over the whole height (width).
    bool TileColumns(const Bitmap& source, const Rect& sourceArea, const Rect& area);
    bool TileRows(const Bitmap& source, const Rect& sourceArea, const Rect& area);
    /// Covers the area's width and height from (0, 0) with copies of the tile.
    void Tile(const Rect& area, const Bitmap& tile);

    // Frames and shapes: BitmapFrame.cpp
    /// The gap, when given, interrupts the top edge for a caption.
    void DrawFrame(const Rect& area, const FrameStyle& style, int gapStart = 0, int gapEnd = 0);
    void FillChequered(const Rect& area, int cellWidth, int cellHeight, const Colour& first,
                       const Colour& second);
    void DrawCircle(int centreX, int centreY, int radius, const Colour& colour);
    void FillCircle(int centreX, int centreY, int radius, const Colour& colour);

    // Files: BitmapFile.cpp
    /// With `resizeToImage` the bitmap takes the picture's size, else the picture is drawn into the bitmap.
    bool Load(const WString& name, bool resizeToImage);
    /// The same, resized, for a thread that has the bitmap to itself. Only files that need no plug-in, and
    /// pictures that are not larger; whoever loads the others says what is wrong with them.
    bool LoadAside(const WString& name, int64_t mostBytes, const std::stop_token& stop);
    bool LoadFromBank(const Bank& bank, int row, int column);
    /// The extension chooses the format. Throws veltroFileException, which says why.
    void Write(const WString& name) const;
    /// The same; false when it fails. An empty name asks the user and is filled in.
    bool Save(WString& name) const;
    /// Whether programs without the plug-in for picture files show it, too. The contents tell, not the name.
    static bool IsReadByAllPrograms(const WString& name);
    static bool GetBitmapSize(const WString& name, int& width, int& height);
    bool CopyFromTransMap(FIBITMAP* image);
    bool CopyToTransMap(FIBITMAP* image) const;

    // Plain marked-up text: text/BitmapText.cpp
    /// An empty face or a size of 0 take the defaults.
    void Text(int x, int y, const WString& text, const WString& face = {}, int size = 0);

private:
    friend class BitmapBlit;

    bool CreateSurface(int width, int height);
    const Surface& Target() const { return *buffers_[(currentBuffer_ + 1) % buffers_.size()]; }
    Surface& Target() { return *buffers_[(currentBuffer_ + 1) % buffers_.size()]; }
    void ResetClip();

    /// Drawing goes to the buffer after the current one, which with a single buffer is the same.
    std::vector<std::unique_ptr<Surface>> buffers_;
    std::unique_ptr<Surface> coverage_;
    mutable std::unique_ptr<Bitmap> reduced_; ///< for the first who asks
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

/// Cuts the area to its overlap with the clip; false, with the area unchanged, when there is none.
bool ClipRectToRect(Rect& area, const Rect& clip);

/// Holds a bitmap locked for a scope; false when it could not be.
class BitmapLock {
public:
    explicit BitmapLock(Bitmap& bitmap, bool readOnly = false)
        : bitmap_(bitmap), locked_(bitmap.Lock(readOnly) > 0) {}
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

/// Narrows the clip for a scope. Who wants to draw beyond the present one calls PushClip.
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
