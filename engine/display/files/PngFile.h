#pragma once

#include "engine/host/files/VeltroFile.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace ambrel {

struct PngHeader {
    uint32_t width = 0;
    uint32_t height = 0;
    int depth = 0; ///< bits per sample
    int colourType = 0;
    bool interlaced = false;

    enum ColourType { Grey = 0, Rgb = 2, Palette = 3, GreyAlpha = 4, Rgba = 6 };

    int BitsPerPixel() const;
    uint64_t BytesPerPixelRow(uint64_t pixels) const { return (pixels * BitsPerPixel() + 7) / 8; }
};

/// Reads the chunks of a PNG file, checks them, and keeps those needed for drawing. Throws EPngError if the
/// file is damaged.
class PngFile {
public:
    /// Reads from the current position in the file to its end.
    explicit PngFile(VeltroFile& file);

    static PngHeader ReadHeader(VeltroFile& file);

    const PngHeader& Header() const { return header_; }
    /// Returns the palette. Its colours have the form 0x00RRGGBB. Colours missing in the file are black.
    const std::array<uint32_t, 256>& Palette() const { return palette_; }
    /// True if the picture may contain transparent pixels.
    bool HasTransparency() const {
        return header_.colourType == PngHeader::GreyAlpha || header_.colourType == PngHeader::Rgba ||
               !transparency_.empty();
    }
    /// Returns the contents of the transparency chunk. With a palette, this is the opacity of its first
    /// colours. Otherwise, it is the one transparent colour, with two bytes for each channel.
    std::span<const uint8_t> Transparency() const { return transparency_; }
    /// Returns the ICC colour profile. Empty if there is none.
    std::vector<uint8_t> ReadProfile() const;
    /// Returns the compressed image data of the whole picture. The memory after them can also be read, up to
    /// Inflater::InputSlack bytes.
    std::span<const uint8_t> ImageData() const { return {imageData_, imageSize_}; }
    /// Returns the error message for a file whose image data end before the picture is complete.
    const char* IncompleteFileError() const {
        return interrupted_ ? "IDAT Block Expected" : "Premature End-Of-File";
    }
    /// True if the file has additional image data after other chunks. The PNG format does not allow this.
    bool HasMoreImageData() const { return hasMore_; }

private:
    struct Chunk {
        uint32_t type;
        const uint8_t* data;
        uint32_t size;
    };

    bool ReadChunk(Chunk& chunk);
    void Handle(const Chunk& chunk);
    void ReadPaletteChunk(const Chunk& chunk);
    void AddImageData(const Chunk& chunk);
    static PngHeader ParseHeader(const uint8_t* data, uint32_t size);

    std::unique_ptr<uint8_t[]> bytes_;
    uint8_t* at_;
    uint8_t* end_;
    PngHeader header_;
    std::array<uint32_t, 256> palette_ = {};
    uint32_t paletteSize_ = 0;
    std::span<const uint8_t> transparency_;
    std::span<const uint8_t> profile_; ///< contents of the chunk with the colour profile
    uint8_t* imageData_ = nullptr;
    size_t imageSize_ = 0;
    uint32_t lastType_ = 0;
    bool interrupted_ = false;
    bool hasMore_ = false;
};

/// Returns the number of frames in a PNG file, or 0 if it is not a PNG file.
uint32_t CountPngPictures(const WString& name);
inline bool IsAnimatedPng(const WString& name) {
    return CountPngPictures(name) > 1;
}

} // namespace ambrel
