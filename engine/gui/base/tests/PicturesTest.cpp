/*
 * Loads pictures and animations through a fake opener and checks how they are cached, shared and
 * read again, then tests mouse pointers, screen effects and file requesters. The fixture installs
 * the opener for each test, and the name of a picture decides how many frames it gets. Effects
 * need a fixed order of calls: Capture takes the finished frame, the canvas is painted anew, then
 * Apply mixes in what was captured. File requesters take their answers from `desktop.fileAnswers`
 * and leave their questions in `desktop.fileQuestions`.
 */
#include "engine/gui/base/tests/GuiTest.h"

#include "engine/display/Bank.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/screen/ScreenEffects.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/TemporaryFolder.h"
#include "platform/files/Paths.h"

using namespace ambrel;
using testing::ElementsAre;

namespace {

/// Simulates a film with `count` frames of 20 x 10 pixels, each in a different colour.
struct FakeMedia : MediaPicture {
    explicit FakeMedia(int count) : count(count) { bitmap.Create({.width = 20, .height = 10}); }
    Bitmap* NextFrame() override {
        // The same bitmap is painted again for each frame, so a caller must copy a frame before it
        // asks for the next one. After the last frame the result is null.
        if (next == count) return nullptr;
        bitmap.FillRect(Rect(0, 0, 20, 10), Colour(0, 0, 50 + next++));
        return &bitmap;
    }
    bool IsAnimation() const override { return count > 1; }
    // The frames last 0.05 and 0.2 seconds in turn. Four frames take 0.5 seconds together, which
    // gives the rate of 8 frames per second expected for walk.gif.
    double Seconds() const override { return next % 2 ? 0.05 : 0.2; }
    int count;
    int next = 0;
    Bitmap bitmap;
};

class PicturesTest : public GuiTest {
protected:
    PicturesTest() {
        // Names that begin with "walk" have 4 frames and those with "film" LongFilm frames. Names
        // with "missing" cannot be opened, and other names give a single still picture.
        SetMediaPictureOpener([](const WString& name) -> std::unique_ptr<MediaPicture> {
            if (name.StartsWith(u"missing")) return nullptr;
            return std::make_unique<FakeMedia>(name.StartsWith(u"walk")   ? 4
                                               : name.StartsWith(u"film") ? LongFilm
                                                                          : 1);
        });
    }
    ~PicturesTest() override {
        VeltroGUI::remAllLoadBitmaps();
        // The opener is a global setting and would otherwise stay in place for later tests.
        SetMediaPictureOpener(nullptr);
    }
    static constexpr int LongFilm = 4000;
    static uint32_t At(Bitmap& bitmap, int x, int y) {
        // The lock lasts until the function returns, so it covers the reading of the pixel.
        const BitmapLock lock(bitmap);
        return bitmap.GetPixel(x, y);
    }
};

} // namespace

TEST_F(PicturesTest, AnAnimationBecomesABankOfItsFrames) {
    const auto [strip, rate] = VeltroGUI::loadAnimation(u"walk.gif");
    ASSERT_TRUE(strip);
    EXPECT_EQ(VeltroGUI::loadAnimation(u"walk.gif").bitmap, strip);
    EXPECT_EQ(rate, 8);
    const auto first = VeltroGUI::loadBitmap(u"walk.gif");
    ASSERT_TRUE(first);
    // The frame has 10 rows, but a picture from loadBitmap is one row lower. It is also one column
    // narrower, as the width of 19 for photo.tif shows.
    EXPECT_EQ(first->GetHeight(), 9) << "loadBitmap returns only the first frame";
    EXPECT_FALSE(VeltroGUI::loadAnimation(u"still.gif").bitmap);
    EXPECT_EQ(strip->GetFileName(), u"walk.bnk.gif");
    // Each frame of 20 x 10 gets a border of one pixel on all sides and so takes 22 x 12. Four of
    // them in one column are 48 pixels high.
    EXPECT_EQ(strip->GetWidth(), 22);
    EXPECT_EQ(strip->GetHeight(), 48);
    // The left and top borders are red, the right and bottom ones green. Row 11 is therefore the
    // green end of the first frame and row 12 the red start of the second.
    EXPECT_EQ(At(*strip, 0, 5), 0xFF0000u);
    EXPECT_EQ(At(*strip, 5, 12), 0xFF0000u);
    EXPECT_EQ(At(*strip, 5, 11), 0x00FF00u);
    EXPECT_EQ(At(*strip, 21, 5), 0x00FF00u);
    // The fourth frame begins at row 36 with its border, so row 37 is its first row of picture.
    // Its blue value is 50 + 3.
    EXPECT_EQ(At(*strip, 1, 37), 53u);
}

