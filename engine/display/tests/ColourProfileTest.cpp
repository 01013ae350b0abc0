/*
 * Checks that loaded pictures show the colours their files mean, and that ReadProfile finds a
 * colour profile in several container formats. The fixture writes small pictures of one known
 * colour to a temporary folder, loads them through Bitmap::Create and compares a pixel. Little CMS
 * supplies the profiles, and the containers of the last test are put together byte by byte.
 * UseFileColours switches the conversion off for as long as the object lives.
 */
#include "engine/display/files/ColourProfile.h"

#include "engine/display/tests/TestBitmap.h"
#include "engine/display/tests/TestJpeg.h"
#include "engine/display/tests/TestProfile.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/files/VeltroFile.h"
#include "tests/support/PictureFiles.h"

#include <gtest/gtest.h>
#include <lcms2.h>
#include <map>
#include <png.h>

namespace ambrel {

namespace {

using Bytes = std::vector<uint8_t>;

/// Returns a colour profile for four printing inks. The first ink alone is grey, all other mixtures are
/// black.
Bytes Inks() {
    // Lab values in the 16-bit encoding of version 2 profiles: 0xFF00 is a lightness of 100, so
    // 0x7F80 is 50, and 0x8000 is zero on both colour axes.
    constexpr cmsUInt16Number White = 0xFF00, Grey = 0x7F80, Neutral = 0x8000;
    // Two grid points for each of four inks make 2 * 2 * 2 * 2 = 16 entries. The first ink varies
    // slowest, so entry 8 (binary 1000) is that ink at full strength without the others.
    constexpr int OnlyFirst = 8, Mixtures = 16;
    std::vector<cmsUInt16Number> lab;
    for (int i = 0; i < Mixtures; ++i)
        lab.insert(lab.end(), {i == 0           ? White
                               : i == OnlyFirst ? Grey
                                                : cmsUInt16Number(0),
                               Neutral, Neutral});
    const cmsHPROFILE profile = cmsCreateProfilePlaceholder(nullptr);
    // The version has to be set before the tag is written, because it decides how Little CMS
    // stores the table. Version 4 encodes Lab differently, and the constants above would then mean
    // other colours.
    cmsSetProfileVersion(profile, 2.1);
    cmsSetDeviceClass(profile, cmsSigOutputClass);
    cmsSetColorSpace(profile, cmsSigCmykData);
    cmsSetPCS(profile, cmsSigLabData);
    cmsPipeline* toLab = cmsPipelineAlloc(nullptr, 4, 3);
    cmsPipelineInsertStage(toLab, cmsAT_BEGIN, cmsStageAllocCLut16bit(nullptr, 2, 4, 3, lab.data()));
    // The profile keeps its own copy of the pipeline, so the pipeline can be freed before the
    // profile is turned into bytes.
    cmsWriteTag(profile, cmsSigAToB0Tag, toLab);
    cmsPipelineFree(toLab);
    return ProfileBytes(profile);
}

constexpr int Side = 16;
// The same numbers read as Adobe RGB and converted to the screen's colours. Red moves by 15 and
// blue by 6, well beyond the tolerance of 2, while green moves by just 1 and would not reveal a
// missing conversion.
const Colour Stored(120, 150, 80), Meant(105, 151, 74);

class ColourProfileTest : public testing::Test {
protected:
    WString Save(const char* file, const void* bytes, size_t count) const {
        const WString name = folder_.Path() + "\\" + file;
        DiskFile out(name, VeltroFile::Writing);
        out.WriteExact(bytes, count);
        // Closed here so that the file is complete before a test opens it by the returned name.
        out.Close();
        return name;
    }

    /// Saves a JPEG file with a single colour, and optionally with a colour profile or Exif data.
    WString SaveJpeg(const char* file, const Bytes& profile, const Bytes& exif = {}) const {
        const WString name = folder_.Path() + "\\" + file;
        const auto fill = [](int, Bytes& row) {
            const int parts[] = {Stored.Red(), Stored.Green(), Stored.Blue()};
            for (size_t i = 0; i < row.size(); ++i) row[i] = static_cast<uint8_t>(parts[i % 3]);
        };
        TestJpeg{.width = Side, .height = Side, .fill = fill, .exif = exif, .profile = profile}.Write(name);
        return name;
    }

    /// Saves a JPEG file for printing that uses only the first of four inks. Print shops store inverted
    /// values, so 0 means full ink.
    WString SaveInks(const char* file, const Bytes& profile) const {
        const WString name = folder_.Path() + "\\" + file;
        const auto fill = [](int, Bytes& row) {
            for (size_t i = 0; i < row.size(); ++i) row[i] = i % 4 == 0 ? 0 : 255;
        };
        TestJpeg{.width = Side, .height = Side, .fill = fill, .forPrint = true, .profile = profile}.Write(
            name);
        return name;
    }

    // Builds a PNG file of one pixel in memory and then saves it like other bytes.
    WString SavePng(const char* file, const Bytes& profile) const {
        Bytes bytes;
        png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        // Libpng hands over the file in chunks. The callback appends them to the vector that was
        // passed as its pointer.
        png_set_write_fn(
            png, &bytes,
            [](png_structp p, png_bytep data, size_t size) {
                auto& out = *static_cast<Bytes*>(png_get_io_ptr(p));
                out.insert(out.end(), data, data + size);
            },
            nullptr);
        png_set_IHDR(png, info, 1, 1, 8, PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE, 0, 0);
        png_set_iCCP(png, info, "own", 0, profile.data(), static_cast<png_uint_32>(profile.size()));
        // Writes the header and the profile, so both have to be set before this call, and the
        // pixel row has to follow it.
        png_write_info(png, info);
        const uint8_t row[] = {uint8_t(Stored.Red()), uint8_t(Stored.Green()), uint8_t(Stored.Blue())};
        png_write_row(png, row);
        png_write_end(png, info);
        png_destroy_write_struct(&png, &info);
        return Save(file, bytes.data(), bytes.size());
    }

