/*
 * Checks that pictures which PicturesAhead reads on a further thread equal those that Bitmap loads
 * directly. Most tests write small files into a temporary folder, announce them with
 * SetPicturesToPreload, drive the reading through Wait and fetch the results with Take. An empty
 * result from Take means that the caller has to load the picture itself. The remaining cases cover
 * the memory limit, reduced sizes, colour keys, changed files and a system that refuses to start
 * threads.
 */
#include "engine/display/PicturesAhead.h"

#include "engine/display/ScaledPicture.h"
#include "engine/display/tests/TestBitmap.h"
#include "engine/display/tests/TestJpeg.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/files/VeltroFile.h"
#include "tests/support/NoThreads.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

namespace ambrel {

namespace {

// At four bytes per pixel a picture takes 300 * 4 * 200 = 240000 bytes. The memory limits in the
// tests below are derived from this size.
constexpr int Width = 300, Height = 200;

class PicturesAheadTest : public testing::Test {
protected:
    WString Name(const char* file) const { return folder_.Path() + "\\" + file; }

    // Colours the upper 100 rows and leaves the rest as Create made it, so a test that checks the
    // colour must look at a pixel in the upper half.
    WString SavePng(const char* file, const Colour& colour, bool seeThrough = false) const {
        Bitmap picture;
        picture.Create({.width = Width, .height = Height, .depth = 32});
        picture.SetPixelOpacityEnabled(seeThrough);
        picture.FillRect({0, 0, Width, Height / 2.0}, colour);
        picture.Write(Name(file));
        return Name(file);
    }

    // Closes the file before returning its name, so that the bytes are complete on disk when a
    // test reads them.
    WString Save(const char* file, const void* bytes, size_t count) const {
        DiskFile out(Name(file), VeltroFile::Writing);
        out.WriteExact(bytes, count);
        out.Close();
        return Name(file);
    }

    WString SaveJpeg(const char* file, bool progressive, bool forPrint = false) const {
        // Each channel rises with x at its own rate, and y shifts all of them: at x = 10, y = 5
        // the three bytes are 5, 15 and 25. Values above 255 wrap around.
        const auto fill = [](int y, std::vector<uint8_t>& row) {
            for (int i = 0; i < 3 * Width; ++i) row[i] = static_cast<uint8_t>(i / 3 * (i % 3) + y);
        };
        TestJpeg{
            .width = Width, .height = Height, .fill = fill, .progressive = progressive, .forPrint = forPrint}
            .Write(Name(file));
        return Name(file);
    }

