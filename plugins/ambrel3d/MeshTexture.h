#pragma once

#include "engine/host/files/FileEdition.h"
#include "engine/host/plugins/Veltro3D.h"

#include <cstddef>
#include <future>
#include <stop_token>
#include <vector>

namespace ambrel {

/// A square picture with pixels 0x00RRGGBB. After the last column and row, the first two columns and rows are
/// repeated, so that interpolation needs no special case at the edges.
class TextureLevel {
public:
    explicit TextureLevel(int size)
        : size_(size), pixels_(static_cast<size_t>(PixelsPerRow()) * PixelsPerRow()) {}

    int Size() const { return size_; }
    int PixelsPerRow() const { return size_ + Border; }
    const uint32_t* Pixels() const { return pixels_.data(); }
    uint32_t* Row(int y) { return pixels_.data() + static_cast<size_t>(y) * PixelsPerRow(); }
    void CopyEdgesToBorder();

private:
    static constexpr int Border = 2;

    int size_;
    std::vector<uint32_t> pixels_;
};

/// Result of reading a texture file on another thread.
struct ReadTexture {
    /// The picture in several sizes, the largest first. Empty if the file cannot be read.
    std::vector<TextureLevel> levels;
    bool isWhole = true; ///< true if the file contains no higher resolution
};

/// A texture in the required size, together with smaller copies.
class MeshTexture {
public:
    static constexpr int LargestSize = 4096;
    /// A texture looks sharp enough if it has at least this number of pixels for each pixel of the screen.
    static constexpr float SharpEnough = 0.84f;

    /// Returns the width and height of the square texture for a picture. This is the longer side of the
    /// picture, rounded up to a power of two if it is at most 256.
    static int TextureSizeFor(int width, int height);

    /// Creates an empty texture to draw into.
    MeshTexture(int width, int height) { read_.levels.emplace_back(TextureSizeFor(width, height)); }
    /// Creates a texture whose file is read when its size on the screen is known.
    explicit MeshTexture(const WString& file) : fileName(file), edition(ReadFileEdition(file)) {
        read_.isWhole = false;
    }
    ~MeshTexture() { stop_.request_stop(); }

    bool IsEmpty() const { return read_.levels.empty(); }
    const TextureLevel& LargestTextureLevel() const { return read_.levels.front(); }
    TextureLevel& LargestTextureLevel() { return read_.levels.front(); }
    /// Returns the smallest copy that is sharp enough if the whole texture is `pixels` wide on the screen. If
    /// none is, returns the largest one. Null if the texture is empty.
    const TextureLevel* FindReducedCopy(float pixels) const;
    bool HasReducedCopies() const { return read_.levels.size() > 1; }

    /// True if the file must be read, or read again, to get the texture in this size.
    bool IsTextureTooSmall(int size) const {
        return !read_.isWhole && (IsEmpty() || LargestTextureLevel().Size() < size);
    }
    /// Stores the future result of another thread, which is reading the texture's file in this size.
    void SetPendingRead(std::future<ReadTexture> reading, int size);
    std::stop_token StopToken() const { return stop_.get_token(); }
    /// Size in which the file is being read, or 0.
    int PendingTextureSize() const { return reading_.valid() ? readingSize_ : 0; }
    bool IsReady() const;
    /// Uses the result of the reading thread if it is ready. If `waits` is true, waits for the thread.
    void Take(bool waits);
    /// Discards the contents. Must be called when the file has changed.
    void DiscardTextureContents();

    /// Returns the memory in bytes: that of the present copies or of those being read, whichever is more.
    size_t Memory() const;
    /// Returns the pixels, so that other code can draw into the texture at any time.
    RenderTarget Surface();
    /// Updates the repeated rows and columns at the edges. Must be called before each use, because other code
    /// may have changed the pixels.
    void Prepare() {
        if (isShared_) read_.levels.front().CopyEdgesToBorder();
    }

    /// Name of the texture's file, or empty if it has none.
    const WString fileName;
    FileEdition edition;
    int references = 1;

private:
    ReadTexture read_;
    bool isShared_ = false;
    int readingSize_ = 0;
    std::stop_source stop_;
    std::future<ReadTexture> reading_; ///< result of the reading thread; the destructor waits for this thread
};

} // namespace ambrel