    // Loads a file and checks its first pixel. The tolerance covers JPEG loss and rounding in the
    // conversion. A failed ASSERT leaves just this function, so the test goes on with its next
    // file.
    static void Expect(const WString& file, const Colour& expected, int depth = 32) {
        Bitmap picture;
        ASSERT_TRUE(picture.Create({.depth = depth, .fileName = file})) << file.ToUtf8();
        const BitmapLock lock(picture);
        const Colour colour = picture.GetPixelColour(0, 0);
        EXPECT_NEAR(colour.Red(), expected.Red(), 2) << file.ToUtf8();
        EXPECT_NEAR(colour.Green(), expected.Green(), 2) << file.ToUtf8();
        EXPECT_NEAR(colour.Blue(), expected.Blue(), 2) << file.ToUtf8();
    }

private:
    const TemporaryFolder folder_;
};

} // namespace

TEST_F(ColourProfileTest, PicturesHaveTheColoursThatTheirFilesMean) {
    const Bytes adobe = AdobeRgbProfile(), screen = ProfileBytes(cmsCreate_sRGBProfile());
    const WString photo = SaveJpeg("photo.jpg", adobe), picture = SavePng("picture.png", adobe);
    Expect(photo, Meant);
    Expect(picture, Meant);
    // There is no profile here. The Exif data alone must tell that the colours are Adobe RGB.
    Expect(SaveJpeg("camera.jpg", {}, AdobeRgbNote), Meant);
    const WString usual = SaveJpeg("usual.jpg", screen);
    Expect(usual, Stored);
    // 200 bytes of value 1 are no profile. The picture must still load, with its colours
    // unchanged.
    Expect(SaveJpeg("damaged.jpg", Bytes(200, 1)), Stored);
    // The picture has full first ink and nothing else, which the profile maps to lightness 50.
    // That is 119 of 255 on a screen.
    Expect(SaveInks("print.jpg", Inks()), Colour(119, 119, 119));
    EXPECT_TRUE(HasDifferentFileColours(photo) && HasDifferentFileColours(picture));
    EXPECT_FALSE(HasDifferentFileColours(usual));
    {
        const UseFileColours keep(true);
        Expect(photo, Stored);
        Expect(picture, Stored);
    }
    // The same file is converted again once the block has ended, so the setting must not stick to
    // files that were loaded meanwhile.
    Expect(photo, Meant);
}

TEST_F(ColourProfileTest, AreFoundInFilesOfEveryKind) {
    const Bytes profile = AdobeRgbProfile();
    const std::string icc(profile.begin(), profile.end());
    const auto size = static_cast<uint32_t>(icc.size());
    // Reverses the little-endian bytes, so big(3) gives 0, 0, 0, 3.
    const auto big = [](uint32_t value) {
        const std::string little = fixture::Little(value, 4);
        return std::string(little.rbegin(), little.rend());
    };
    const auto zeros = [](size_t count) { return std::string(count, '\0'); };
    // An image resource that precedes the profile in the PSD file. Its three bytes of data are
    // padded to an even length, and a reader that forgets the padding misses the next resource.
    const std::string note = "8BIM\x04\x04" + zeros(2) + big(3) + "abc" + zeros(1);
    // The lengths have to match the parts exactly. In the JP2 file, jp2h spans 31 + size bytes: 8
    // for its own header, 12 for ihdr and 11 + size for colr. In the PSD file, 12 is the resource
    // header before the profile. The WebP chunk VP8X claims 9 bytes but occupies 10, because
    // chunks are padded to even lengths.
    const std::map<const char*, std::string> files{
        {"photo.tif", fixture::TiffWithProfile(1, 1, {}, profile)},
        {"photo.webp", "RIFF" + zeros(4) + "WEBPVP8X" + fixture::Little(9, 4) + zeros(10) + "ICCP" +
                           fixture::Little(size, 4) + icc},
        {"photo.psd", "8BPS" + zeros(22) + big(2) + zeros(2) +
                          big(static_cast<uint32_t>(note.size()) + 12 + size) + note + "8BIM\x04\x0F" +
                          zeros(2) + big(size) + icc},
        {"photo.jp2", big(12) + "jP  " + zeros(4) + big(31 + size) + "jp2h" + big(12) + "ihdr" + zeros(4) +
                          big(11 + size) + "colr\x02" + zeros(2) + icc}};
    for (const auto& [name, bytes] : files) {
        DiskFile whole(Save(name, bytes.data(), bytes.size()), VeltroFile::Reading);
        EXPECT_EQ(ReadProfile(whole), profile) << name;
        DiskFile half(Save("half", bytes.data(), bytes.size() / 2), VeltroFile::Reading);
        // When a file ends too early, the result must be empty and not the part of the profile
        // that could be read.
        EXPECT_TRUE(ReadProfile(half).empty()) << name;
    }
}

} // namespace ambrel
