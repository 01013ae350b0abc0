#include "editor/import/PictureReader.h"

#include <algorithm>
#include <zlib.h>

namespace ambrel {

namespace {

using Format = SlidePicture::Format;

constexpr struct {
    uint16_t type;
    Format format;
} Kinds[] = {{0xF01A, Format::Metafile}, {0xF01B, Format::Metafile}, {0xF01D, Format::Jpeg},
             {0xF01E, Format::Png},      {0xF01F, Format::Bitmap},   {0xF02A, Format::Jpeg}};

/// A picture record begins with one or more identifiers, followed by the picture. Returns the size of the
/// identifiers in bytes.
size_t NumbersSize(const SlideRecord& record) {
    return record.instance & 1 ? 32 : 16;
}

std::vector<uint8_t> ReadMetafile(const SlideRecord& record) {
    const size_t words = NumbersSize(record);
    constexpr size_t WordsSize = 34, PackedWith = 32;
    constexpr uint8_t Unpacked = 0xFE;
    if (record.data.size() <= words + WordsSize) return {};
    const auto stored = record.data.subspan(words + WordsSize);
    if (record.Get<uint8_t>(words + PackedWith) == Unpacked) return {stored.begin(), stored.end()};
    uLongf size = record.Get<uint32_t>(words);
    constexpr size_t BestPacking = 1032;
    if (size > stored.size() * BestPacking) return {};
    std::vector<uint8_t> bytes(size);
    if (uncompress(bytes.data(), &size, stored.data(), stored.size()) != Z_OK) return {};
    bytes.resize(size);
    return bytes;
}

/// Adds the file header to a bitmap, because slide shows store bitmaps without it.
std::vector<uint8_t> MakeBitmapFile(std::span<const uint8_t> picture) {
    const SlideRecord header{0, 0, picture};
    const uint16_t depth = header.Get<uint16_t>(14);
    const uint32_t method = header.Get<uint32_t>(16);
    uint32_t colours = header.Get<uint32_t>(32);
    if (colours == 0 && depth <= 8) colours = 1u << depth;
    constexpr uint32_t WithMasks = 3, PlainHeader = 40, FileHeader = 14;
    const uint32_t masks = method == WithMasks && header.Get<uint32_t>(0) == PlainHeader ? 12 : 0;
    std::vector<uint8_t> file{'B', 'M'};
    const auto put = [&file](uint32_t value) {
        for (int shift = 0; shift < 32; shift += 8) file.push_back(static_cast<uint8_t>(value >> shift));
    };
    put(static_cast<uint32_t>(FileHeader + picture.size()));
    put(0);
    put(FileHeader + header.Get<uint32_t>(0) + masks + colours * 4);
    file.insert(file.end(), picture.begin(), picture.end());
    return file;
}

} // namespace

std::optional<SlidePicture> ReadPicture(const SlideRecord& record) {
    const auto kind = std::ranges::find(Kinds, record.type, [](const auto& one) { return one.type; });
    if (kind == std::end(Kinds)) return {};
    SlidePicture picture{kind->format, {}};
    const size_t start = NumbersSize(record) + 1;
    if (kind->format == Format::Metafile) {
        picture.bytes = ReadMetafile(record);
    } else if (record.data.size() > start) {
        const auto bytes = record.data.subspan(start);
        if (kind->format == Format::Bitmap)
            picture.bytes = MakeBitmapFile(bytes);
        else
            picture.bytes.assign(bytes.begin(), bytes.end());
    }
    if (picture.bytes.empty()) return {};
    return picture;
}

} // namespace ambrel
