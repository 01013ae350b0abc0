/*
 * Tests the picture plug-in through Bitmap and through its own functions. The fixture loads the
 * plug-in and registers it for picture formats before a test, and withdraws it afterwards. Some
 * tests save a painted bitmap under a temporary name, whose extension selects the format, and load
 * it again. Others write files byte by byte or with libtiff, to get contents that saving a Bitmap
 * would not give. Two tests also limit the memory that a refused picture may take.
 */
#include "engine/display/Bitmap.h"
#include "engine/display/files/PictureFilters.h"
#include "engine/display/tests/TestBitmap.h"
#include "engine/display/tests/TestProfile.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/plugins/Plugin.h"
#include "platform/files/Paths.h"
#include "tests/support/NoThreads.h"
#include "tests/support/PeakMemory.h"

#include <gtest/gtest.h>
#include <tiffio.h>

namespace ambrel {

class PicturePortFiles : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_NE(plugin.Get(), nullptr) << plugin.Error();
        SetPictureFormatPlugIn(plugin.Get());
    }
    void TearDown() override {
        // The registered pointer comes from the member `plugin`, which is destroyed after
        // TearDown, so it must be withdrawn here.
        SetPictureFormatPlugIn(nullptr);
        DeleteTempFiles();
    }

    static WString TempName(const char* extension) {
        WString name = MakeTempFileName();
        name << "." << extension;
        return name;
    }

    /// Fills a picture with three coloured rectangles and a grey gradient.
    static void Paint(Bitmap& bitmap) {
        // 61 is not a multiple of 4 or 8, so formats that pad their rows are tested with
        // incomplete groups.
        Make(bitmap, 61, 47, 32);
        bitmap.FillRect({0, 0, 30, 24}, Colour(200, 40, 40));
        bitmap.FillRect({30, 0, 31, 24}, Colour(30, 180, 50));
        bitmap.FillRect({0, 24, 30, 23}, Colour(20, 30, 220));
        for (int x = 30; x < 61; ++x) bitmap.FillRect(Rect(x, 24, 1, 23), Colour(x * 4, x * 4, x * 4));
    }

    Plugin<PicturePort> plugin{platform::StoredPath(AMBREL_SUITE "/PlugIns/PicturePort.so")};
};

TEST_F(PicturePortFiles, LoadWhatTheySaved) {
    struct Case {
        const char* extension;
        int tolerance;
    };
    // Formats with tolerance 0 must return the exact colours. JPEG changes colours slightly, and
    // GIF has at most 256 colours in a palette, so its error may be larger.
    const Case cases[] = {{"bmp", 0}, {"png", 0}, {"tif", 0},  {"tiff", 0}, {"tga", 0}, {"pcx", 0},
                          {"ppm", 0}, {"ras", 0}, {"webp", 0}, {"jpg", 6},  {"gif", 64}};
    Bitmap bitmap;
    Paint(bitmap);
    for (const Case& c : cases) {
        WString name = TempName(c.extension);
        ASSERT_TRUE(bitmap.Save(name)) << c.extension;
        int width = 0;
        int height = 0;
        EXPECT_TRUE(Bitmap::GetBitmapSize(name, width, height)) << c.extension;
        EXPECT_EQ(width, 61);
        EXPECT_EQ(height, 47);
        Bitmap loaded;
        Make(loaded, 1, 1, 32);
        ASSERT_TRUE(loaded.Load(name, true)) << c.extension;
        ASSERT_EQ(loaded.GetWidth(), 61) << c.extension;
        // One point in each painted area, and the last pixel of the last row. Each point lies in a
        // block of 16 x 16 pixels that no other area touches, so JPEG does not mix in other
        // colours.
        for (const auto& [x, y] : {std::pair(5, 5), {50, 5}, {5, 40}, {45, 40}, {60, 46}}) {
            BitmapLock lock(loaded);
            BitmapLock other(bitmap);
            const Colour a = loaded.GetPixelColour(x, y);
            const Colour b = bitmap.GetPixelColour(x, y);
            EXPECT_LE(std::abs(a.Red() - b.Red()), c.tolerance) << c.extension << ' ' << x << ' ' << y;
            EXPECT_LE(std::abs(a.Green() - b.Green()), c.tolerance) << c.extension << ' ' << x << ' ' << y;
            EXPECT_LE(std::abs(a.Blue() - b.Blue()), c.tolerance) << c.extension << ' ' << x << ' ' << y;
        }
        DeleteFileForced(name);
    }
}

