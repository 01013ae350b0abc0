#pragma once

#include "engine/host/VeltroFile.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace ambrel {

struct PngHeader {
    uint32_t width = 0;
    uint32_t height = 0;
    int depth = 0; ///< bits of a sample
    int colourType = 0;
    bool interlaced = false;

    enum ColourType { Grey = 0, Rgb = 2, Palette = 3, GreyAlpha = 4, Rgba = 6 };

    int BitsPerPixel() const;
    uint64_t RowSize(uint64_t pixels) const { return (pixels * BitsPerPixel() + 7) / 8; }
};

/// The chunks of a PNG file: checks all of them and keeps what drawing needs. Throws EPngError.
class PngFile {
public:
    /// Reads from the file's present position to its end.
    explicit PngFile(VeltroFile& file);

    static PngHeader ReadHeader(VeltroFile& file);

    const PngHeader& Header() const { return header_; }
    /// 0x00RRGGBB; black where the file names no colour.
    const std::array<uint32_t, 256>& Palette() const { return palette_; }
    /// Whether pixels can be less than opaque.
    bool HasTransparency() const {
        return header_.colourType == PngHeader::GreyAlpha || header_.colourType == PngHeader::Rgba ||
               !transparency_.empty();
    }
    /// The opacities of the palette's first colours, or the samples of the one colour that is transparent,
    /// two bytes each.
    std::span<const uint8_t> Transparency() const { return transparency_; }
    /// The ICC profile of its colours; empty without one.
    std::vector<uint8_t> ReadProfile() const;
    /// The compressed picture in one piece, with readable bytes behind it.
    std::span<const uint8_t> ImageData() const { return {imageData_, imageSize_}; }
    /// What is wrong when the image data ends before the picture does.
    const char* EarlyEndError() const {
        return interrupted_ ? "IDAT Block Expected" : "Premature End-Of-File";
    }
    /// Whether image data came again after other chunks.
    bool HasMoreImageData() const { return hasMore_; }

private:
    struct Chunk {
        uint32_t type;
        const uint8_t* data;
        uint32_t size;
    };

    bool ReadChunk(Chunk& chunk);
    void Handle(const Chunk& chunk);
    void HandlePalette(const Chunk& chunk);
    void AddImageData(const Chunk& chunk);
    static PngHeader ParseHeader(const uint8_t* data, uint32_t size);

    std::unique_ptr<uint8_t[]> bytes_;
    uint8_t* at_;
    uint8_t* end_;
    PngHeader header_;
    std::array<uint32_t, 256> palette_ = {};
    uint32_t paletteSize_ = 0;
    std::span<const uint8_t> transparency_;
    std::span<const uint8_t> profile_; ///< as its chunk has it
    uint8_t* imageData_ = nullptr;
    size_t imageSize_ = 0;
    uint32_t lastType_ = 0;
    bool interrupted_ = false;
    bool hasMore_ = false;
};

/// How many pictures such a file says that it holds; 0 where there is none.
uint32_t CountPngPictures(const WString& name);
inline bool IsAnimatedPng(const WString& name) {
    return CountPngPictures(name) > 1;
}

} // namespace ambrel
