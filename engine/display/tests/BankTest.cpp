/*
 * Checks how a Bank finds the items in a picture and copies them into bitmaps. Most tests share a
 * small picture in which SetUp draws a red line above and to the left of each item. Two further
 * tests build their own pictures, with many rows and without any marks.
 */
#include "engine/display/Bank.h"
#include "engine/display/tests/TestBitmap.h"

#include <gtest/gtest.h>

namespace ambrel {

/// A picture bank with two rows. The first row contains pictures of 10 x 12 and 4 x 3 pixels, the second row
/// one of 5 x 5.
class BankOfThree : public testing::Test {
public:
    void SetUp() override {
        auto picture = std::make_unique<Bitmap>();
        Make(*picture, 32, 24, 32);
        Fill(*picture, 0x808080);
        Mark(*picture, 0, 0, 10, 12);
        Mark(*picture, 12, 0, 4, 3);
        SetRawPixel(*picture, 19, 0, 0);
        Mark(*picture, 0, 14, 5, 5);
        SetRawPixel(*picture, 8, 14, 0);
        // The top left pixel of the second item in the first row. Its unique colour shows in later
        // tests where the item has been drawn.
        SetRawPixel(*picture, 13, 1, 0x123456);
        bank.SetBitmap(std::move(picture));
    }
    // The lines start at (x, y), so the item itself begins one pixel further right and down.
    // Mark(picture, 12, 0, 4, 3) encloses the columns 13 to 16 and the rows 1 to 3.
    static void Mark(Bitmap& picture, int x, int y, int width, int height) {
        const Colour red(255, 0, 0);
        picture.FillRect(Rect(x, y, width + 1, 1), red);
        picture.FillRect(Rect(x, y, 1, height + 1), red);
    }
    Bank bank;
};

TEST_F(BankOfThree, FindsItemsByTheirMarkerLines) {
    PixelRect item;
    EXPECT_TRUE(bank.GetItemRect(item, 0, 0));
    EXPECT_EQ(item, (PixelRect{1, 1, 11, 13}));
    EXPECT_TRUE(bank.GetItemRect(item, 0, 1));
    EXPECT_EQ(item, (PixelRect{13, 1, 17, 4}));
    EXPECT_TRUE(bank.GetItemRect(item, 1, 0));
    EXPECT_EQ(item, (PixelRect{1, 15, 6, 20}));
    // A column that does not exist is no error here, but gives an empty area. CountColumns, in
    // contrast, returns false for such a column.
    EXPECT_TRUE(bank.GetItemRect(item, 0, 500));
    EXPECT_TRUE(item.IsEmpty());
    EXPECT_EQ(bank.GetItemWidth(-1, 0), 0);
}

TEST_F(BankOfThree, CountsFramesByScanning) {
    int x = 0;
    int y = 0;
    EXPECT_TRUE(bank.CountColumns(0, 1, x, y));
    // The position is the top left corner of the item, the same as GetItemRect finds.
    EXPECT_EQ(x, 13);
    EXPECT_EQ(y, 1);
    EXPECT_TRUE(bank.CountColumns(1, 0, x, y));
    EXPECT_EQ(y, 15);
    EXPECT_FALSE(bank.CountColumns(0, 40, x, y));
}

TEST_F(BankOfThree, PutsItemsIntoBitmapsOfAnyFormat) {
    Bitmap bitmap;
    Make(bitmap, 8, 6, 16);
    EXPECT_TRUE(bank.CopyItem(bitmap, 0, 1));
    // The item of 4 x 3 pixels is stretched to 8 x 6, so its first pixel covers 2 x 2 pixels,
    // including (1, 1).
    EXPECT_EQ(RawPixel(bitmap, 1, 1), bitmap.ColourToPixel(Colour(0x12, 0x34, 0x56)));
    EXPECT_EQ(RawPixel(bitmap, 7, 5), bitmap.ColourToPixel(Colour(0x80, 0x80, 0x80)));
    Make(bitmap, 8, 6, 32);
    EXPECT_TRUE(bank.BlitItem(bitmap, 0, 1, 2, 2));
    EXPECT_EQ(RawPixel(bitmap, 2, 2), 0x123456u);
    // The first column to the right of the item, which is 4 pixels wide, must stay untouched.
    EXPECT_EQ(RawPixel(bitmap, 6, 2), 0u);
    EXPECT_TRUE(bank.TileItem(bitmap, 0, 1, {0, 0, 8, 6}));
    // The second tile to the right and down starts at (4, 3).
    EXPECT_EQ(RawPixel(bitmap, 4, 3), 0x123456u);
    EXPECT_FALSE(bank.TileItem(bitmap, 5, 5, {0, 0, 8, 6}));

    Bitmap own;
    ASSERT_TRUE(own.Create({.bank = &bank, .bankColumn = 1}));
    EXPECT_EQ(own.GetWidth(), 4);
    EXPECT_EQ(RawPixel(own, 0, 0), 0x123456u);
    // A bitmap made from a bank gets its picture back after purging, so the marked pixel must
    // reappear.
    own.SetPurgeState(true);
    own.SetPurgeState(false);
    EXPECT_EQ(RawPixel(own, 0, 0), 0x123456u);
}

TEST(Bank, HasAllItemsOfItsPicture) {
    constexpr int Count = 200;
    Bank bank;
    auto picture = std::make_unique<Bitmap>();
    Make(*picture, 4, 4 * Count, 32);
    // Each row takes up 4 lines: the marker, two lines of the item and an empty one.
    for (int y = 0; y < Count; ++y) BankOfThree::Mark(*picture, 0, 4 * y, 2, 2);
    bank.SetBitmap(std::move(picture));
    EXPECT_EQ(bank.GetItemWidth(Count - 1, 0), 2);
    EXPECT_EQ(bank.GetItemWidth(Count, 0), 0);
}

TEST(Bank, ABlackPictureHasABandForEachRow) {
    Bank bank;
    auto picture = std::make_unique<Bitmap>();
    Make(*picture, 3, 5, 32);
    bank.SetBitmap(std::move(picture));
    EXPECT_EQ(bank.GetRowCount(), 5);
    EXPECT_EQ(bank.GetItemWidth(0, 0), 0);
}

} // namespace ambrel