TEST_F(PicturePortFiles, PhotographsCanBeReadSmaller) {
    constexpr int width = 808, height = 600;
    Bitmap bitmap;
    Make(bitmap, width, height, 32);
    bitmap.FillRect({0, 0, width / 2, height}, Colour(200, 40, 40));
    bitmap.FillRect({width / 2, 0, width / 2, height}, Colour(20, 30, 220));
    // Both sides must stay greater than `least`. With 100, a quarter of the size has 150 rows, but
    // an eighth would have only 75, although its 101 columns would do. With 299, half the size has
    // 300 rows, which is enough; with 300 it is not. PNG files are read in full size.
    for (const auto& [extension, least, reduction] :
         {std::tuple("jpg", 100, 4), {"jpg", 299, 2}, {"jpg", 300, 1}, {"png", 100, 1}}) {
        WString name = TempName(extension);
        ASSERT_TRUE(bitmap.Save(name));
        FIBITMAP* image = plugin.Get()->LoadReducedPicture(name, least).image;
        ASSERT_TRUE(image);
        EXPECT_EQ(plugin.Get()->GetWidth(image), width / reduction) << extension << ' ' << least;
        EXPECT_EQ(plugin.Get()->GetHeight(image), height / reduction);
        // The channels are stored as blue, green, red: index 2 is the red of the left half, index
        // 0 the blue of the right half.
        const uint8_t* left = plugin.Get()->GetPixelAddress(image, 5, 5);
        const uint8_t* right = plugin.Get()->GetPixelAddress(image, width / reduction - 5, 5);
        EXPECT_NEAR(left[2], 200, 6) << extension << ' ' << least;
        EXPECT_NEAR(right[0], 220, 6) << extension << ' ' << least;
        plugin.Get()->Unload(image);
        DeleteFileForced(name);
    }
}

TEST_F(PicturePortFiles, TheGroundShowsThroughTiffPicturesAsBefore) {
    Bitmap bitmap, loaded;
    Paint(bitmap);
    bitmap.SetPixelOpacityEnabled(true);
    // From column 20 to 60, rows 0 to 23 become opaque and the others get 100. The columns before
    // keep the value that they got when opacity was enabled, which is expected to be 0 below.
    for (int y = 0; y < 47; ++y)
        std::fill_n(bitmap.GetPixelOpacityRow(y) + 20, 41, uint8_t(y < 24 ? 255 : 100));
    WString name = TempName("tif");
    ASSERT_TRUE(bitmap.Save(name));
    ASSERT_TRUE(loaded.Create({.depth = 32, .fileName = name}));
    ASSERT_TRUE(loaded.HasPixelOpacity());
    EXPECT_EQ(loaded.GetPixelOpacityRow(5)[5], 0);
    EXPECT_EQ(loaded.GetPixelOpacityRow(5)[50], 255);
    EXPECT_EQ(loaded.GetPixelOpacityRow(40)[50], 100);
    const BitmapLock lock(loaded);
    EXPECT_EQ(loaded.GetPixelColour(50, 5), Colour(30, 180, 50));
    DeleteFileForced(name);
}

TEST_F(PicturePortFiles, WirelessBitmapsAreBlackAndWhite) {
    Bitmap bitmap;
    // 200 needs two bytes as a WBMP number. The white columns 150 to 169 start and end inside a
    // byte, as neither 150 nor 170 is a multiple of 8.
    Make(bitmap, 200, 3, 24);
    bitmap.FillRect({150, 1, 20, 1}, Colour(255, 255, 255));
    WString name = TempName("wbmp");
    ASSERT_TRUE(bitmap.Save(name));
    Bitmap loaded;
    Make(loaded, 1, 1, 8);
    ASSERT_TRUE(loaded.Load(name, true));
    EXPECT_EQ(Row(loaded, 1), Row(
                                  [&]() -> Bitmap& {
                                      // Static because the lambda returns a reference, which must
                                      // stay valid after the lambda ends.
                                      static Bitmap grey;
                                      Make(grey, 200, 3, 8);
                                      grey.CopyConverted(bitmap);
                                      return grey;
                                  }(),
                                  1));
    DeleteFileForced(name);
}

