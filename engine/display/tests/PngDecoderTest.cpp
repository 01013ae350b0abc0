/*
 * Compares PngDecoder with libpng and checks its error messages. Files for the comparison are made
 * by libpng from a Kind, decoded by both readers and compared pixel by pixel. Files for the error
 * cases are put together by hand from single blocks, with correct lengths and checksums unless a
 * case breaks them on purpose. The last test sends bitmaps through WritePng and back through the
 * decoder.
 */
#include "engine/display/files/PngDecoder.h"
#include "engine/display/files/GraphicsException.h"
#include "engine/display/files/PngWriter.h"
#include "engine/display/tests/TestBitmap.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <png.h>
#include <zlib.h>

namespace ambrel {

namespace {

using Bytes = std::vector<uint8_t>;

// Describes one file for MakePng. The tests fill it by position, so the order of the fields must
// stay as it is.
struct Kind {
    int colourType;
    int depth;
    bool interlaced = false;
    int width = 37;
    int height = 19;
    int level = 6;
    int strategy = Z_DEFAULT_STRATEGY;
    // Size of libpng's output buffer and thereby the largest size of an IDAT block. Small values
    // spread the compressed data over many blocks.
    int chunkSize = 8192;
};

// Names the failing combination in the message of ExpectSamePicture.
std::ostream& operator<<(std::ostream& out, const Kind& kind) {
    return out << "colour type " << kind.colourType << ", " << kind.depth << " bits, "
               << (kind.interlaced ? "interlaced, " : "") << kind.width << 'x' << kind.height << ", level "
               << kind.level << ", strategy " << kind.strategy << ", chunks of " << kind.chunkSize;
}

/// Creates a PNG file with gradients and noise, so that libpng uses every filter type.
Bytes MakePng(const Kind& kind) {
    Bytes file;
    // There are no error handlers here, so a libpng error ends the whole test program. A Kind must
    // therefore be a valid pair of colour type and depth.
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_set_write_fn(
        png, &file,
        [](png_structp p, png_bytep data, size_t size) {
            auto& out = *static_cast<Bytes*>(png_get_io_ptr(p));
            out.insert(out.end(), data, data + size);
        },
        nullptr);
    png_set_IHDR(png, info, kind.width, kind.height, kind.depth, kind.colourType,
                 kind.interlaced ? PNG_INTERLACE_ADAM7 : PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    if (kind.colourType == PNG_COLOR_TYPE_PALETTE) {
        // Has an entry for each index that the depth allows, such as 16 for 4 bits. The pixel
        // bytes are partly random, so any index can occur.
        std::vector<png_color> palette(1 << kind.depth);
        for (size_t i = 0; i < palette.size(); ++i)
            palette[i] = {png_byte(i * 3 + 1), png_byte(255 - i), png_byte(i * 7)};
        png_set_PLTE(png, info, palette.data(), static_cast<int>(palette.size()));
    }
    // The compression settings and the palette must be in place before the first blocks and rows
    // are written.
    png_set_compression_level(png, kind.level);
    png_set_compression_strategy(png, kind.strategy);
    png_set_compression_buffer_size(png, kind.chunkSize);
    png_set_filter(png, 0, PNG_ALL_FILTERS);
    png_write_info(png, info);

    // Is known once the header is set and counts packed bytes: 37 pixels of 1 bit take 5 bytes.
    const size_t rowSize = png_get_rowbytes(png, info);
    Noise noise;
    std::vector<Bytes> rows(kind.height, Bytes(rowSize));
    std::vector<png_bytep> pointers;
    for (int y = 0; y < kind.height; ++y) {
        for (size_t i = 0; i < rowSize; ++i) {
            const uint32_t random = noise.Next();
            // Two of every seven rows are noise. The others are gradients in which about one byte
            // in 16 is raised by 1: for y = 3 and i = 5 the value is 10 + 3 * 2 = 16, or 17.
            rows[y][i] =
                static_cast<uint8_t>(y % 7 < 2 ? random : i * 2 + y * (1 + i % 4) + (random % 16 == 0));
        }
        pointers.push_back(rows[y].data());
    }
    // Takes the whole picture at once, so libpng can go through the rows several times for
    // interlaced files. The row buffers must stay alive until then.
    png_write_image(png, pointers.data());
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return file;
}

/// Returns the pixels that libpng reads, as red, green and blue.
std::vector<uint32_t> ReadWithLibrary(const Bytes& file) {
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // The reading position. Its address is given to libpng, and the callback moves it forward by
    // the bytes that were copied.
    const uint8_t* at = file.data();
    png_set_read_fn(png, &at, [](png_structp p, png_bytep data, size_t size) {
        auto& from = *static_cast<const uint8_t**>(png_get_io_ptr(p));
        std::copy_n(from, size, data);
        from += size;
    });
    // The transformations bring every kind of file to three bytes per pixel, which the loop below
    // relies on. Of 16-bit channels the high byte is kept, and opacity is dropped without
    // blending.
    png_read_png(png, info,
                 PNG_TRANSFORM_STRIP_16 | PNG_TRANSFORM_STRIP_ALPHA | PNG_TRANSFORM_EXPAND |
                     PNG_TRANSFORM_GRAY_TO_RGB,
                 nullptr);
    std::vector<uint32_t> pixels;
    png_bytepp rows = png_get_rows(png, info);
    for (png_uint_32 y = 0; y < png_get_image_height(png, info); ++y)
        for (png_uint_32 x = 0; x < png_get_image_width(png, info); ++x)
            pixels.push_back(rows[y][3 * x] << 16 | rows[y][3 * x + 1] << 8 | rows[y][3 * x + 2]);
    // Also frees the rows that libpng allocated, so the pixels must have been copied before.
    png_destroy_read_struct(&png, &info, nullptr);
    return pixels;
}

// The bitmap must already have its size and depth, because the decoder fits the picture to it.
void Decode(const Bytes& file, Bitmap& bitmap) {
    MemoryFile stream(file);
    BitmapLock lock(bitmap);
    PngDecoder().Decode(stream, bitmap);
}

void ExpectSamePicture(const Kind& kind) {
    const Bytes file = MakePng(kind);
    int width = 0;
    int height = 0;
    MemoryFile stream(file);
    ASSERT_TRUE(PngDecoder().ReadSize(stream, width, height));
    ASSERT_EQ(width, kind.width);
    ASSERT_EQ(height, kind.height);
    Bitmap bitmap;
    Make(bitmap, width, height, 32);
    // Marks the top byte of each pixel. The decoder must write the colour and leave this byte
    // alone, so a file pixel 0x102030 is expected as 0xAB102030.
    Fill(bitmap, 0xAB000000);
    Decode(file, bitmap);
    std::vector<uint32_t> expected = ReadWithLibrary(file);
    for (uint32_t& pixel : expected) pixel |= 0xAB000000;
    std::vector<uint32_t> pixels;
    for (int y = 0; y < height; ++y)
        for (const uint32_t pixel : Row(bitmap, y)) pixels.push_back(pixel);
    // Comparing inside EXPECT_TRUE makes a failure print the kind of file instead of two long
    // lists of pixels.
    EXPECT_TRUE(pixels == expected) << kind;
}

// Adds a block as length, type, data and checksum, with numbers in big-endian order. The 13 bytes
// of Header thus become a block of 25 bytes.
void Append(Bytes& file, const char* type, Bytes data) {
    const auto put = [&](uint32_t value) {
        for (int shift = 24; shift >= 0; shift -= 8) file.push_back(static_cast<uint8_t>(value >> shift));
    };
    // The length counts the data without the type, but the checksum covers both. The length must
    // therefore be written before the type is put in front of the data.
    put(static_cast<uint32_t>(data.size()));
    data.insert(data.begin(), type, type + 4);
    file.insert(file.end(), data.begin(), data.end());
    put(static_cast<uint32_t>(crc32(0, data.data(), static_cast<uInt>(data.size()))));
}

const Bytes Signature = {0x89, 'P', 'N', 'G', 0x0D, 0x0A, 0x1A, 0x0A};
/// Header and data of a PNG file with a white and a black pixel in 24-bit colour. The data is not compressed.
const Bytes Header = {0, 0, 0, 2, 0, 0, 0, 1, 8, 2, 0, 0, 0};
const Bytes Data = {0x78, 0x01, 1, 7, 0, 0xF8, 0xFF, 0, 255, 255, 255, 0, 0, 0, 0x0E, 0xF8, 0x02, 0xFE};

// A block for MakeFile. The type must have at least four characters, because Append copies exactly
// four.
struct Piece {
    const char* type;
    Bytes data;
};

// Adds nothing but the signature of its own accord, so a test can leave out, repeat or reorder any
// block.
Bytes MakeFile(const std::vector<Piece>& pieces) {
    Bytes file = Signature;
    for (const Piece& piece : pieces) Append(file, piece.type, piece.data);
    return file;
}

// Works on a copy, so the shared constants stay intact. Changing the data before MakeFile gives a
// block with a matching checksum, and the decoder gets as far as the changed value. Changing a
// finished file breaks the checksum itself.
Bytes Changed(Bytes bytes, size_t at, uint8_t value) {
    bytes.at(at) = value;
    return bytes;
}

// Returns an empty text if decoding succeeds. The bitmap has the 2 x 1 pixels that Header
// announces. An exception of another type is not caught here and fails the test.
std::string ErrorOf(const Bytes& file) {
    Bitmap bitmap;
    Make(bitmap, 2, 1, 32);
    try {
        Decode(file, bitmap);
        return "";
    } catch (const EPngError& error) {
        return error.what();
    }
}

} // namespace

TEST(PngDecoder, AgreesWithTheSystemsLibraryOnEveryKind) {
    // Each colour type with the depths that PNG permits for it. The small sizes matter for
    // interlaced files: with 1 x 1 pixels six of the seven passes are empty.
    const std::pair<int, std::vector<int>> types[] = {
        {0, {1, 2, 4, 8, 16}}, {2, {8, 16}}, {3, {1, 2, 4, 8}}, {4, {8, 16}}, {6, {8, 16}}};
    for (const auto& [type, depths] : types)
        for (const int depth : depths)
            for (const bool interlaced : {false, true})
                for (const auto& [width, height] : {std::pair(37, 19), {1, 1}, {3, 9}, {301, 211}})
                    ExpectSamePicture({type, depth, interlaced, width, height});
}

TEST(PngDecoder, ReadsEveryWayOfPacking) {
    // A picture has 307 * (411 * 3 + 1) = 378838 bytes before compression, so the largest chunk
    // size holds it in one block, while 6 bytes cut it into a great many.
    for (const int strategy : {Z_DEFAULT_STRATEGY, Z_FILTERED, Z_HUFFMAN_ONLY, Z_RLE, Z_FIXED})
        for (const int level : {0, 1, 9})
            for (const int chunk : {6, 1000, 1000000})
                ExpectSamePicture({2, 8, false, 411, 307, level, strategy, chunk});
}

TEST(PngDecoder, ScalesToTheBitmap) {
    const Bytes file = MakePng({2, 8, false, 4, 4});
    const std::vector<uint32_t> picture = ReadWithLibrary(file);
    Bitmap bitmap;
    Make(bitmap, 2, 2, 32);
    Decode(file, bitmap);
    // When the picture is halved, the last pixel of the 2 x 2 source block is expected: column 3
    // of row 3 has index 3 * 4 + 3 = 15.
    EXPECT_EQ(RawPixel(bitmap, 1, 1), picture[15]);
    Make(bitmap, 8, 8, 32);
    Decode(file, bitmap);
    // When it is doubled, each source pixel covers 2 x 2 pixels: column 5 of row 3 comes from
    // column 2 of row 1, which is index 6.
    for (int i = 0; i < 64; ++i)
        EXPECT_EQ(RawPixel(bitmap, i % 8, i / 8), picture[i / 8 / 2 * 4 + i % 8 / 2]) << i;
}

TEST(PngDecoder, WritesEveryDepth) {
    const Bytes file = MakeFile({{"IHDR", Header}, {"IDAT", Data}, {"IEND", {}}});
    for (const int depth : {8, 16, 24, 32}) {
        Bitmap bitmap;
        Make(bitmap, 2, 1, depth);
        Decode(file, bitmap);
        // White sets all bits of the pixel at 8, 16 and 24 bits. At 32 bits the top byte is
        // expected to be 0.
        EXPECT_EQ(RawPixel(bitmap, 0, 0), depth == 8 ? 0xFFu : depth == 16 ? 0xFFFFu : 0xFFFFFFu);
        EXPECT_EQ(RawPixel(bitmap, 1, 0), 0u);
    }
}

TEST(PngDecoder, SaysWhatIsWrong) {
    const Piece header = {"IHDR", Header};
    const Piece data = {"IDAT", Data};
    const Piece end = {"IEND", {}};
    const auto withHeader = [&](size_t at, uint8_t value) {
        return MakeFile({{"IHDR", Changed(Header, at, value)}, data});
    };
    const auto withData = [&](size_t at, uint8_t value) {
        return MakeFile({header, {"IDAT", Changed(Data, at, value)}});
    };
    // Cuts the compressed data in the middle of a pixel row, so the decoder has to carry its state
    // from one IDAT block to the next.
    const Bytes half(Data.begin(), Data.begin() + 9);
    const Bytes rest(Data.begin() + 9, Data.end());
    Bytes longer = Data;
    // Lengthens the stored data from 7 to 8 bytes. The complement of the length must change along
    // with it, 0xFF - 8 = 0xF7, or the decoder would complain about the length instead of the
    // surplus byte, which goes in before the final checksum.
    longer[3] = 8;
    longer[5] = 0xF7;
    longer.insert(longer.begin() + 14, 0);
    // Pairs the expected message with a file, and an empty message means success. The CRC case
    // changes byte 42: 8 for the signature, 25 for the header block and 9 for the length, type and
    // data of the small block come before its checksum. The window case changes two bytes
    // together, because the two must form a multiple of 31: 0x8898 = 34968 = 31 * 1128. Otherwise
    // the flags would be reported first.
    const std::pair<std::string, Bytes> cases[] = {
        {"", MakeFile({header, data, end})},
        {"", MakeFile({header, data})},
        {"", MakeFile({header, {"IDAT", {}}, {"IDAT", half}, {"IDAT", {}}, {"IDAT", rest}, end})},
        {"", MakeFile({header, {"abCd", {1}}, data})},
        {"Not a PNG file", Bytes(20, 7)},
        {"Missing IHDR block", Signature},
        {"Missing IHDR block", MakeFile({data})},
        {"Block length too large",
         [&] {
             // Appends a block by hand, because its length of 0x80000000 exceeds what PNG allows
             // and does not match its data.
             Bytes file = MakeFile({header});
             file.insert(file.end(), {0x80, 0, 0, 0, 'I', 'D', 'A', 'T', 0});
             return file;
         }()},
        {"Invalid CRC", Changed(MakeFile({header, {"abCd", {1}}, data}), 42, 2)},
        {"Unknown critical chunk", MakeFile({header, {"ABCD", {1}}, data})},
        {"Invalid Bit Depth", withHeader(8, 3)},
        {"Invalid Bit Depth for Color Type", withHeader(8, 4)},
        {"Invalid Color Type", withHeader(9, 5)},
        {"Invalid Image Size", withHeader(3, 0)},
        {"PLTE block must occur before IDAT", withHeader(9, 3)},
        {"PLTE chunk length too large", MakeFile({header, {"PLTE", Bytes(771)}, data})},
        {"Image Contains no Pixel Data", MakeFile({header, end})},
        {"IDAT Block Expected", MakeFile({header, {"IDAT", half}, {"tEXt", {'a', 0}}, {"IDAT", rest}})},
        {"Image Contains Multiple Data Segments", MakeFile({header, data, {"tEXt", {'a', 0}}, data})},
        {"Premature End-Of-File", MakeFile({header, {"IDAT", half}})},
        {"Premature End-Of-File", withHeader(0, 100)},
        {"Invalid Compression Method - Not (8) Deflate", withData(0, 0x77)},
        {"Invalid IDAT flags", withData(1, 0x9D)},
        {"Invalid Compression Window",
         MakeFile({header, {"IDAT", Changed(Changed(Data, 0, 0x88), 1, 0x98)}})},
        {"Preset dictionary flag set", withData(1, 0xBB)},
        {"Invalid Literal Count", withData(4, 9)},
        {"Invalid Compression Type", withData(2, 7)},
        {"Invalid Filter Method", withData(7, 9)},
        {"Extra data", MakeFile({header, {"IDAT", longer}})},
        {"Stream Adler 32 Checksum error", withData(17, 0)},
    };
    int number = 0;
    for (const auto& [text, file] : cases) EXPECT_EQ(ErrorOf(file), text) << "case " << number++;
    // The file ends after the signature, so ReadSize finds no header and must throw instead of
    // returning a size.
    MemoryFile text(Signature);
    int size = 0;
    EXPECT_THROW(PngDecoder().ReadSize(text, size, size), veltroFileException);
}

TEST(PngWriter, WritesWhatItsReaderReads) {
    // Pictures of this height are compressed in several parts.
    constexpr int large = 1700;
    const struct { int depth, height; } cases[] = {{8, 43}, {16, 43}, {24, 43}, {32, 43}, {24, large}};
    constexpr int width = 610;
    for (const auto& [depth, height] : cases) {
        Bitmap bitmap;
        Make(bitmap, width, height, depth);
        Noise noise;
        // Alternates 20 rows of noise with 20 rows of a gradient, so both poorly and well
        // compressible data occur even at a height of 43.
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                SetRawPixel(bitmap, x, y, y % 40 < 20 ? noise.Next() & 0xFFFFFF : uint32_t(x * 3 + y));
        BufferFile file;
        int written = 0;
        // The callback receives numbers of rows, which must add up to the height however the
        // writer divides its work.
        WritePng(file, bitmap, [&written](int rows) { written += rows; });
        EXPECT_EQ(written, height);
        Bitmap read;
        Make(read, width, height, depth);
        Decode(file.Bytes(), read);
        // Stops at the first row that differs and prints the depth and the row.
        for (int y = 0; y < height; ++y) ASSERT_EQ(Row(read, y), Row(bitmap, y)) << depth << ' ' << y;
    }
}

} // namespace ambrel