TEST_F(PicturesTest, LongAnimationsAreWhole) {
    // In one column of 12 rows per frame, this film needs 48000 rows, more than a signed 16-bit
    // number can hold.
    const auto strip = VeltroGUI::loadAnimation(u"film.gif").bitmap;
    ASSERT_TRUE(strip);
    Bank bank;
    bank.SetBitmap(strip);
    EXPECT_EQ(bank.GetRowCount(), LongFilm);
}

TEST_F(PicturesTest, PicturesOutliveAChangeOfTheDisplay) {
    // The display format is global, so it is put back at the end of the test.
    const PixelFormat before = DisplayFormat();
    const auto picture = VeltroGUI::loadBitmap(u"still.gif");
    ASSERT_TRUE(picture);
    SetDisplayFormat(PixelFormat::StandardFormatForBits(16));
    // The pictures are converted in place: `picture` is still the same object and now has the new
    // format.
    VeltroGUI::reloadImages();
    EXPECT_EQ(picture->GetPixelFormat(), DisplayFormat());
    EXPECT_EQ(At(*picture, 5, 5), 50u >> 3) << "the blue component in 16 bits";
    SetDisplayFormat(before);
}

TEST_F(PicturesTest, PicturesThatWerePaintedAnewAreReadAgain) {
    WString name = MakeTempFileName() + ".png";
    const auto paint = [&](int red, int width) {
        Bitmap bitmap;
        bitmap.Create({.width = width, .height = 8});
        bitmap.FillRect(Rect(0, 0, width, 8), Colour(red, 0, 0));
        ASSERT_TRUE(bitmap.Save(name));
    };
    paint(100, 8);
    // The pixels come from the file and not from the fake opener, whose pictures are blue.
    const auto picture = VeltroGUI::loadBitmap(name);
    ASSERT_TRUE(picture);
    paint(200, 12);
    EXPECT_EQ(At(*picture, 5, 5), 100u << 16);
    // Until this call, the loaded picture keeps its old pixels. Then the same bitmap takes over
    // the new colour and also the new width.
    VeltroGUI::reloadChangedImages();
    EXPECT_EQ(At(*picture, 5, 5), 200u << 16);
    EXPECT_EQ(picture->GetWidth(), 12);
    DeleteFileForced(name);
    VeltroGUI::reloadChangedImages();
    EXPECT_EQ(At(*picture, 5, 5), 200u << 16) << "if the file is deleted, the old picture is kept";
}

TEST_F(PicturesTest, AnimationsThatGotOtherFramesAreReadAgain) {
    // Static, because the opener below captures nothing and could not use a local variable
    // otherwise.
    static int frames;
    SetMediaPictureOpener(
        [](const WString&) -> std::unique_ptr<MediaPicture> { return std::make_unique<FakeMedia>(frames); });
    const WString name = MakeTempFileName() + ".gif";
    const auto save = [&](int count) {
        frames = count;
        DiskFile file(name, VeltroFile::Writing);
        // The fake never reads the file, which only has to exist and change. Both versions have
        // the same size, so a comparison of sizes alone would miss the change.
        file.WriteExact(&frames, sizeof(frames));
        file.Close();
    };
    save(4);
    const auto before = VeltroGUI::loadAnimation(name).bitmap;
    ASSERT_TRUE(before);
    save(6);
    VeltroGUI::reloadChangedImages();
    EXPECT_EQ(before->GetHeight(), 4 * 12) << "objects that play the animation keep the old frames";
    // Unlike a still picture, a changed animation is not replaced in place. The next load returns
    // a new bitmap with 6 frames, while `before` keeps its 4.
    EXPECT_EQ(VeltroGUI::loadAnimation(name).bitmap->GetHeight(), 6 * 12);
    DeleteFileForced(name);
}