/// Loads a red, a green and a blue pixel from files in formats that the suite cannot write.
TEST_F(PicturePortFiles, LoadOldFormats) {
    // The length is given because a string made from the literal alone would end at the first zero
    // byte. `packed` below reuses the first 39 bytes and replaces the 40th, the last one before
    // the pixels, to select compression.
    const std::string photoshop = {"8BPS\0\1\0\0\0\0\0\0\0\3\0\0\0\1\0\0\0\3\0\10\0\3"
                                   "\0\0\0\0\0\0\0\0\0\0\0\0\0\0"
                                   "\377\0\0\0\377\0\0\0\377",
                                   26 + 14 + 9};
    // The length must match the octal \100 near the start: 64 bytes after the first 8 make 72.
    const std::string interchange = {"FORM\0\0\0\100ILBM"
                                     "BMHD\0\0\0\24\0\3\0\1\0\0\0\0\2\0\0\0\0\0\1\1\0\3\0\1"
                                     "CMAP\0\0\0\14\0\0\0\377\0\0\0\377\0\0\0\377"
                                     "BODY\0\0\0\4\240\0\140\0",
                                     72};
    // Some programs add a meaningless byte at the end of compressed rows.
    const std::string packed = photoshop.substr(0, 39) + "\1" + std::string("\0\5\0\5\0\5", 6) +
                               std::string("\2\377\0\0\200\2\0\377\0\200\2\0\0\377\200", 15);
    const fixture::NoThreads noThreads; // loading must also work if no threads can be started
    for (const auto& [extension, bytes] :
         {std::pair("psd", photoshop), {"psd", packed}, {"lbm", interchange}}) {
        const WString name = TempName(extension);
        DiskFile file(name, VeltroFile::Writing);
        file.WriteExact(bytes.data(), bytes.size());
        file.Close();
        Bitmap bitmap;
        Make(bitmap, 1, 1, 32);
        ASSERT_TRUE(bitmap.Load(name, true)) << extension;
        EXPECT_EQ(Row(bitmap, 0), (std::vector<uint32_t>{0xFF0000, 0x00FF00, 0x0000FF})) << extension;
        DeleteFileForced(name);
    }
}

/// Loads a photograph taken with the camera turned by 90 degrees. Its upper part is white.
TEST_F(PicturePortFiles, PhotographsStandUpright) {
    Bitmap lying;
    Make(lying, 32, 16, 32);
    lying.FillRect({0, 0, 8, 16}, Colour(255, 255, 255));
    WString name = TempName("jpg");
    ASSERT_TRUE(lying.Save(name));
    std::vector<uint8_t> bytes = OpenFileByName(name, VeltroFile::Reading)->ReadBlock(GetFileSize64(name));
    // The 34 counts all bytes after the two of the marker, including the two of the length itself.
    // It must change if the table grows or shrinks.
    constexpr uint8_t exif[] = {0xFF, 0xE1, 0,    34, 'E', 'x', 'i', 'f', 0, 0, 'I', 'I', '*', 0, 8, 0, 0, 0,
                                1,    0,    0x12, 1,  3,   0,   1,   0,   0, 0, 6,   0,   0,   0, 0, 0, 0, 0};
    bytes.insert(bytes.begin() + 2, std::begin(exif), std::end(exif));
    DiskFile file(name, VeltroFile::Writing);
    file.WriteExact(bytes.data(), bytes.size());
    file.Close();

    // The size must already be reported for the upright picture, so the sides of 32 x 16 are
    // exchanged.
    int width = 0, height = 0;
    EXPECT_TRUE(Bitmap::GetBitmapSize(name, width, height));
    EXPECT_EQ(width, 16);
    EXPECT_EQ(height, 32);
    Bitmap upright;
    Make(upright, 1, 1, 32);
    ASSERT_TRUE(upright.Load(name, true));
    ASSERT_EQ(upright.GetHeight(), 32);
    // The 8 white columns on the left become the 8 upper rows, so row 3 is white and row 28 black.
    // The limits leave room for JPEG errors.
    EXPECT_GT(RawPixel(upright, 8, 3) & 0xFF, 200u);
    EXPECT_LT(RawPixel(upright, 3, 28) & 0xFF, 50u);
    DeleteFileForced(name);
}

