#pragma once

#include "engine/host/FileEdition.h"
#include "engine/host/Veltro3D.h"

#include <cstddef>
#include <future>
#include <stop_token>
#include <vector>

namespace ambrel {

/// A square picture, one 32-bit pixel 0x00RRGGBB after the other.
///
/// Two more columns and rows repeat the first ones, so that whoever mixes neighbouring pixels never looks for
/// the other edge.
class TextureLevel {
public:
    explicit TextureLevel(int size) : size_(size), pixels_(static_cast<size_t>(Pitch()) * Pitch()) {}

    int Size() const { return size_; }
    int Pitch() const { return size_ + Border; }
    const uint32_t* Pixels() const { return pixels_.data(); }
    uint32_t* Row(int y) { return pixels_.data() + static_cast<size_t>(y) * Pitch(); }
    void RepeatEdges();

private:
    static constexpr int Border = 2;

    int size_;
    std::vector<uint32_t> pixels_;
};

/// What a thread made of a picture file.
struct ReadTexture {
    std::vector<TextureLevel> levels; ///< the largest one first; none when the file cannot be read
    bool isWhole = true;              ///< the file has nothing larger
};

/// A picture for the surfaces of meshes, in the size that is needed and in smaller ones.
class MeshTexture {
public:
    static constexpr int LargestSize = 4096;
    /// How many pixels of a texture are enough for one of the screen, along each side.
    static constexpr float SharpEnough = 0.84f;

    /// The square that takes a picture of this size: a power of two up to 256, above that the longer side.
    static int SizeFor(int width, int height);

    /// A blank one, for others to draw on.
    MeshTexture(int width, int height) { read_.levels.emplace_back(SizeFor(width, height)); }
    /// One whose file is read once somebody knows how large it is seen.
    explicit MeshTexture(const WString& file) : fileName(file), edition(EditionOf(file)) {
        read_.isWhole = false;
    }
    ~MeshTexture() { stop_.request_stop(); }

    bool IsEmpty() const { return read_.levels.empty(); }
    const TextureLevel& Largest() const { return read_.levels.front(); }
    TextureLevel& Largest() { return read_.levels.front(); }
    /// The one to draw with where a whole texture would cover so many pixels; null when there is none.
    const TextureLevel* LevelFor(float pixels) const;
    bool HasLevels() const { return read_.levels.size() > 1; }

    /// Whether its file has to be read for this size.
    bool Lacks(int size) const { return !read_.isWhole && (IsEmpty() || Largest().Size() < size); }
    /// Another thread reads it in this size.
    void Expect(std::future<ReadTexture> reading, int size);
    std::stop_token StopToken() const { return stop_.get_token(); }
    /// The size in which it is being read; 0 when it is not.
    int ReadingSize() const { return reading_.valid() ? readingSize_ : 0; }
    bool IsReady() const;
    /// Takes what was read: what is finished, or, when it must, all of it.
    void Take(bool waits);
    /// Its file is another one now.
    void Forget();

    /// In bytes, also of what is being read.
    size_t Memory() const;
    /// For others to draw on at any time.
    RenderTarget Surface();
    /// To be called before each use: others may have drawn on the surface.
    void Prepare() {
        if (isShared_) read_.levels.front().RepeatEdges();
    }

    /// Empty for one that was made blank.
    const WString fileName;
    FileEdition edition;
    int references = 1;

private:
    ReadTexture read_;
    bool isShared_ = false;
    int readingSize_ = 0;
    std::stop_source stop_;
    std::future<ReadTexture> reading_; ///< its end waits for the thread
};

} // namespace ambrel