TEST_F(PicturesTest, PicturesAreSharedUntilNobodyUsesThem) {
    auto first = VeltroGUI::loadBitmap(u"photo.tif"), second = VeltroGUI::loadBitmap(u"photo.tif");
    EXPECT_EQ(first, second);
    EXPECT_EQ(first->GetWidth(), 19);
    // The search distinguishes upper and lower case.
    EXPECT_EQ(VeltroGUI::findLoadBitmap(u"Photo.tif"), nullptr);
    // Nothing is freed, because `second` still uses the picture.
    EXPECT_FALSE(VeltroGUI::freeBitmap(first));
    first.reset();
    playback.playing = 1;
    // The picture must survive this call, which is made while something is playing and `second`
    // still holds the picture.
    VeltroGUI::remAllLoadBitmaps();
    EXPECT_TRUE(VeltroGUI::findLoadBitmap(u"photo.tif"));
    playback.playing = 0;
    second.reset();
    EXPECT_TRUE(VeltroGUI::findLoadBitmap(u"photo.tif")) << "the picture is kept for the next scene";
    // The cache keeps a picture even after its last user is gone. This call is what removes it.
    VeltroGUI::dropUnusedBitmaps();
    EXPECT_FALSE(VeltroGUI::findLoadBitmap(u"photo.tif"));
    EXPECT_FALSE(VeltroGUI::loadBitmap(u"missing.gif"));
    // The fake opener would return a picture for this name, so the failure shows that .png files
    // are not read through it.
    EXPECT_FALSE(VeltroGUI::loadBitmap(u"there is no such.png"));
}

TEST_F(PicturesTest, ThePreviousMousePointerIsRestored) {
    // The numbers -1 and 29 are out of range and are refused.
    EXPECT_FALSE(VeltroGUI::SetCursor(-1));
    EXPECT_FALSE(VeltroGUI::SetCursor(29));
    EXPECT_TRUE(VeltroGUI::SetCursor(3));
    // Wait cursors are counted, so each push needs its own pop before the previous pointer
    // returns.
    PushWaitCursor();
    PushWaitCursor();
    EXPECT_EQ(desktop.CurrentMousePointer(), platform::PointerShape::Wait);
    {
        // Shows the arrow for as long as the object lives, even within a wait. The end of the
        // block must bring back both the wait pointer and the count of 2, also when such objects
        // are nested.
        const NormalPointer question;
        EXPECT_EQ(desktop.CurrentMousePointer(), platform::PointerShape::Arrow);
        const NormalPointer inner;
    }
    EXPECT_EQ(CurrentMousePointer(), 2);
    EXPECT_EQ(WaitCursorCount(), 2);
    PopWaitCursor();
    PopWaitCursor();
    EXPECT_EQ(desktop.CurrentMousePointer(), platform::PointerShape::Text);
    // One pop more than there were pushes. The count must stay at 0 and not become negative.
    PopWaitCursor();
    EXPECT_EQ(CurrentMousePointer(), 1);
    EXPECT_EQ(WaitCursorCount(), 0);
}

TEST(ScreenEffects, AreNamedWithTheirParameters) {
    EXPECT_EQ(GetEffectName(u"Displace(water.png)"), u"Displace");
    EXPECT_EQ(GetEffectName(u"Fade"), u"Fade");
    EXPECT_EQ(GetEffectParameter(u"Displace(water.png)", 0), u"water.png");
    EXPECT_EQ(GetEffectParameter(u"A(1,2,3)", 1), u"2");
    // Parameters are counted from 0, so index 3 is behind the last one and gives an empty text.
    EXPECT_EQ(GetEffectParameter(u"A(1,2,3)", 3), u"");
    EXPECT_EQ(GetEffectParameter(u"Fade", 0), u"");
    // The file name itself contains a comma and parentheses, so it cannot end at the first of
    // them. Only the final ",1" is another parameter.
    EXPECT_EQ(GetEffectPictureFile(u"Displace(/art, (2)/a.png,1)"), u"/art, (2)/a.png");
    EXPECT_EQ(GetEffectPictureFile(u"Displace"), u"");
    EXPECT_EQ(FindScreenEffect(u"none"), nullptr);
}