/// Scanners write TIFF files with JPEG compression.
TEST_F(PicturePortFiles, LoadTiffPackedAsJpeg) {
    const WString name = TempName("tif");
    TIFF* file = TIFFOpen(platform::NativePath(name.View()).c_str(), "w");
    ASSERT_TRUE(file);
    for (const auto& [tag, value] : {std::pair(TIFFTAG_IMAGEWIDTH, 16),
                                     {TIFFTAG_IMAGELENGTH, 16},
                                     {TIFFTAG_BITSPERSAMPLE, 8},
                                     {TIFFTAG_SAMPLESPERPIXEL, 3},
                                     {TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG},
                                     {TIFFTAG_COMPRESSION, COMPRESSION_JPEG},
                                     {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB}})
        TIFFSetField(file, tag, value);
    std::vector<uint8_t> rows(16 * 16 * 3, 20);
    // Half of the 768 values fill the 8 upper rows. The edge therefore lies between two rows of 8
    // x 8 blocks, and JPEG does not blur it.
    std::fill_n(rows.begin(), rows.size() / 2, 240);
    TIFFWriteEncodedStrip(file, 0, rows.data(), tmsize_t(rows.size()));
    TIFFClose(file);

    Bitmap bitmap;
    // With 8 bits per pixel, Row gives plain grey values that can be compared with 240 and 20.
    Make(bitmap, 1, 1, 8);
    ASSERT_TRUE(bitmap.Load(name, true));
    EXPECT_NEAR(Row(bitmap, 0)[0], 240, 3);
    EXPECT_NEAR(Row(bitmap, 15)[15], 20, 3);
    DeleteFileForced(name);
}

/// Photographers save pictures as TIFF files with 16 bits per channel and a colour profile.
TEST_F(PicturePortFiles, LoadTiffInTheColoursThatItMeans) {
    const std::vector<uint8_t> profile = AdobeRgbProfile();
    for (const int samples : {3, 4}) {
        const WString name = TempName("tif");
        TIFF* file = TIFFOpen(platform::NativePath(name.View()).c_str(), "w");
        ASSERT_TRUE(file);
        for (const auto& [tag, value] : {std::pair(TIFFTAG_IMAGEWIDTH, 1),
                                         {TIFFTAG_IMAGELENGTH, 1},
                                         {TIFFTAG_BITSPERSAMPLE, 16},
                                         {TIFFTAG_SAMPLESPERPIXEL, samples},
                                         {TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG},
                                         {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB}})
            TIFFSetField(file, tag, value);
        // Declares that the colours are not multiplied by the opacity, so both rounds expect the
        // same colours.
        const uint16_t unassociated[] = {EXTRASAMPLE_UNASSALPHA};
        if (samples == 4) TIFFSetField(file, TIFFTAG_EXTRASAMPLES, 1, unassociated);
        // The cast is needed because TIFFSetField takes variable arguments, which are not
        // converted to the type that libtiff reads.
        TIFFSetField(file, TIFFTAG_ICCPROFILE, static_cast<uint32_t>(profile.size()), profile.data());
        // The factor 257 spreads 8-bit values over 16 bits: 255 * 257 = 65535. With three samples,
        // the scanline ends before the fourth value, the opacity.
        uint16_t pixel[] = {120 * 257, 150 * 257, 80 * 257, 200 * 257};
        TIFFWriteScanline(file, pixel, 0);
        TIFFClose(file);

        Bitmap bitmap;
        Make(bitmap, 1, 1, 32);
        ASSERT_TRUE(bitmap.Load(name, true));
        const BitmapLock lock(bitmap);
        const Colour colour = bitmap.GetPixelColour(0, 0);
        // These are the colours after applying the profile. If it were ignored, red would stay at
        // 120 and fail.
        EXPECT_NEAR(colour.Red(), 105, 2) << samples;
        EXPECT_NEAR(colour.Green(), 151, 2) << samples;
        EXPECT_NEAR(colour.Blue(), 74, 2) << samples;
        EXPECT_EQ(bitmap.HasPixelOpacity(), samples == 4);
        DeleteFileForced(name);
    }
}

