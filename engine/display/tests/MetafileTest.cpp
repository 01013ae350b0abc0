#include "engine/display/metafile/Metafile.h"
#include "engine/display/tests/TestBitmap.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fstream>

namespace ambrel {

namespace {

class Writer {
public:
    Writer& U8(std::initializer_list<int> values) {
        for (const int value : values) bytes.push_back(static_cast<uint8_t>(value));
        return *this;
    }
    Writer& U16(std::initializer_list<int> values) {
        for (const int value : values) U8({value, value >> 8});
        return *this;
    }
    Writer& U32(std::initializer_list<int64_t> values) {
        for (const int64_t value : values) U16({int(value), int(value >> 16)});
        return *this;
    }
    /// Adds a record of a plain metafile.
    Writer& Record(int function, std::initializer_list<int> words) {
        return U32({int64_t(3 + words.size())}).U16({function}).U16(words);
    }
    /// Adds a record of an enhanced metafile.
    Writer& Enhanced(int type, std::initializer_list<int64_t> words) {
        return U32({type, int64_t(8 + 4 * words.size())}).U32(words);
    }
    std::vector<uint8_t> bytes;
};

/// Adds a drawing in a window of 100 x 100 units: a red square in the upper left quarter and a green one to
/// its right.
Writer& AddPlain(Writer& writer) {
    writer.U16({1, 9, 0x300, 0, 0, 2, 0, 0, 0});
    writer.Record(0x020B, {0, 0}).Record(0x020C, {100, 100});
    writer.Record(0x02FA, {5, 0, 0, 0, 0});   // empty pen: shapes have no outline
    writer.Record(0x02FC, {0, 0x00FF, 0, 0}); // red brush
    writer.Record(0x02FC, {0, 0xFF00, 0, 0}); // green brush
    writer.Record(0x012D, {0}).Record(0x012D, {1});
    writer.Record(0x041B, {50, 50, 0, 0});
    writer.Record(0x012D, {2});
    writer.Record(0x0324, {4, 50, 0, 100, 0, 100, 50, 50, 50});
    return writer.Record(0, {});
}

void Expect(const Metafile& metafile) {
    Bitmap bitmap;
    Make(bitmap, 40, 20, 32);
    metafile.Play(bitmap, {0, 0, 40, 20});
    EXPECT_EQ(RawPixel(bitmap, 0, 0), 0xFF0000u);
    EXPECT_EQ(RawPixel(bitmap, 19, 9), 0xFF0000u);
    EXPECT_EQ(RawPixel(bitmap, 20, 9), 0x00FF00u);
    EXPECT_EQ(RawPixel(bitmap, 39, 0), 0x00FF00u);
    EXPECT_EQ(RawPixel(bitmap, 19, 10), 0u);
    EXPECT_EQ(RawPixel(bitmap, 39, 19), 0u);
}

} // namespace

TEST(Metafile, PlaysPlainOnes) {
    Writer writer;
    const auto metafile = Metafile::Read(AddPlain(writer).bytes);
    ASSERT_NE(metafile, nullptr);
    Expect(*metafile);
}

TEST(Metafile, KnowsTheSizeOfPlaceableOnes) {
    Writer writer;
    writer.U32({0x9AC6CDD7}).U16({0, 0, 0, 1440, 720, 1440}).U32({0}).U16({0});
    const auto metafile = Metafile::Read(AddPlain(writer).bytes);
    ASSERT_NE(metafile, nullptr);
    EXPECT_EQ(metafile->Width(), 2540);
    EXPECT_EQ(metafile->Height(), 1270);
    Expect(*metafile);
    writer.bytes[14] = writer.bytes[15] = 0;
    EXPECT_EQ(Metafile::Read(writer.bytes), nullptr);
}

TEST(Metafile, PlaysEnhancedOnes) {
    Writer writer;
    // The picture is 10 x 10 mm large. The device has 10 pixels per millimetre.
    writer.Enhanced(
        1, {0, 0, 99, 99, 0, 0, 1000, 1000, 0x464D4520, 0x10000, 0, 0, 0, 0, 0, 0, 1000, 1000, 100, 100});
    writer.Enhanced(37, {0x80000008});        // empty pen: shapes have no outline
    writer.Enhanced(39, {1, 0, 0x0000FF, 0}); // red brush
    writer.Enhanced(39, {2, 0, 0x00FF00, 0}); // green brush
    writer.Enhanced(37, {1}).Enhanced(43, {0, 0, 50, 50});
    // Draws the green square as a path, which a transformation moves to its position.
    writer.Enhanced(37, {2}).Enhanced(33, {});
    writer.Enhanced(35, {0x3F800000, 0, 0, 0x3F800000, 0x42480000, 0});
    writer.Enhanced(59, {}).Enhanced(27, {0, 0});
    writer.Enhanced(89, {0, 0, 0, 0, 3, 50, 50 << 16 | 50, 50 << 16});
    writer.Enhanced(61, {}).Enhanced(60, {}).Enhanced(62, {0, 0, 0, 0});
    writer.Enhanced(34, {-1}).Enhanced(14, {0, 0, 0});
    const auto metafile = Metafile::Read(writer.bytes);
    ASSERT_NE(metafile, nullptr);
    EXPECT_EQ(metafile->Width(), 1000);
    Expect(*metafile);

    const TemporaryFolder folder;
    WString name = folder.Path() + u"\\drawing.emf";
    std::ofstream(NativePath(name), std::ios::binary)
        .write(reinterpret_cast<const char*>(writer.bytes.data()),
               static_cast<std::streamsize>(writer.bytes.size()));
    Bitmap picture;
    EXPECT_TRUE(IsImageExtension(name) && picture.Create({.fileName = name}))
        << "metafiles can be loaded like other pictures";
    EXPECT_EQ(RawPixel(picture, 0, 0) & 0xFFFFFF, 0xFF0000u);
}

TEST(Metafile, RefusesOtherFiles) {
    EXPECT_EQ(Metafile::Read({}), nullptr);
    EXPECT_EQ(Metafile::Read(std::vector<uint8_t>(200, 1)), nullptr);
}

} // namespace ambrel