TEST_F(PicturesTest, TrailsFadeIntoTheGround) {
    const Colour ground(200, 100, 3);
    // An odd position and size tests rounding.
    const Rect canvas(30, 20, 517, 333);
    Bitmap frame;
    frame.Create({.width = 600, .height = 400});
    frame.FillRect({0, 0, 600, 400}, Colour(255, 255, 255));
    ScreenEffect& fade = *FindScreenEffect(u"Fade");
    // Plays one frame: the old picture is captured, the canvas is wiped with the ground colour,
    // and the effect puts the faded remains on top.
    const auto next = [&] {
        fade.Capture(frame, canvas);
        frame.FillRect(canvas, ground);
        fade.Apply(frame, canvas, ground);
    };
    next();
    // The distance to the ground shrinks to 230/255, rounded down. White over a red of 200 leaves
    // 55 * 230 / 255 = 49, so red becomes 249. Green becomes 239 and blue 230.
    EXPECT_EQ(At(frame, 300, 200),
              uint32_t((200 + 55 * 230 / 255) << 16 | (100 + 155 * 230 / 255) << 8 | (3 + 252 * 230 / 255)));
    // Rounding could leave a trail stuck slightly above the ground colour, so the exact colour is
    // expected at the end.
    for (int i = 0; i < 60; ++i) next();
    EXPECT_EQ(At(frame, 300, 200), 0xC86403u) << "trails must fade completely";
    // This is the last pixel of the canvas: 30 + 517 - 1 = 546 and 20 + 333 - 1 = 352. The next
    // one diagonally must still be white.
    EXPECT_EQ(At(frame, 546, 352), 0xC86403u);
    EXPECT_EQ(At(frame, 547, 353), 0xFFFFFFu) << "the effect must not change pixels beside the canvas";
}

TEST_F(PicturesTest, TrailsAreAsLongInMoviesAsInThePlayer) {
    const TemporaryFolder folder;
    Bitmap map;
    map.Create({.width = 40, .height = 30, .depth = 8});
    // With this map, the effect moves all pixels.
    map.FillRect({0, 0, 40, 30}, Colour(131, 131, 131));
    WString name = folder.Path() + u"\\map.png";
    ASSERT_TRUE(map.Save(name));
    const Rect canvas(0, 0, 400, 300);
    // Plays one simulated second in the given number of frames, starting with a small blue square,
    // and returns all pixels of the final picture.
    const auto afterASecond = [&](const WString& spec, int frames) {
        FrameStartTime = 0;
        ScreenEffect& effect = *FindScreenEffect(spec);
        Bitmap frame;
        frame.Create({.width = 400, .height = 300});
        frame.FillRect({0, 0, 9, 9}, Colour(0, 0, 255));
        for (int i = 1; i <= frames; ++i) {
            effect.Capture(frame, canvas);
            // The clock moves between Capture and Apply, so the effect sees how long the frame
            // took: 40 ms at 25 frames, 100 ms at 10.
            FrameStartTime = 1000 * i / frames;
            frame.FillRect(canvas, {});
            effect.Apply(frame, canvas, {});
        }
        std::vector<uint32_t> pixels(400 * 300);
        for (int y = 0; y < 300; ++y) frame.ReadRow(y, &pixels[size_t(y) * 400]);
        return pixels;
    };
    for (const WString& spec : {WString(u"Fade"), u"Displace(" + name + u")"}) {
        const std::vector<uint32_t> played = afterASecond(spec, 60);
        // With 10 frames, each has to do the work of six frames out of 60. The results must be
        // equal in every pixel, not just similar.
        for (const int frames : {30, 25, 10}) EXPECT_TRUE(afterASecond(spec, frames) == played) << frames;
    }
}

TEST_F(PicturesTest, DisplacedPicturesNeitherDriftNorBlur) {
    const TemporaryFolder folder;
    Bitmap map, frame;
    map.Create({.width = 40, .height = 30, .depth = 8});
    // With this map, the effect moves no pixels.
    map.FillRect({0, 0, 40, 30}, Colour(128, 128, 128));
    WString name = folder.Path() + u"\\map.png";
    ASSERT_TRUE(map.Save(name));
    // The size is not a multiple of the 40 x 30 map, so the map has to be scaled unevenly.
    frame.Create({.width = 1023, .height = 767});
    const Rect canvas(0, 0, 1023, 767);
    for (int x = 0; x < 1023; x += 40)
        frame.FillRect(Rect(x, x / 2, 9, 300), Colour(x % 256, 99, 255 - x % 256));
    ScreenEffect& displace = *FindScreenEffect(u"Displace(" + name + u")");
    const auto next = [&] {
        displace.Capture(frame, canvas);
        displace.Apply(frame, canvas, {});
        std::vector<uint32_t> pixels(1023 * 767);
        for (int y = 0; y < 767; ++y) frame.ReadRow(y, &pixels[size_t(y) * 1023]);
        return pixels;
    };
    // The reference is the picture after one pass, not the painted one. Ten further passes must
    // not change it, or small errors would add up from frame to frame.
    const std::vector<uint32_t> first = next();
    for (int i = 0; i < 9; ++i) next();
    EXPECT_TRUE(next() == first);
    // If the canvas is scrolled, cut off or tiny, effects must not access memory outside of the picture.
    for (const double x : {-630.0, 600.0, 5000.0})
        for (const char* name : {"Fade", "StarField"}) {
            ScreenEffect& effect = *FindScreenEffect(name);
            // At -630 and 5000 the canvas lies entirely outside of the picture, and at 600 its
            // right part is cut off. Nothing is compared, the calls only have to return.
            effect.Capture(frame, {x, x, 640, 3});
            effect.Apply(frame, {x, x, 640, 3}, {});
        }
}