/// Tries to load a white picture of the maximum size. Its compressed file is small, but the picture would
/// need too much memory.
TEST_F(PicturePortFiles, RefuseWhatWouldFillTheMemory) {
    const WString name = TempName("tif");
    constexpr int side = 32767;
    TIFF* file = TIFFOpen(platform::NativePath(name.View()).c_str(), "w");
    ASSERT_TRUE(file);
    // A single strip holds all rows. Unpacked it has 4096 * 32767 bytes, about 134 MB, while the
    // limit below is 10 MiB, so the picture must be refused before the strip is unpacked as a
    // whole.
    for (const auto& [tag, value] : {std::pair(TIFFTAG_IMAGEWIDTH, side),
                                     {TIFFTAG_IMAGELENGTH, side},
                                     {TIFFTAG_ROWSPERSTRIP, side},
                                     {TIFFTAG_BITSPERSAMPLE, 1},
                                     {TIFFTAG_COMPRESSION, COMPRESSION_ADOBE_DEFLATE},
                                     {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE}})
        TIFFSetField(file, tag, value);
    // 32767 bits need 4096 bytes. Zeros mean white with PHOTOMETRIC_MINISWHITE.
    std::vector<uint8_t> row(side / 8 + 1);
    for (int y = 0; y < side; ++y) TIFFWriteScanline(file, row.data(), y);
    TIFFClose(file);
    EXPECT_LT(GetFileSize64(name), 200000);

    const fixture::PeakMemory memory;
    Bitmap bitmap;
    Make(bitmap, 1, 1, 32);
    EXPECT_FALSE(bitmap.Load(name, true));
    EXPECT_LT(memory.Taken(), size_t{10} << 20);
    DeleteFileForced(name);
}

TEST_F(PicturePortFiles, TinyGifPicturesFillNoMemory) {
    const WString name = TempName("gif");
    // A GIF file with a single pixel on a canvas of 16,000 x 16,000 pixels.
    const std::string gif("GIF89a\x80\x3E\x80\x3E\x80\0\0\0\0\0\xFF\xFF\xFF"
                          ",\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;",
                          35);
    DiskFile file(name, VeltroFile::Writing);
    file.WriteBytes(gif.data(), gif.size());
    file.Close();
    const fixture::PeakMemory memory;
    int width = 0, height = 0;
    // Asking for the size must succeed, but loading must fail. Even one byte per pixel would take
    // 256,000,000 bytes, more than the limit of 100 MiB below.
    EXPECT_TRUE(Bitmap::GetBitmapSize(name, width, height));
    EXPECT_EQ(width, 16000);
    EXPECT_EQ(height, 16000);
    Bitmap bitmap;
    Make(bitmap, 1, 1, 32);
    EXPECT_FALSE(bitmap.Load(name, true));
    EXPECT_LT(memory.Taken(), size_t{100} << 20);
}

TEST_F(PicturePortFiles, RefuseWhatIsNoPicture) {
    // TGA files have no signature at their start, so the reader must find out in another way that
    // this text is no picture.
    const WString name = TempName("tga");
    {
        DiskFile file(name, VeltroFile::Writing);
        const WString text("This is a letter, not a picture.");
        file.WriteString(text);
        file.Close();
    }
    Bitmap bitmap;
    Make(bitmap, 4, 4, 32);
    EXPECT_FALSE(bitmap.Load(name, true));
    const WString empty = TempName("pict");
    DiskFile(empty, VeltroFile::Writing).Close();
    EXPECT_FALSE(bitmap.Load(empty, true));
    DeleteFileForced(empty);
    WString psd = TempName("psd");
    // PSD files can be loaded but not saved. A refused save must not leave a file behind.
    EXPECT_FALSE(bitmap.Save(psd));
    EXPECT_FALSE(FileExists(psd));
    DeleteFileForced(name);
}

} // namespace ambrel
