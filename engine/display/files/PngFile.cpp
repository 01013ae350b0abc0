/*
 * Loads a PNG file into one buffer, checks its chunks in order and keeps what drawing needs. The
 * constructor repeats two steps: ReadChunk takes the chunk at at_ and advances, then Handle checks
 * it against what came before and stores or ignores it. Image data, transparency and profile are
 * not copied out but point into bytes_, so they are valid only as long as the PngFile. ReadHeader
 * and CountPngPictures work without this buffer and read just the start of a file.
 */
#include "engine/display/files/PngFile.h"

#include "engine/display/files/GraphicsException.h"
#include "engine/display/files/Inflater.h"
#include "engine/host/files/Files.h"

#include <algorithm>
#include <cstring>
#include <zlib.h>

namespace ambrel {

namespace {

constexpr uint8_t Signature[] = {0x89, 'P', 'N', 'G', 0x0D, 0x0A, 0x1A, 0x0A};
// Limit for chunk lengths. ParseHeader uses the same limit for width and height.
constexpr uint32_t LargestChunk = 0x7FFFFFFF;

// Packs four letters with the first one in the highest byte, the order in which Load32 reads them.
// Chunk types can thus be compared as numbers and used as case labels: "IHDR" becomes 0x49484452.
consteval uint32_t Type(const char (&name)[5]) {
    return uint32_t(name[0]) << 24 | uint32_t(name[1]) << 16 | uint32_t(name[2]) << 8 | uint32_t(name[3]);
}

uint32_t Load32(const uint8_t* at) {
    return uint32_t(at[0]) << 24 | at[1] << 16 | at[2] << 8 | at[3];
}

void Demand(bool condition, const char* text) {
    if (!condition) throw EPngError(text);
}

// The keyword ends with a zero byte, which must be among the first 80 bytes. Shorter chunks are
// searched only up to their end.
bool HasKeyword(const uint8_t* data, uint32_t size) {
    return std::memchr(data, 0, std::min(size, 80u)) != nullptr;
}

} // namespace

// Grey and palette pictures have a single channel. RGBA with 16 bits per sample gives 64, a
// palette picture with depth 4 gives 4.
int PngHeader::BitsPerPixel() const {
    const int channels = colourType == Rgb ? 3 : colourType == GreyAlpha ? 2 : colourType == Rgba ? 4 : 1;
    return depth * channels;
}

PngHeader PngFile::ParseHeader(const uint8_t* data, uint32_t size) {
    // Must come first, because the fields are read at fixed offsets up to data[12].
    Demand(size == 13, "Invalid Header Length");
    PngHeader header;
    header.width = Load32(data);
    header.height = Load32(data + 4);
    header.depth = data[8];
    header.colourType = data[9];
    header.interlaced = data[12] == 1;
    Demand(data[10] == 0, "Invalid Compression Method");
    Demand(data[11] == 0, "Invalid Filter Method");
    Demand(data[12] <= 1, "Invalid Interlace Method");
    const int depth = header.depth;
    Demand(depth == 1 || depth == 2 || depth == 4 || depth == 8 || depth == 16, "Invalid Bit Depth");
    switch (header.colourType) {
    case PngHeader::Grey: break;
    // A palette index has at most 8 bits, which matches the 256 entries of palette_.
    case PngHeader::Palette: Demand(depth <= 8, "Invalid Bit Depth for Color Type"); break;
    case PngHeader::Rgb:
    case PngHeader::GreyAlpha:
    case PngHeader::Rgba: Demand(depth >= 8, "Invalid Bit Depth for Color Type"); break;
    default: throw EPngError("Invalid Color Type");
    }
    // The subtraction is unsigned, so a size of 0 becomes 0xFFFFFFFF and fails the same comparison
    // as sizes above 0x7FFFFFFF.
    Demand(header.width - 1 < LargestChunk && header.height - 1 < LargestChunk, "Invalid Image Size");
    return header;
}

PngHeader PngFile::ReadHeader(VeltroFile& file) {
    // Signature, length and type, contents of IHDR, and CRC: 33 bytes. The length is therefore at
    // 8, the type at 12, the contents at 16 and the CRC at 29.
    uint8_t bytes[8 + 8 + 13 + 4];
    file.ReadExact(bytes, sizeof(bytes));
    Demand(std::equal(std::begin(Signature), std::end(Signature), bytes), "Not a PNG file");
    Demand(Load32(bytes + 12) == Type("IHDR"), "Missing IHDR block");
    // The CRC covers the type and the 13 bytes of contents, but not the length, which ParseHeader
    // checks.
    Demand(crc32(0, bytes + 12, 17) == Load32(bytes + 29), "Invalid CRC");
    return ParseHeader(bytes + 16, Load32(bytes + 8));
}

PngFile::PngFile(VeltroFile& file) {
    const size_t size = file.RemainingBytes();
    bytes_ = std::make_unique_for_overwrite<uint8_t[]>(size + Inflater::InputSlack);
    at_ = bytes_.get();
    end_ = at_ + file.ReadBytes(at_, size);
    // The buffer is allocated uninitialised. Bytes read beyond the end of the file must have a
    // defined value.
    std::memset(end_, 0, Inflater::InputSlack);

    Demand(end_ - at_ >= 8 && std::equal(std::begin(Signature), std::end(Signature), at_), "Not a PNG file");
    at_ += sizeof(Signature);
    Chunk chunk;
    Demand(ReadChunk(chunk) && chunk.type == Type("IHDR"), "Missing IHDR block");
    header_ = ParseHeader(chunk.data, chunk.size);
    // lastType_ changes only after Handle, which needs the type of the preceding chunk. The loop
    // also ends when ReadChunk finds no further chunk, so a missing IEND is tolerated. Anything
    // after IEND is ignored.
    while (lastType_ != Type("IEND") && ReadChunk(chunk)) {
        Handle(chunk);
        lastType_ = chunk.type;
    }
    Demand(imageData_, "Image Contains no Pixel Data");
}

/// Reads the next chunk. Returns false at the end of the file. If the image data are cut off, returns the
/// existing part, because it may still contain the complete picture.
bool PngFile::ReadChunk(Chunk& chunk) {
    if (end_ - at_ < 8) return false;
    chunk.size = Load32(at_);
    chunk.type = Load32(at_ + 4);
    chunk.data = at_ + 8;
    Demand(chunk.size <= LargestChunk, "Block length too large");
    const size_t left = end_ - chunk.data;
    // The 4 bytes are the CRC after the contents. The sum is calculated as size_t so that it does
    // not wrap at 32 bits.
    if (left < size_t(chunk.size) + 4) {
        Demand(chunk.type == Type("IDAT"), "Premature End-Of-File");
        // With a length of 1000 and 600 bytes left, the size becomes 600. With 1002 left, only the
        // CRC is cut off and the size stays 1000. The CRC is not checked in either case, and
        // setting at_ to the end makes the next call return false.
        chunk.size = static_cast<uint32_t>(std::min<size_t>(chunk.size, left));
        at_ = end_;
        return true;
    }
    Demand(crc32(0, at_ + 4, chunk.size + 4) == Load32(chunk.data + chunk.size), "Invalid CRC");
    at_ += size_t(chunk.size) + 12;
    return true;
}

void PngFile::Handle(const Chunk& chunk) {
    const uint32_t size = chunk.size;
    const bool afterPalette = paletteSize_ > 0;
    const bool afterData = imageData_ != nullptr;
    const bool inColour = header_.colourType == PngHeader::Rgb || header_.colourType == PngHeader::Rgba;
    // Set as soon as another chunk directly follows image data, and never reset. IEND does not
    // count, because it is the regular end.
    interrupted_ |= lastType_ == Type("IDAT") && chunk.type != Type("IDAT") && chunk.type != Type("IEND");
    switch (chunk.type) {
    case Type("IHDR"): throw EPngError("Duplicate IHDR Block");
    case Type("PLTE"): ReadPaletteChunk(chunk); break;
    case Type("IDAT"): AddImageData(chunk); break;
    case Type("IEND"): break;
    case Type("bKGD"): Demand(!inColour || size >= 6, "bKGD Chunk too small"); break;
    case Type("gAMA"):
        Demand(!afterPalette, "gAMA chunk may not occur after PLTE");
        Demand(!afterData, "gAMA chunk may not occur after IDAT");
        Demand(size >= 4, "gAMA chunk too small");
        break;
    case Type("cHRM"):
        Demand(!afterPalette, "cHRM chunk may not occur after PLTE");
        Demand(!afterData, "cHRM chunk may not occur after IDAT");
        Demand(size == 32, "Invalid cHRM chunk length");
        break;
    case Type("hIST"):
        Demand(afterPalette, "hIST chunk may not appear before PLTE");
        Demand(!afterData, "hIST chunk must appear before IDAT");
        Demand(size == 2 * paletteSize_, "Bad size for hIST chunk");
        break;
    case Type("sBIT"): {
        // Indexed by colour type. The zeros at 1 and 5 are never used, because ParseHeader rejects
        // these types. A palette picture needs 3 bytes, as its colours are RGB.
        constexpr uint32_t least[] = {1, 0, 3, 3, 2, 0, 4};
        Demand(!afterData, "sBIT chunk must occur before IDAT chunks");
        Demand(!afterPalette, "sBIT chunk must occur before PTLE chunk");
        Demand(size >= least[header_.colourType], "sBIT chunk length invalid");
        break;
    }
    case Type("tRNS"):
        Demand(!afterData, "tRNS chunk must come before IDAT chunks");
        transparency_ = {chunk.data, size};
        break;
    // A profile may even come after image data. It is not overwritten then, because interrupted_
    // is already set and AddImageData moves nothing more.
    case Type("iCCP"): profile_ = {chunk.data, size}; break;
    case Type("pHYs"):
        Demand(!afterData, "pHYS chunk must come before IDAT chunks");
        Demand(size == 9, "pHYs chunk size invalid");
        Demand(chunk.data[8] <= 1, "pHYs contains an invalid unit");
        break;
    case Type("tIME"): Demand(size == 7, "tIME chunk size invalid"); break;
    case Type("tEXt"): Demand(HasKeyword(chunk.data, size), "tEXt keyword not found"); break;
    case Type("zTXt"): Demand(HasKeyword(chunk.data, size), "ZEXt keyword not found"); break;
    // This bit makes the first letter of the type lower case, which marks a chunk that decoders
    // may ignore. Unknown chunks with an upper-case first letter are needed to show the picture,
    // so they are an error.
    default: Demand(chunk.type & 0x20000000, "Unknown critical chunk"); break;
    }
}

std::vector<uint8_t> PngFile::ReadProfile() const {
    constexpr uLongf Largest = 4 << 20;
    const auto nameEnd = std::ranges::find(profile_, 0);
    // The name of the profile must be followed by at least three bytes: a zero byte, the compression method
    // and the data.
    if (profile_.end() - nameEnd < 3) return {};
    const std::span packed(nameEnd + 2, profile_.end());
    std::vector<uint8_t> profile;
    // The chunk does not tell the unpacked size, so buffers of 64 KB, 256 KB, 1 MB and 4 MB are
    // tried. Only Z_BUF_ERROR, a buffer that is too small, leads to another attempt. After a
    // failure the profile is empty, also if 4 MB are not enough.
    for (uLongf room = 1 << 16; room <= Largest; room *= 4) {
        profile.resize(room);
        uLongf size = room;
        const int result = uncompress(profile.data(), &size, packed.data(), packed.size());
        profile.resize(result == Z_OK ? size : 0);
        if (result != Z_BUF_ERROR) break;
    }
    return profile;
}

uint32_t CountPngPictures(const WString& name) {
    if (!name.HasExtension("png") || !FileExists(name)) return 0;
    try {
        DiskFile file(name, VeltroFile::Reading);
        uint8_t start[sizeof(Signature)], chunk[8], count[4];
        file.ReadExact(start, sizeof(start));
        if (!std::equal(std::begin(start), std::end(start), Signature)) return 0;
        // Read the chunks until the image data (IDAT) begin. If there is a chunk with the number of frames
        // (acTL), it comes before them.
        while (true) {
            file.ReadExact(chunk, sizeof(chunk));
            const uint32_t type = Load32(chunk + 4);
            if (type == Type("IDAT")) return 1;
            if (type == Type("acTL")) break;
            // Skips the contents and the 4 bytes of the CRC, which is not checked here.
            file.Seek(int64_t{Load32(chunk)} + 4, VeltroFile::FromHere);
        }
        // The number of frames is the first field of acTL.
        file.ReadExact(count, sizeof(count));
        return Load32(count);
    } catch (const std::exception&) {
        // Errors while opening or reading count as "not a PNG file", including a file that ends
        // before IDAT or acTL.
        return 0;
    }
}

void PngFile::ReadPaletteChunk(const Chunk& chunk) {
    Demand(paletteSize_ == 0, "Duplicate PLTE block");
    Demand(header_.colourType != PngHeader::Grey && header_.colourType != PngHeader::GreyAlpha,
           "Grayscale image contains a PLTE block");
    Demand(chunk.size % 3 == 0, "PLTE chunk length not divisible by 3");
    // 256 colours of 3 bytes. This keeps the loop below within palette_.
    Demand(chunk.size <= 768, "PLTE chunk length too large");
    paletteSize_ = chunk.size / 3;
    for (uint32_t i = 0; i < paletteSize_; ++i)
        palette_[i] = chunk.data[3 * i] << 16 | chunk.data[3 * i + 1] << 8 | chunk.data[3 * i + 2];
}

/// Adds the contents of an image data chunk. A file can contain several of them. They are moved together
/// within the buffer that contains the file, so that the image data are in one piece.
void PngFile::AddImageData(const Chunk& chunk) {
    if (!imageData_) {
        Demand(header_.colourType != PngHeader::Palette || paletteSize_ > 0,
               "PLTE block must occur before IDAT");
        // The cast is allowed because the chunk lies in bytes_, which this object owns and may
        // change.
        imageData_ = const_cast<uint8_t*>(chunk.data);
    } else if (interrupted_) {
        // Image data after an interruption are only noted, not added.
        hasMore_ = true;
        return;
    } else {
        // Closes the gap of 12 bytes (CRC, length and type) between two chunks. Source and target
        // can overlap, so memcpy would not do. The target lies before at_, so chunks that are
        // still to be read stay intact.
        std::memmove(imageData_ + imageSize_, chunk.data, chunk.size);
    }
    imageSize_ += chunk.size;
}

} // namespace ambrel