TEST_F(PicturesTest, ASavedFileGetsTheExtensionOfItsKind) {
    const FileRequest request{.title = u"Save",
                              .kind = FileRequest::Save,
                              .filters = {{u"Bitmap (.bmp)", u"*.bmp"}, {u"JPEG (.jpg)", u"*.jpg"}}};
    // Each call takes the next answer, which consists of the chosen files and the index of the
    // chosen filter, counted from 0. An empty answer means that the user cancelled, and the result
    // is then an empty text.
    desktop.fileAnswers = {{{"/x/photo.png"}, 1}, {{"/x/Photo.JPG"}, 0}, {}};
    EXPECT_EQ(FileRequester(request), u"\\x\\photo.png.jpg")
        << "the extension .png is not in the list, so .jpg is added";
    EXPECT_EQ(FileRequester(request), u"\\x\\Photo.JPG") << "an extension from the list is kept";
    EXPECT_EQ(FileRequester(request), u"");
}

TEST_F(PicturesTest, SeveralFilesComeAsAFolderAndNames) {
    desktop.fileAnswers = {{{"/img/a.png", "/lately/a.png"}, 0}, {{"/img/a.png"}, 0}};
    // With several files, the result is only the folder of the first one. SelectedFiles holds
    // complete paths, because the files may come from different folders.
    EXPECT_EQ(FileRequester({.title = u"Add", .multiple = true}), u"\\img");
    EXPECT_THAT(SelectedFiles, ElementsAre(u"\\img\\a.png", u"\\lately\\a.png"));
    const FileRequest request{.title = u"Add", .requester = u"Add", .multiple = true};
    // A single file is returned with its full path even if several were allowed, and SelectedFiles
    // stays empty.
    EXPECT_EQ(FileRequester(request), u"\\img\\a.png");
    EXPECT_THAT(SelectedFiles, testing::IsEmpty());
    FileRequester(request);
    EXPECT_EQ(desktop.fileQuestions.back().folder, "/img/") << "the next question begins there";
}

TEST_F(PicturesTest, RequestersBeginWhereTheWorkIs) {
    const Folders before = ProgramFolders();
    ProgramFolders().runPath = u"\\suite\\";
    const std::string documents = NativePath(platform::DocumentsFolder());
    // The rows build on each other, so their order matters. A requester begins in the folder it
    // last used in this presentation, or else in that of the presentation. Without a presentation,
    // "Sound" continues in its own last folder, and "Model", which was never used, in the last one
    // of all. A folder in the request comes first, and saving without a presentation begins in the
    // documents.
    const struct {
        WString presentation;
        FileRequest request;
        std::string folder, chosen;
    } questions[] = {
        {u"\\one\\", {.requester = u"Sound"}, "/one/", "/sounds/a.wav"},
        {u"\\one\\", {.requester = u"Sound"}, "/sounds/", "/sounds/b.wav"},
        {u"\\one\\", {.requester = u"Film"}, "/one/", "/films/a.avi"},
        {u"\\two\\", {.requester = u"Sound"}, "/two/", ""},
        {u"", {.requester = u"Sound"}, "/sounds/", ""},
        {u"", {.requester = u"Model"}, "/films/", ""},
        {u"", {.kind = FileRequest::Save, .requester = u"Work"}, documents, ""},
        {u"\\two\\", {.folder = u"\\three\\", .requester = u"Sound"}, "/three/", "/suite/gfx/a.wav"},
        {u"", {.requester = u"Sound"}, "/suite/gfx/", ""},
        {u"", {.kind = FileRequest::Save, .requester = u"Sound"}, documents, ""},
    };
    for (const auto& [presentation, request, folder, chosen] : questions) {
        ProgramFolders().presentationFolder = presentation;
        // An empty `chosen` plays a cancelled request, which leaves no folder to remember.
        desktop.fileAnswers = {chosen.empty() ? platform::FileAnswer{} : platform::FileAnswer{{chosen}, 0}};
        FileRequester(request);
        EXPECT_EQ(desktop.fileQuestions.back().folder, folder) << desktop.fileQuestions.size();
    }
    ProgramFolders() = before;
}
