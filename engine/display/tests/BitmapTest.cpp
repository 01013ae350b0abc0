/*
 * Checks the life of a Bitmap: creation, locking, resizing, loss and restoration of its pixels,
 * limits of memory, copying and loading. Pixels are mostly written and compared as raw values,
 * because these show changes of format directly. Some tests change settings that apply to all
 * bitmaps, such as the display format or the total memory, and must put them back for the tests
 * that follow.
 */
#include "engine/display/tests/TestBitmap.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/TemporaryFolder.h"
#include "tests/support/NoThreads.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <new>

namespace ambrel {

TEST(Bitmap, HasADefaultSize) {
    Bitmap bitmap;
    EXPECT_EQ(bitmap.CalcMemUsage(), 288);
    ASSERT_TRUE(bitmap.Create({}));
    EXPECT_EQ(bitmap.GetWidth(), 16);
    EXPECT_EQ(bitmap.GetHeight(), 16);
    EXPECT_TRUE(bitmap.HasFlags(BITMAP_SYSTEM));
    Make(bitmap, 100, 50, 16);
    // The 288 bytes of an empty bitmap plus 100 * 50 pixels of 2 bytes.
    EXPECT_EQ(bitmap.CalcMemUsage(), 10288);
}

TEST(Bitmap, CountsItsLocks) {
    Bitmap bitmap;
    // Without a surface, there is nothing to lock, and the count stays 0.
    EXPECT_EQ(bitmap.Lock(), 0);
    Make(bitmap, 4, 4, 32);
    EXPECT_EQ(bitmap.GetPixels(), nullptr);
    EXPECT_EQ(bitmap.Lock(), 1);
    EXPECT_EQ(bitmap.Lock(), 2);
    EXPECT_EQ(bitmap.Unlock(), 1);
    EXPECT_NE(bitmap.GetPixels(), nullptr);
    EXPECT_EQ(bitmap.Unlock(), 0);
    // An Unlock too many must not make the count negative, or the next Lock would return the wrong
    // number.
    EXPECT_EQ(bitmap.Unlock(), 0);
    EXPECT_EQ(bitmap.GetPixels(), nullptr);
}

TEST(Bitmap, ShrinksAndGrowsWithinItsMemory) {
    Bitmap bitmap;
    Make(bitmap, 20, 20, 32);
    SetRawPixel(bitmap, 3, 3, 77);
    bitmap.PushClip({1, 1, 2, 2});
    // A height below 1 becomes 1. The clip area pushed before is replaced by the whole bitmap.
    EXPECT_TRUE(bitmap.SetSize(10, -5));
    EXPECT_EQ(bitmap.GetHeight(), 1);
    EXPECT_EQ(bitmap.GetClipPixels(), (PixelRect{0, 0, 10, 1}));
    EXPECT_TRUE(bitmap.SetSize(20, 20));
    // This pixel was outside the reduced bitmap of 10 x 1. It survives because shrinking keeps the
    // memory and its layout.
    EXPECT_EQ(RawPixel(bitmap, 3, 3), 77u);
    EXPECT_TRUE(bitmap.SetSize(30, 20));
    EXPECT_EQ(RawPixel(bitmap, 29, 19), 0u);
    EXPECT_FALSE(bitmap.SetSize(100000, 100000));
    // A failed change of size leaves the bitmap as it was.
    EXPECT_EQ(bitmap.GetWidth(), 30);
}

// With 5, 6 and 5 bits, 255 comes back as 248, 252 and 248, and a blue of 7 becomes 0. The cut
// bits are not filled up when converting back. At 32 bits, alpha is dropped.
TEST(Bitmap, ConvertsColoursByCuttingTheirLowBits) {
    struct Case {
        int depth;
        Colour colour;
        uint32_t pixel;
        Colour back;
    };
    const Case cases[] = {
        {8, Colour(10, 20, 30), 20, Colour(20, 20, 20)},
        {16, Colour(255, 255, 255), 0xFFFF, Colour(248, 252, 248)},
        {16, Colour(255, 0, 7), 0xF800, Colour(248, 0, 0)},
        {24, Colour(1, 2, 3), 0x010203, Colour(1, 2, 3)},
        {32, Colour::FromArgb(0x80010203), 0x010203, Colour(1, 2, 3)},
    };
    for (const Case& c : cases) {
        const PixelFormat& format = PixelFormat::StandardFormatForBits(c.depth);
        EXPECT_EQ(format.ColourToPixel(c.colour), c.pixel) << c.depth;
        EXPECT_EQ(format.PixelToColour(c.pixel), c.back) << c.depth;
    }
    const PixelFormat rgb555(16, 0x7C00, 0x03E0, 0x001F);
    EXPECT_EQ(rgb555.GetFormatCode(), 2);
    // Each part loses its 3 low bits: 8, 16 and 24 become 1, 2 and 3.
    EXPECT_EQ(rgb555.ColourToPixel(Colour(8, 16, 24)), 1u << 10 | 2 << 5 | 3);
}

TEST(Bitmap, IgnoresPixelsOutside) {
    Bitmap bitmap;
    Make(bitmap, 4, 4, 32);
    BitmapLock lock(bitmap);
    // If rows follow each other without gaps, these two writes would hit (0, 1) and (3, 0). The
    // loop therefore looks at the whole bitmap, and also reads one column beyond each side.
    bitmap.SetPixel(4, 0, 1);
    bitmap.SetPixel(-1, 1, 1);
    for (int y = 0; y < 4; ++y)
        for (int x = -1; x < 5; ++x) EXPECT_EQ(bitmap.GetPixel(x, y), 0u);
}

// Puts the display format back after each test, even if an ASSERT has ended it early. The format
// is stored when the fixture is constructed, before the test can change it.
class LostBitmap : public testing::Test {
protected:
    void TearDown() override { SetDisplayFormat(before_); }
    const PixelFormat before_ = DisplayFormat();
};

TEST_F(LostBitmap, CannotBeLockedUntilItIsRestored) {
    Bitmap video;
    Bitmap system;
    ASSERT_TRUE(video.Create({.width = 4, .height = 4, .flags = BITMAP_VIDEO}));
    ASSERT_TRUE(system.Create({.width = 4, .height = 4, .flags = BITMAP_SYSTEM}));
    Fill(video, 5);
    // Two locks are open when the surface gets lost. Both are void afterwards, so Unlock returns 0
    // rather than 1.
    video.Lock();
    video.Lock();
    VideoMemory::MarkSurfacesLost();
    EXPECT_EQ(video.Lock(), 0);
    EXPECT_EQ(video.Unlock(), 0);
    EXPECT_FALSE(system.HasLostPixels());
    // Copying from or to a lost bitmap must do no harm. The results are not checked.
    video.Blit(system);
    system.Blit(video);
    EXPECT_TRUE(video.RestoreSurfaces());
    // Restoring brings back the memory but not the picture, which was filled with 5.
    EXPECT_EQ(RawPixel(video, 0, 0), 0u);
}

TEST_F(LostBitmap, FollowsTheDisplayAndKeepsAPersistentPicture) {
    Bitmap persistent;
    Bitmap own;
    ASSERT_TRUE(persistent.Create({.width = 4, .height = 4, .flags = BITMAP_PERSISTENT}));
    // This bitmap has a colour depth of its own, so a change of the display format does not affect
    // it.
    Make(own, 4, 4, 24);
    Fill(persistent, 0xFF0000);
    SetDisplayFormat(PixelFormat::StandardFormatForBits(16));
    EXPECT_TRUE(persistent.HasLostPixels());
    EXPECT_FALSE(own.HasLostPixels());
    // Until it is restored, the bitmap keeps its old colour depth of 4 bytes per pixel.
    EXPECT_EQ(persistent.GetBytesPerPixel(), 4);
    ASSERT_TRUE(persistent.RestoreSurfaces());
    EXPECT_EQ(persistent.GetBytesPerPixel(), 2);
    // The red picture was converted to the new format: 0xFF0000 became 0xF800.
    EXPECT_EQ(RawPixel(persistent, 3, 3), 0xF800u);
}

TEST_F(LostBitmap, GoesToSystemMemoryWhenVideoMemoryIsFull) {
    // Total minus available is what other bitmaps use already. Adding 5000 leaves exactly that
    // many bytes free. At 4 bytes per pixel, the small bitmap needs 3600 and the large one 32400.
    const int64_t total = VideoMemory::Total(SurfacePool::Video);
    VideoMemory::SetTotalMemory(SurfacePool::Video,
                                total - VideoMemory::AvailableMemory(SurfacePool::Video) + 5000);
    Bitmap small;
    Bitmap large;
    EXPECT_TRUE(small.Create({.width = 30, .height = 30, .flags = BITMAP_VIDEO}));
    EXPECT_TRUE(large.Create({.width = 90, .height = 90, .flags = BITMAP_VIDEO}));
    EXPECT_EQ(small.GetFlags(), BITMAP_VIDEO);
    EXPECT_EQ(large.GetFlags(), BITMAP_SYSTEM);
    VideoMemory::SetTotalMemory(SurfacePool::Video, total);
}

// Half of the 400 MB are 209,715,200 bytes. A bitmap of 5000 x 6000 pixels needs 120,000,000, so
// one fits but two do not. The first one gets its place when the handler frees `unused`. The
// second one fails, because nothing is left to free. The small one needs only 1,920,000 bytes and
// still fits.
TEST(Bitmap, TakesAtMostHalfOfTheMemory) {
    constexpr int64_t Machine = 400 << 20;
    VideoMemory::SetTotalMemory(SurfacePool::System, Machine);
    // It is static so that the handler can use it without capturing anything.
    static Bitmap unused;
    SetLowMemoryHandler([] { unused.Uninitialise(); });
    const BitmapSettings half{.width = 5000, .height = 6000, .depth = 32};
    Bitmap first, second, small;
    EXPECT_TRUE(unused.Create(half));
    EXPECT_TRUE(first.Create(half)) << "unused bitmaps are freed to make room";
    EXPECT_FALSE(unused.HasSurface());
    EXPECT_FALSE(second.Create(half));
    EXPECT_TRUE(small.Create({.width = 800, .height = 600, .depth = 32}));
    SetLowMemoryHandler(nullptr);
    VideoMemory::SetTotalMemory(SurfacePool::System, 0);
}

TEST(Bitmap, LosesItsPixelsWhenPurged) {
    Bitmap bitmap;
    Make(bitmap, 4, 4, 32);
    Fill(bitmap, 9);
    bitmap.SetPurgeState(true);
    // Purging is a state and not a count: a single SetPurgeState(false) ends it, although it was
    // set twice.
    bitmap.SetPurgeState(true);
    EXPECT_TRUE(bitmap.IsPurged());
    EXPECT_EQ(bitmap.Lock(), 0);
    bitmap.SetPurgeState(false);
    EXPECT_FALSE(bitmap.IsPurged());
    EXPECT_EQ(bitmap.GetWidth(), 4);
    EXPECT_EQ(RawPixel(bitmap, 0, 0), 0u);
}

TEST(Bitmap, FlipsThroughItsBuffers) {
    Bitmap bitmap;
    ASSERT_TRUE(bitmap.Create({.width = 2, .height = 2, .depth = 32, .bufferCount = 3}));
    for (uint32_t i = 1; i <= 3; ++i) {
        Fill(bitmap, i);
        bitmap.Flip();
    }
    // Each Flip moves on to the next buffer. After three of them, the first buffer is current
    // again and still holds its 1.
    EXPECT_EQ(RawPixel(bitmap, 0, 0), 1u);
}

TEST(Bitmap, ClonesItsPicture) {
    for (const int depth : {8, 16, 24, 32}) {
        Bitmap bitmap;
        Make(bitmap, 5, 3, depth);
        // The last pixel of the last row shows errors in the length of rows. At 24 bits, 5 pixels
        // take up 15 bytes, which is no multiple of 4. The value 123 fits into all depths.
        SetRawPixel(bitmap, 4, 2, 123);
        Bitmap clone;
        ASSERT_TRUE(clone.CloneFrom(bitmap));
        EXPECT_EQ(Row(clone, 2), Row(bitmap, 2)) << depth;
    }
}

TEST(Bitmap, LargePicturesAreReducedWithOrWithoutFurtherThreads) {
    Bitmap photo;
    ASSERT_TRUE(photo.Create({.width = 4000, .height = 2000, .depth = 32}));
    // Rectangles along the diagonal, each in another colour, so that misplaced or exchanged rows
    // change the result. The last ones reach beyond the right edge.
    for (int y = 0; y < 2000; y += 100) photo.FillRect(Rect(2 * y, y, 300, 70), Colour(y / 10, 200, 90));
    const auto reduce = [&] {
        const auto reduced = photo.CreateReducedCopy(Rect(0, 0, 4000, 2000), 333, 222);
        std::vector<uint32_t> pixels;
        for (int y = 0; y < 222; ++y)
            for (const uint32_t pixel : Row(*reduced, y)) pixels.push_back(pixel);
        return pixels;
    };
    // Must be calculated before `noThreads` exists, which then stays in effect until the end of
    // the test.
    const std::vector<uint32_t> pixels = reduce();
    const fixture::NoThreads noThreads;
    EXPECT_EQ(reduce(), pixels);
}

TEST(Bitmap, AnUnreadableFileIsNoPicture) {
    const TemporaryFolder folder;
    // The link can be opened, and the error occurs only when reading. Therefore, the loader must
    // check each file type for failed reads, too.
    for (const char* ending : {".jpg", ".png", ".raw", ".wmf"}) {
        const WString name = folder.Path() + "\\scratched" + ending;
        // Simulates a damaged disk: reading the beginning of this file always fails.
        std::filesystem::create_symlink("/proc/self/mem", NativePath(name));
        int width, height;
        EXPECT_FALSE(Bitmap().Load(name, true)) << ending;
        EXPECT_FALSE(Bitmap::GetBitmapSize(name, width, height)) << ending;
    }
}

TEST(Bitmap, AFileThatIsLargerThanTheMemoryIsNoPicture) {
    const TemporaryFolder folder;
    // The name has no ending, so only the first bytes can tell the type.
    const WString name = folder.Path() + "\\scan";
    for (const char* start : {"II*", "\xFF\xD8\xFF"}) {
        // The temporary stream is closed at the end of this statement, before the file is enlarged
        // to 2^40 bytes. The added part reads as zeros and usually takes up no disk space.
        std::ofstream(NativePath(name)) << start;
        std::filesystem::resize_file(NativePath(name), uintmax_t{1} << 40);
        int width, height;
        EXPECT_FALSE(Bitmap().Load(name, true)) << start;
        EXPECT_FALSE(Bitmap::GetBitmapSize(name, width, height)) << start;
    }
}

} // namespace ambrel