    // LoadNextPicture both starts the next reading and tells whether there is more to wait for, so
    // it must be called repeatedly. The loop ends when it returns false, which it must also do if
    // nothing can be read.
    static void Wait(PicturesAhead& ahead) {
        while (ahead.LoadNextPicture()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    // Sets nothing but the names. Without a largest size the complete picture is wanted, so none
    // of these may be read in reduced form.
    static std::vector<PicturesAhead::Expected> Unsized(const std::vector<WString>& names) {
        std::vector<PicturesAhead::Expected> expected;
        for (const WString& name : names) expected.push_back({name});
        return expected;
    }

    // Answers the question whether the program already holds a picture. With this answer every
    // listed file is a candidate for reading.
    static bool IsNothingLoaded(const WString&) { return false; }

private:
    // GoogleTest constructs the fixture anew for each test, so tests can use the same file names
    // without sharing a folder object.
    const TemporaryFolder folder_;
};

bool AreEqual(const Bitmap& a, const Bitmap& b) {
    // The sizes must be compared before the pixels, because the rows of both pictures are read
    // into buffers of the width of the first.
    if (a.GetWidth() != b.GetWidth() || a.GetHeight() != b.GetHeight() ||
        a.HasPixelOpacity() != b.HasPixelOpacity() || a.IsRotatedInFile() != b.IsRotatedInFile() ||
        a.GetFileName() != b.GetFileName() || a.GetPixelFormat() != b.GetPixelFormat())
        return false;
    std::vector<uint32_t> left(a.GetWidth()), right(a.GetWidth());
    for (int y = 0; y < a.GetHeight(); ++y) {
        a.ReadRow(y, left.data());
        b.ReadRow(y, right.data());
        if (left != right) return false;
        // Both pictures have the same opacity setting at this point, so checking one of them is
        // enough before reading the opacity rows of both.
        if (a.HasPixelOpacity() &&
            !std::equal(a.GetPixelOpacityRow(y), a.GetPixelOpacityRow(y) + a.GetWidth(),
                        b.GetPixelOpacityRow(y)))
            return false;
    }
    return true;
}

} // namespace

TEST_F(PicturesAheadTest, FilesForPrintersAreNotReadByAllPrograms) {
    EXPECT_TRUE(Bitmap::IsReadableWithoutPlugIn(SaveJpeg("photo.jpg", false)));
    EXPECT_TRUE(Bitmap::IsReadableWithoutPlugIn(SaveJpeg("web.jpg", true)));
    EXPECT_FALSE(Bitmap::IsReadableWithoutPlugIn(SaveJpeg("print.jpg", false, true)));
}

TEST_F(PicturesAheadTest, DamageInALaterPassIsFoundWithoutLoadingThePicture) {
    for (const bool progressive : {false, true}) {
        const WString name = SaveJpeg("damaged.jpg", progressive);
        const std::string native = NativePath(name);
        // Opening for reading and writing together keeps the rest of the file. With writing alone
        // the file would be emptied first.
        std::fstream file(native, std::ios::in | std::ios::out | std::ios::binary);
        file.seekp(static_cast<std::streamoff>(std::filesystem::file_size(native) / 2));
        file.write("\xFF\xC4\0\3", 4); // the start of a table with an impossible length
        // The changed bytes must reach the disk before the file is examined by its name.
        file.close();
        // The same damage is tolerated in an ordinary file and refused in a progressive one. The
        // quick check and the real loading must agree on this.
        EXPECT_EQ(Bitmap::IsReadableWithoutPlugIn(name), !progressive);
        EXPECT_EQ(Bitmap().Create({.fileName = name}), !progressive) << "loading gives the same result";
    }
}

TEST_F(PicturesAheadTest, PicturesAreTheSameAsWhenTheyAreLoaded) {
    const std::vector<WString> names = {SavePng("plain.png", Colour(1, 2, 3)),
                                        SavePng("open.png", Colour(9, 2, 3), true),
                                        SaveJpeg("photo.jpg", false), SaveJpeg("web.jpg", true)};
    PicturesAhead ahead(IsNothingLoaded);
    ahead.SetPicturesToPreload(Unsized(names));
    Wait(ahead);
    for (const WString& name : names) {
        Bitmap loaded;
        ASSERT_TRUE(loaded.Create({.fileName = name}));
        const auto read = ahead.Take(name);
        ASSERT_TRUE(read) << name.ToUtf8();
        EXPECT_TRUE(AreEqual(*read, loaded)) << name.ToUtf8();
        EXPECT_EQ(read.use_count(), 1) << "the caller must be the only owner of the picture";
    }
}

TEST_F(PicturesAheadTest, PicturesAreReducedAsTheyWouldBeWhenShown) {
    const WString name = SaveJpeg("photo.jpg", false);
    Bitmap loaded;
    ASSERT_TRUE(loaded.Create({.fileName = name}));
    const Rect whole(0, 0, Width, Height), part(10, 0, Width - 10, Height);
    PicturesAhead ahead(IsNothingLoaded);
    // Announces 70 x 50 for the whole picture. The loop below also asks for a part, for a width of
    // 60 and for the whole area twice, so the result must not depend on whether the size was
    // announced.
    ahead.SetPicturesToPreload({{name, 70, 50}});
    Wait(ahead);
    const auto read = ahead.Take(name);
    ASSERT_TRUE(read);
    for (const Rect& area : {part, whole, whole})
        for (const int width : {60, 70})
            EXPECT_TRUE(AreEqual(*read->CreateReducedCopy(area, width, 50),
                                 *loaded.CreateReducedCopy(area, width, 50)));
}

TEST_F(PicturesAheadTest, ColourKeysAreAppliedAheadOnRequest) {
    const WString name = SavePng("sign.png", Colour(255, 0, 255));
    const PixelFilter key{.keyReach = 10, .key = 0xFF00FF};
    PicturesAhead ahead(IsNothingLoaded);
    ahead.SetPicturesToPreload({{.name = name, .width = 70, .height = 50, .filter = key}});
    Wait(ahead);
    const auto read = ahead.Take(name, 0, 0, true);
    ASSERT_TRUE(read);
    EXPECT_FALSE(read->HasPixelOpacity()) << "the complete picture must remain, because others may need it";
    const Rect whole(0, 0, Width, Height);
    const auto reduced = ahead.TakeReducedCopy(*read, 70, 50, key);
    ASSERT_TRUE(reduced);
    EXPECT_TRUE(AreEqual(*reduced, *ReducePicture(*read, {whole, whole, 70, 50, key})));
    // A reduced copy is handed over once, so asking again gives nothing.
    EXPECT_FALSE(ahead.TakeReducedCopy(*read, 70, 50, key));
}

TEST_F(PicturesAheadTest, WhatMustBeLoadedOtherwiseIsLeftAlone) {
    const WString damaged = Save("damaged.png", "\x89PNG\r\n\x1a\n and nothing else", 26);
    const WString text = Save("text.jpg", "no picture", 10);
    const WString raw = Save("levels.raw", "\x89PNG", 4);
    // Besides the three unsuitable files the list has names without any file behind them. Each
    // must be passed over without an error, and Wait must still come to an end.
    const std::vector<WString> names = {damaged, text, raw, Name("missing.png"), u"", u"::RESOURCE:1"};
    PicturesAhead ahead(IsNothingLoaded);
    ahead.SetPicturesToPreload(Unsized(names));
    Wait(ahead);
    for (const WString& name : names) EXPECT_FALSE(ahead.Take(name)) << name.ToUtf8();
}

TEST_F(PicturesAheadTest, AFileThatHasChangedIsReadAnew) {
    const WString name = SavePng("a.png", Colour(1, 2, 3));
    PicturesAhead ahead(IsNothingLoaded);
    ahead.SetPicturesToPreload({{name}});
    Wait(ahead);
    SavePng("a.png", Colour(200, 2, 3));
    // The failed Take also makes the file due for reading again: the next Wait reads it although
    // the list is not set anew.
    EXPECT_FALSE(ahead.Take(name));
    Wait(ahead);
    const auto read = ahead.Take(name);
    ASSERT_TRUE(read);
    // The pixel lies in the coloured upper half. The mask removes the top byte, and 200 is 0xC8.
    EXPECT_EQ(RawPixel(*read, 5, 5) & 0xFFFFFF, 0xC80203u);
}

TEST_F(PicturesAheadTest, TakingAPictureWaitsUntilItIsRead) {
    const WString name = SaveJpeg("photo.jpg", true);
    PicturesAhead ahead(IsNothingLoaded);
    ahead.SetPicturesToPreload({{name}});
    EXPECT_FALSE(ahead.Take(name)) << "reading has not begun";
    // A single call starts the reading. There is no Wait, so Take itself has to wait for the
    // result.
    ahead.LoadNextPicture();
    EXPECT_TRUE(ahead.Take(name));
    ahead.LoadNextPicture();
    // Cancels reading while a picture is being read.
    ahead.SetPicturesToPreload({});
}

TEST_F(PicturesAheadTest, ThereIsRoomForTheFirstPictures) {
    const std::vector<WString> names = {SavePng("a.png", Colour()), SavePng("b.png", Colour()),
                                        SavePng("c.png", Colour()), SavePng("d.png", Colour())};
    // Room for two pictures with up to 15 extra bytes per row: 2 * 1215 * 200 = 486000 bytes. A
    // third picture of at least 240000 bytes does not fit.
    PicturesAhead ahead(IsNothingLoaded, 2 * (Width * 4 + 15) * Height);
    // Takes the pictures in the given order and writes a letter for each one found, or a dash.
    // Taking a picture removes it and frees its memory, so each call changes what the next one can
    // find.
    const auto taken = [&](std::initializer_list<int> order) {
        std::string list;
        for (const int i : order) list += ahead.Take(names[i]) ? static_cast<char>('a' + i) : '-';
        return list;
    };
    ahead.SetPicturesToPreload(Unsized(names));
    Wait(ahead);
    EXPECT_EQ(taken({3, 2, 0, 1}), "--ab");
    ahead.SetPicturesToPreload(Unsized(names));
    Wait(ahead);
    EXPECT_EQ(taken({0}), "a");
    Wait(ahead);
    EXPECT_EQ(taken({1, 2, 3}), "bc-") << "c was read after a had been taken";
    ahead.SetPicturesToPreload({{names[2]}, {names[3]}});
    Wait(ahead);
    // At this point c and d fill the memory. Since a now comes first, d as the last in the list
    // has to give way.
    ahead.SetPicturesToPreload({{names[0]}, {names[2]}, {names[3]}});
    Wait(ahead);
    EXPECT_EQ(taken({0, 2, 3}), "ac-") << "pictures that are needed first replace the last ones";
    PicturesAhead small(IsNothingLoaded, Width * Height);
    small.SetPicturesToPreload(Unsized(names));
    Wait(small);
    EXPECT_FALSE(small.Take(names[0])) << "the picture needs more memory than the limit allows";
}

TEST_F(PicturesAheadTest, LoadedPicturesAreNotReadAgain) {
    const WString name = SavePng("a.png", Colour());
    PicturesAhead ahead([](const WString& name) { return name.EndsWith(u"a.png"); });
    ahead.SetPicturesToPreload({{name}});
    Wait(ahead);
    EXPECT_FALSE(ahead.Take(name));
}

TEST_F(PicturesAheadTest, PhotographsAreReadNoLargerThanTheyAreShown) {
    const WString photo = SaveJpeg("photo.jpg", false), web = SaveJpeg("web.jpg", true);
    PicturesAhead ahead(IsNothingLoaded, Width * Height); // memory for a quarter of a photograph
    // The photograph is listed with 70 x 50 and 75 x 10, so it must suit 75 x 50, which is exactly
    // a quarter of each side. For 40 x 30 an eighth would be too small, as 200 / 8 = 25 rows, so a
    // quarter is used there too. Each reduced picture needs about 75 * 50 * 4 = 15000 bytes and
    // both fit the limit of 60000.
    ahead.SetPicturesToPreload({{.name = photo, .largestWidth = 70, .largestHeight = 50},
                                {.name = web, .largestWidth = 40, .largestHeight = 30},
                                {.name = photo, .largestWidth = 75, .largestHeight = 10}});
    Wait(ahead);
    const auto larger = ahead.Take(photo, 75, 50), smaller = ahead.Take(web, 40, 30);
    ASSERT_TRUE(larger && smaller);
    EXPECT_EQ(larger->GetWidth(), Width / 4) << "the picture must be large enough for its largest use";
    EXPECT_EQ(smaller->GetWidth(), Width / 4);
    EXPECT_TRUE(larger->IsLargeEnoughFor(75, 50));
    EXPECT_FALSE(larger->IsLargeEnoughFor(76, 50));
    // A size of 0 x 0 stands for the complete picture, which a reduced one cannot serve.
    EXPECT_FALSE(larger->IsLargeEnoughFor(0, 0));
    // Lifts the size limit, so that the following Load reads all 300 columns again.
    larger->SetLargestDisplaySize(0, 0);
    EXPECT_TRUE(larger->Load(photo, true));
    EXPECT_EQ(larger->GetWidth(), Width);

    ahead.SetPicturesToPreload({{.name = web, .largestWidth = 40, .largestHeight = 30}});
    Wait(ahead);
    EXPECT_FALSE(ahead.Take(web)) << "a reduced picture cannot replace the complete one";
}

TEST_F(PicturesAheadTest, WithoutAFurtherThreadNothingIsReadAhead) {
    const WString name = SavePng("a.png", Colour());
    PicturesAhead ahead(IsNothingLoaded);
    ahead.SetPicturesToPreload({{name}});
    {
        const fixture::NoThreads noThreads;
        // Must return although no thread can be started. The list is kept, so the Wait after this
        // block can read the picture.
        Wait(ahead);
        EXPECT_FALSE(ahead.Take(name));
    }
    Wait(ahead);
    EXPECT_TRUE(ahead.Take(name)) << "starting a thread must be tried again later";
}

} // namespace ambrel
