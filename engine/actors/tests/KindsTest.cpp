/*
 * Checks how pictures, animations, films, texts, buttons and other actors look and behave from
 * loading to the end of a scene. A test writes its media files into a folder, describes an actor
 * with a fixture record and lets Read turn that into a live actor. StartScene and UpdateToTime
 * then play it, and Seen gives the colour of a canvas pixel to compare. Other tests replace or
 * remove the file between SetPurgeState(true) and SetPurgeState(false), or send the actor through
 * WriteAndRead, to see which settings and sizes survive.
 */
#include "engine/actors/ButtonActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/LastSceneActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/TextActor.h"
#include "engine/actors/tests/ActorTest.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "tests/support/Await.h"
#include "tests/support/TestFilm.h"

using namespace ambrel;
using testing::HasSubstr;

namespace {

// Colours in the form that Seen returns, with red in the highest of the three bytes. Black is what
// the tests expect where the actor draws nothing.
constexpr uint32_t Red = 0xFF0000, Green = 0x00FF00, Blue = 0x0000FF, Black = 0;

class KindsTest : public ActorTest {
protected:
    /// Moves all control points of the actor's path to the centre of the canvas, so that the actor does not
    /// move.
    static fixture::Actor Standing(fixture::Actor actor, double width = 200, double height = 100) {
        // With the default size, the actor covers x from 220 to 420 and y from 190 to 290. The
        // pixel positions in the tests below rely on this box, and 320, 240 is its centre.
        for (fixture::Point& point : actor.path.points) {
            point.x = 320;
            point.y = 240;
            point.width = width;
            point.height = height;
        }
        return actor;
    }
    static fixture::Str Utf16Text(const WString& text) { return text.Utf16Text(); }
};

TEST_F(KindsTest, APictureStandsWhereItsPathSays) {
    const WString file = MakePicture("red.png", 40, 20, Colour(255, 0, 0));
    const auto actor = Read(Standing(fixture::Image(u"Logo", Utf16Text(file))));
    StartScene(*actor);
    actor->UpdateToTime(0.1);
    EXPECT_EQ(Seen(320, 240), Red);
    // This point lies 5 pixels inside the upper left corner of the box. The next two lie 5 pixels
    // outside its left and upper edges. Together they show that the picture of 40 x 20 pixels is
    // stretched to the size that the path gives.
    EXPECT_EQ(Seen(225, 195), Red);
    EXPECT_EQ(Seen(215, 240), Black);
    EXPECT_EQ(Seen(320, 185), Black);
}

TEST_F(KindsTest, CommandsChangeAPictureUntilTheSceneEnds) {
    const WString red = MakePicture("red.png", 40, 20, Colour(255, 0, 0));
    const WString blue = MakePicture("blue.png", 10, 10, Colour(0, 0, 255));
    const auto actor = Read(Standing(fixture::Image(u"Logo", Utf16Text(red))));
    auto& image = static_cast<ImageActor&>(*actor);
    StartScene(image);
    image.UpdateToTime(0.1);
    EXPECT_TRUE(image.LoadImageFile(blue));
    EXPECT_EQ(Seen(320, 240), Blue);
    EXPECT_FALSE(image.LoadImageFile(FileName("none.png")));
    EXPECT_EQ(Seen(320, 240), Blue) << "a missing file must not change the picture";
    // The file exists but holds only three letters, so loading fails while decoding and not while
    // opening. The temporary stream is closed at the end of the statement, which puts the bytes on
    // disk before the picture is loaded.
    std::ofstream(folder / "damaged.png") << "PNG";
    EXPECT_FALSE(image.LoadImageFile(FileName("damaged.png")));
    EXPECT_EQ(Seen(320, 240), Blue) << "a damaged file must not change the picture";
    EXPECT_TRUE(Call(image, "flipX", {}));
    EXPECT_TRUE(image.settings.flipX);
    // Has to undo both kinds of change at once: the file that was loaded in between and the
    // setting that the script function changed.
    image.RestoreOriginalState();
    EXPECT_EQ(Seen(320, 240), Red);
    EXPECT_EQ(image.GetFileName(), red);
    EXPECT_FALSE(image.settings.flipX);
}

TEST_F(KindsTest, APictureThatIsLargerThanTheMemoryIsAPlaceholder) {
    std::ofstream(folder / "scan.png") << "x";
    // Only sets the length, to 2^40 bytes or 1 TiB, without writing that much. The actor must
    // still get an object to show.
    std::filesystem::resize_file(folder / "scan.png", uintmax_t{1} << 40);
    EXPECT_TRUE(Read(Standing(fixture::Image(u"Scan", Utf16Text(FileName("scan.png")))))->FirstObject());
}

TEST_F(KindsTest, ThePlaceholderOfAHeicPictureTellsWhyItIsNotShown) {
    // The length of 24 is given because the text contains null bytes; without it, the string would
    // end before its first character. The literal is split after \x18 because the f that follows
    // is a hexadecimal digit and would become part of the escape. The name ends in .jpg, so only
    // the content can reveal the real format.
    std::ofstream(folder / "photo.jpg") << std::string("\0\0\0\x18"
                                                       "ftypheic\0\0\0\0mif1heic",
                                                       24);
    const auto actor = Read(Standing(fixture::Image(u"Photo", Utf16Text(FileName("photo.jpg")))));
    EXPECT_THAT(actor->FirstObject()->GetText().ToUtf8(), testing::HasSubstr("Save the picture as JPEG."));
}

TEST_F(KindsTest, EveryPictureOfABankIsShownInItsTurn) {
    for (const bool alongRow : {true, false}) {
        const WString bank = MakeBank(alongRow ? "row.bnk.png" : "column.bnk.png", 5, alongRow);
        // Simulates that the picture was loaded ahead of time, during the preceding scene.
        if (alongRow) {
            VeltroGUI::preloadBitmaps({{bank}});
            VeltroGUI::continuePreloading();
        }
        const auto actor = Read(Standing(fixture::Image(u"Walk", Utf16Text(bank))));
        auto& image = static_cast<ImageActor&>(*actor);
        // Frames are counted from 0, so a bank of 5 pictures ends with frame 4. The number must be
        // known before the scene starts.
        EXPECT_EQ(image.GetLastFrame(), 4);
        // Drops the picture and loads it again, so that the test also covers a bank that was
        // reloaded before it is played.
        image.SetPurgeState(true);
        image.SetPurgeState(false);
        StartScene(image);
        image.UpdateToTime(0.1);
        std::vector<uint32_t> greys;
        for (int pass = 0; pass < 60; ++pass) {
            image.UpdateToTime(0.1 + pass * 0.01);
            const uint32_t grey = Seen(320, 240) & 0xFF;
            // Records a grey only when it changes, since several passes show the same picture. The
            // list thus gives the order of the pictures and not their duration.
            if (greys.empty() || greys.back() != grey) greys.push_back(grey);
        }
        // Seven entries cover one full round and the step from the last picture back to the first.
        // If fewer were seen, the list is filled up with zeros and the comparison fails.
        greys.resize(7);
        EXPECT_THAT(greys, testing::ElementsAre(20, 40, 60, 80, 100, 20, 40)) << alongRow;
    }
}

TEST_F(KindsTest, AnAnimationShowsTheSamePictureAtTheSameSecond) {
    const auto actor = Read(Standing(fixture::Image(u"Walk", Utf16Text(MakeBank("row.bnk.png", 5, true)))));
    // Seconds between two passes on a fast and a slow machine, and while recording.
    for (const double pass : {0.01, 0.016, 0.04}) {
        StartScene(*actor);
        // The time is computed from the pass number instead of being summed up, so that rounding
        // errors do not grow over thousands of passes.
        int count = 0;
        while (count * pass < 60.1) actor->UpdateToTime(0.001 + count++ * pass);
        const auto& picture = static_cast<const ImageObject&>(*actor->FirstObject());
        // 901 frames in 60.1 seconds mean 15 per second. The bank has 5 pictures, and 901 modulo 5
        // is 1. The last pass falls between frames 901 and 902 for all three intervals, so the
        // result must be the same.
        EXPECT_EQ(picture.GetCurrentFrame(), 1) << "after 901 frames, seconds between passes: " << pass;
    }
}

TEST_F(KindsTest, AnAnimationKeepsItsSettingsWhileItsFileIsAway) {
    const WString bank = MakeBank("row.bnk.png", 5, true);
    const auto actor = Read(Standing(fixture::Image(u"Walk", Utf16Text(bank))));
    auto& image = static_cast<ImageActor&>(*actor);
    // The three frame numbers differ from each other, so that a mix-up while writing or reading
    // would show. They are valid for the 5 pictures of the bank but not for a placeholder with a
    // single picture.
    image.settings = {.crop = {}, .loop = false, .startFrame = 1, .repeatFrame = 2, .endFrame = 3};
    std::filesystem::remove(folder / "row.bnk.png");
    const auto stored = WriteAndRead(image);
    stored->SetPurgeState(false); // The file is missing, so a placeholder is shown.
    // The second round writes from an actor that has known only the placeholder. It would lose the
    // settings if loading had fitted them to the placeholder.
    const auto again = WriteAndRead(*stored);
    EXPECT_EQ(static_cast<ImageActor&>(*again).settings, image.settings);
}

TEST_F(KindsTest, AGifPlaysLikeABank) {
    // Two frames of 4 x 4 pixels, red and green.
    constexpr uint8_t gif[] = {
        0x47, 0x49, 0x46, 0x38, 0x39, 0x61, 0x04, 0x00, 0x04, 0x00, 0x80, 0x00, 0x00, 0xFF, 0x00, 0x00, 0x00,
        0xFF, 0x00, 0x21, 0xFF, 0x0B, 0x4E, 0x45, 0x54, 0x53, 0x43, 0x41, 0x50, 0x45, 0x32, 0x2E, 0x30, 0x03,
        0x01, 0x00, 0x00, 0x00, 0x21, 0xF9, 0x04, 0x00, 0x0A, 0x00, 0x00, 0x00, 0x2C, 0x00, 0x00, 0x00, 0x00,
        0x04, 0x00, 0x04, 0x00, 0x00, 0x02, 0x0A, 0x04, 0x08, 0x10, 0x20, 0x40, 0x80, 0x00, 0x01, 0x02, 0x05,
        0x00, 0x21, 0xF9, 0x04, 0x00, 0x0A, 0x00, 0x00, 0x00, 0x2C, 0x00, 0x00, 0x00, 0x00, 0x04, 0x00, 0x04,
        0x00, 0x00, 0x02, 0x0A, 0x4C, 0x98, 0x30, 0x61, 0xC2, 0x84, 0x09, 0x13, 0x26, 0x05, 0x00, 0x3B,
    };
    // Binary mode keeps the bytes as they are on systems that translate line ends in text files.
    std::ofstream(folder / "two.gif", std::ios::binary)
        .write(reinterpret_cast<const char*>(gif), sizeof(gif));
    RegisterMediaPictureLoader();
    const auto actor = Read(Standing(fixture::Image(u"Two", Utf16Text(FileName("two.gif")))));
    EXPECT_EQ(static_cast<ImageActor&>(*actor).GetLastFrame(), 1);
    StartScene(*actor);
    std::set<uint32_t> colours;
    for (int pass = 1; pass < 10; ++pass) {
        actor->UpdateToTime(pass * 0.05);
        colours.insert(Seen(320, 240));
    }
    // A set ignores order and repetition. It also proves that no third colour, such as the
    // background, shows up between the two frames.
    EXPECT_EQ(colours, std::set<uint32_t>({Red, Green}));

    // This actor comes from the factory and not from a record, so its path is new and can take its
    // speed from the file.
    const auto fresh =
        ActorFactory::CreateActor(ActorTypeCode::Image, FileName("two.gif"), false, false, *this);
    ASSERT_TRUE(fresh);
    EXPECT_EQ(fresh->FirstPath()->GetPointEvent(1)->GetState(0)->speed, 10)
        << "the speed is taken from the file";
}

TEST_F(KindsTest, ANewAnimationTakesAsLongAsItsPictures) {
    RegisterMediaPictureLoader();
    // Six pictures at 10 per second get a path of 0.6 seconds, exactly one round. Two pictures at
    // 10 per second would last only 0.2 seconds, yet the path is expected to take 1 second, which
    // is five rounds.
    const struct {
        int pictures, rate;
        double time;
    } cases[] = {{6, 1, 6}, {6, 10, 0.6}, {2, 1, 2}, {2, 10, 1}};
    for (const auto& [pictures, rate, time] : cases) {
        // Every case gets a file name of its own, such as "6 at 10.gif", so that no case meets a
        // picture loaded for another.
        const std::string name = std::to_string(pictures) + " at " + std::to_string(rate) + ".gif";
        fixture::TestFilm::Write(
            (folder / name).string(),
            {.pictures = pictures, .width = 24, .height = 16, .rate = rate, .soundRate = 0, .usual = true});
        const auto actor =
            ActorFactory::CreateActor(ActorTypeCode::Image, FileName(name), false, false, *this);
        EXPECT_NEAR(actor->FirstPath()->GetTotalTime(), time, 1e-9) << name;
    }
}

TEST_F(KindsTest, AnotherAnimationBeginsWithItsFirstPicture) {
    const WString first = MakeBank("first.bnk.png", 5, true), second = MakeBank("second.bnk.png", 3, true);
    // The state that the first animation is in when its file is exchanged.
    enum class Run { Plays, Ended, Paused, Stopped };
    for (const Run run : {Run::Plays, Run::Ended, Run::Paused, Run::Stopped}) {
        const auto actor = Read(Standing(fixture::Image(u"Walk", Utf16Text(first))));
        auto& image = static_cast<ImageActor&>(*actor);
        // Without repetition, the animation can reach an end and stay at its last picture, which
        // the Ended case needs.
        image.settings.loop = false;
        image.ApplySettings();
        StartScene(image);
        // The lambda keeps its own time between calls, so each call goes on where the one before
        // stopped. It returns the frame that is shown at the end.
        auto playTo = [&image, time = 0.0](double end) mutable {
            for (; time < end; time += 0.01) image.UpdateToTime(time);
            return static_cast<const ImageObject&>(*image.FirstObject()).GetCurrentFrame();
        };
        // At 15 pictures per second, 0.22 seconds make 3.3 frames, so picture 3 is shown. After 1
        // second, the 5 pictures are over and the last one, 4, remains.
        EXPECT_EQ(playTo(run == Run::Ended ? 1 : 0.22), run == Run::Ended ? 4 : 3);
        if (run == Run::Paused) image.AnimPause();
        if (run == Run::Stopped) image.AnimStop();
        ASSERT_TRUE(image.LoadImageFile(second));
        const double now = run == Run::Ended ? 1 : 0.22;
        // 0.03 seconds are less than one frame of about 0.067 seconds, so the new animation must
        // still show its first picture, whatever the old one was doing.
        EXPECT_EQ(playTo(now + 0.03), 0);
        const bool plays = run == Run::Plays || run == Run::Ended;
        // One second is enough for the 3 pictures of the second bank. An animation that had ended
        // starts again with the new file, whereas a paused or stopped one stays at its first
        // picture.
        EXPECT_EQ(playTo(now + 1), plays ? 2 : 0) << static_cast<int>(run);
        if (run != Run::Paused) continue;
        // Pausing a second time lets the animation go on, as the command is a toggle.
        image.AnimPause();
        EXPECT_EQ(playTo(now + 2), 2) << "the animation continues at the frame where it was paused";
    }
}

/// Uses a photograph of 24 x 17 pixels with a rotation tag.
TEST_F(KindsTest, OldPathsAreAdaptedToRotatedPhotographs) {
    std::ifstream plain(AMBREL_SOURCE "/fuzz/corpus/jpeg/plain", std::ios::binary);
    std::string photo((std::istreambuf_iterator<char>(plain)), {});
    // The segment goes behind the two bytes that open every JPEG file. Its length field, 0x22 or
    // 34, counts the segment without the two marker bytes, which makes 36 bytes in all. The
    // explicit length is needed because of the null bytes, and the literal is split so that the E
    // of Exif is not read as a hexadecimal digit.
    photo.insert(2, std::string("\xFF\xE1\0\x22"
                                "Exif\0\0II\x2A\0\x08\0\0\0\1\0\x12\1\3\0\1\0\0\0\6\0\0\0\0\0\0\0",
                                36));
    std::ofstream(folder / "photo.jpg", std::ios::binary) << photo;
    // In the first case, all sizes have the proportions of the file before rotation, 24 to 17. The
    // rotated picture is 17 wide and 24 high, so a height of 68 gives a width of 68 * 17 / 24,
    // about 48. In the second case, the last size of 96 x 90 does not match the file, so the path
    // is taken as intended and keeps its 96.
    const struct {
        double widths[3], heights[3];
        /// Expected width of the actor at the last control point.
        int expected;
    } cases[] = {{{48, 48, 96}, {34, 34, 68}, 48}, {{48, 48, 96}, {34, 34, 90}, 96}};
    for (const auto& [widths, heights, expected] : cases) {
        fixture::Actor record = Standing(fixture::Image(u"Photo", Utf16Text(FileName("photo.jpg"))));
        // Points after the third repeat the third size, so the last point has the expected size
        // however many points the record has.
        for (size_t i = 0; i < record.path.points.size(); ++i) {
            record.path.points[i].width = widths[std::min<size_t>(i, 2)];
            record.path.points[i].height = heights[std::min<size_t>(i, 2)];
        }
        const auto actor = Read(record);
        const int last = actor->FirstPath()->GetLastPointIndex();
        EXPECT_NEAR(actor->FirstPath()->GetSize(last).x, expected, 0.5);
        // Only the width is adapted. The height that the author gave must stay exactly the same.
        EXPECT_EQ(actor->FirstPath()->GetSize(last).y, heights[2]);
    }
}

TEST_F(KindsTest, PicturesCroppedInAnotherProgramKeepTheirProportions) {
    // Writes a file of the given size under the same name each time, so that a later call replaces
    // the file of the actor.
    const auto make = [this](bool isFilm, int width, int height) {
        if (!isFilm) {
            const WString file = MakePicture("photo.png", width, height, Colour(255, 0, 0));
            // Makes the engine read the picture again. Otherwise, an image that is already loaded
            // could hide the new file.
            VeltroGUI::reloadImages();
            return file;
        }
        fixture::TestFilm::Write((folder / "film.mkv").string(),
                                 {.pictures = 2, .width = width, .height = height, .soundRate = 0});
        return FileName("film.mkv");
    };
    // A box of 200 x 100 has the proportions of the first file, 40 x 20, so a file of 20 x 40
    // turns it into 50 x 100. A box of 150 x 100 was distorted by the author and stays as it is.
    // With half of the width shown, 20 x 20 pixels fill 100 x 100; of a file of 20 x 40, 10 x 40
    // pixels remain, which gives 25 x 100.
    const struct {
        bool isFilm;
        /// Visible part of the picture's width. If it is less than 1, the picture is cropped.
        double shown;
        /// The author's size, and the expected sizes for a high and for a square file.
        Vector3 box, high, square;
    } cases[] = {{false, 1, {200, 100, 0}, {50, 100, 0}, {100, 100, 0}},
                 {false, 1, {150, 100, 0}, {150, 100, 0}, {150, 100, 0}},
                 {false, 0.5, {100, 100, 0}, {25, 100, 0}, {50, 100, 0}},
                 {true, 1, {200, 100, 0}, {50, 100, 0}, {100, 100, 0}},
                 {true, 1, {150, 100, 0}, {150, 100, 0}, {150, 100, 0}}};
    for (const auto& [isFilm, shown, box, high, square] : cases) {
        const fixture::Str file = Utf16Text(make(isFilm, 40, 20));
        std::unique_ptr<Actor> actor = Read(
            Standing(isFilm ? fixture::Media(u"Film", file) : fixture::Image(u"Photo", file), box.x, box.y));
        if (shown < 1) {
            static_cast<ImageActor&>(*actor).settings.crop.on = true;
            // The crop is switched on in the settings, but its rectangle is stored at each control
            // point. The loop ends when the path has no further point.
            for (int point = 0; PointEvent* event = actor->FirstPath()->GetPointEvent(point); ++point)
                event->states.front().crop = {0, 0, shown, 1};
        }
        // The files follow one another on the same actor. Each group ends with the original size
        // of 40 x 20 and must arrive at the author's box again, so adapting may not lose or add up
        // anything.
        const struct {
            int width, height;
            /// True if the presentation is saved and opened again. False if only the scene is.
            bool isSaved;
            Vector3 expected;
        } files[] = {{20, 40, true, high},  {40, 40, true, square},  {40, 20, true, box},
                     {20, 40, false, high}, {40, 40, false, square}, {40, 20, false, box}};
        for (const auto& [width, height, isSaved, expected] : files) {
            SCOPED_TRACE(testing::Message()
                         << (isFilm ? "film " : "picture ") << box.x << ", shown " << shown << ", file "
                         << width << " x " << height << ", saved " << isSaved);
            // The actor gives up its content before the file is overwritten and takes in the new
            // one with SetPurgeState(false) below.
            actor->SetPurgeState(true);
            make(isFilm, width, height);
            if (isSaved) actor = WriteAndRead(*actor);
            actor->SetPurgeState(false);
            EXPECT_EQ(actor->FirstPath()->GetSize(1).x, expected.x);
            EXPECT_EQ(actor->FirstPath()->GetSize(1).y, expected.y);
            // Lets the object itself take the size of the path, so that the next check covers what
            // is shown and not only what is stored.
            actor->ShowAtPathPoint(1);
            EXPECT_EQ(actor->FirstObject()->GetWidth(), expected.x);
        }
        // Here the file changes after the scene has begun. RestoreOriginalState goes back to the
        // state from the start of the scene, which belongs to the old file, so loading once more
        // has to adapt the size again.
        actor->BeginScene();
        actor->SetPurgeState(true);
        make(isFilm, 20, 40);
        actor->SetPurgeState(false);
        actor->RestoreOriginalState();
        actor->SetPurgeState(false);
        EXPECT_EQ(actor->FirstPath()->GetSize(1).x, high.x) << "replaced while the actor played";
    }
}

TEST_F(KindsTest, ALogoReplacedDuringAShowKeepsItsProportions) {
    const auto logo = Read(
        Standing(fixture::Image(u"Logo", Utf16Text(MakePicture("logo.png", 40, 20, Colour(255, 0, 0))))));
    StartScene(*logo);
    // The jump to 100 seconds leads past the end of the path, after which updates no longer set
    // the size.
    for (const double time : {0.1, 100.0}) logo->UpdateToTime(time);
    ASSERT_TRUE(logo->pathEnded) << "otherwise, the next update resizes the logo";
    MakePicture("logo.png", 20, 40, Colour(0, 255, 0));
    VeltroGUI::reloadImages();
    logo->SetPurgeState(false);
    EXPECT_EQ(Seen(320, 240), Green);
    // The new file of 20 x 40 pixels gives a width of 50 at a height of 100, so the logo covers x
    // from 295 to 345. The old width of 200 would have coloured this pixel.
    EXPECT_EQ(Seen(290, 240), Black);
}

/// Identifies each frame by its brightness: it is 8 levels brighter than the one before.
TEST_F(KindsTest, FilmsPlayTheSameInRecordedMovies) {
    fixture::TestFilm::Write((folder / "film.mkv").string(), {.width = 64, .height = 32});
    // The film has 25 frames and lasts 1 second. After 1.2 seconds, frame 30 is due, which is
    // frame 5 of the second round if the film repeats and the last frame, 24, if it does not. A
    // rate of -50 halves the speed, so 1.2 seconds lead to frame 15; 100 doubles it, so 0.6
    // seconds lead to frame 30 and thus 5.
    const struct {
        bool loop;
        /// Argument of the script function setRate. Empty if it is not called.
        std::vector<WString> rate;
        double wait;
        /// Expected frames after 0.2, 0.6, 1.2 and 2.4 seconds.
        int pictures[4];
        // How often the film reports its end to the scripts. A film that repeats does not report
        // one.
        int ends;
    } cases[] = {
        {true, {}, 0, {5, 15, 5, 10}, 0},       {false, {}, 0, {5, 15, 24, 24}, 1},
        {false, {}, 2, {5, 15, 24, 24}, 1},     {false, {"-50"}, 0, {2, 7, 15, 24}, 1},
        {true, {"100"}, 0, {10, 5, 10, 20}, 0},
    };
    mode.recording = true;
    for (const auto& each : cases) {
        fixture::Actor description = Standing(fixture::Media(u"Film", Utf16Text(FileName("film.mkv"))));
        description.loop = each.loop;
        const auto actor = Read(description);
        actor->qualifiedName = "film";
        // Drops the calls of the case before, so that only the ends of this film are counted.
        scripts.clear();
        StartScene(*actor);
        if (!each.rate.empty()) Call(*actor, "setRate", each.rate);
        constexpr double begin = 0.001;
        actor->UpdateToTime(begin);
        actor->Wait(each.wait);
        std::vector<int> seen;
        // A pass of 0.04 seconds is one frame at normal speed, so passes 5, 15, 30 and 60 are the
        // four moments of the table. Two more passes follow to show that the end is not reported
        // again.
        for (int pass = 1; pass <= 62; ++pass) {
            actor->UpdateToTime(begin + pass * 0.04);
            if (pass == 5 || pass == 15 || pass == 30 || pass == 60)
                seen.push_back((Seen(320, 240) & 0xFF) / 8);
        }
        EXPECT_THAT(seen, testing::ElementsAreArray(each.pictures));
        EXPECT_EQ(std::ranges::count(scripts, "film.\"Media\".\"Finished\""), each.ends);
        actor->AnimPause();
        EXPECT_EQ(actor->IsPlaying(), false) << "pausing must not start the film";
        actor->RestoreOriginalState();
    }
}

TEST_F(KindsTest, MissingFilesAreShownAndDoNotPreventLoading) {
    std::ofstream(folder / "broken.png") << "no picture";
    std::ofstream(folder / "broken.avi") << "no film";
    std::ofstream(folder / "broken.wav") << "no sound";
    // Covers names without a file, files whose content cannot be read, and names that begin with
    // @, for each kind where the table has them.
    const fixture::Actor actors[] = {
        fixture::Image(u"A", u"c:\\none\\photo.png"),
        fixture::Image(u"B", Utf16Text(FileName("broken.png"))),
        fixture::Image(u"C", u"@Template"),
        fixture::Sound(u"D", u"none.wav"),
        fixture::Sound(u"E", Utf16Text(FileName("broken.wav"))),
        fixture::Media(u"F", u"none.avi"),
        fixture::Media(u"G", Utf16Text(FileName("broken.avi"))),
        fixture::Media(u"H", u"@Template"),
        fixture::Threed(u"I", u"none.lwo"),
        fixture::Threed(u"J", u"@Template"),
    };
    for (const fixture::Actor& description : actors) {
        const auto actor = Read(Standing(description));
        ASSERT_TRUE(actor->FirstObject());
        StartScene(*actor);
        for (const double time : {0.1, 0.2}) actor->UpdateToTime(time);
        actor->AnimPause();
        // Loads the content a second time during the scene, so that a failed load is also repeated
        // on an actor that already shows a placeholder.
        actor->SetPurgeState(true);
        actor->SetPurgeState(false);
        actor->RestoreOriginalState();
        actor->UpdateVisibility(false);
        bool drawn = false;
        // Searches two rows across the box in steps of 5 pixels and stops at the first one that is
        // not black. The placeholder may look different for each kind, so no single pixel is
        // required.
        for (int x = 222; x < 420 && !drawn; x += 5) drawn = Seen(x, 195) != Black || Seen(x, 240) != Black;
        EXPECT_TRUE(drawn) << WString(description.name);
        EXPECT_EQ(actor->GetFileName(), WString(description.content))
            << "the name of a missing file must be kept";
        EXPECT_TRUE(WriteAndRead(*actor));
    }
}

TEST_F(KindsTest, ATextKeepsItsLookWhenItsWordsChange) {
    const auto actor = Read(Standing(fixture::Text(u"Title", u"|F'Tahoma'20:|B|CFF0000Hello")));
    auto& text = static_cast<TextActor&>(*actor);
    StartScene(text);
    text.UpdateToTime(0.1);
    // Measured after the first update and used below both for the growth and for the way back.
    const double width = text.FirstPath()->GetSize(1).x;
    const WString authored = text.GetTextObject()->GetFormattedString();
    text.ChangeText("A much longer text");
    EXPECT_EQ(text.GetTextObject()->GetText(), WString("A much longer text"));
    // The new words consist of new glyphs, so the first of them shows whether the style of the old
    // text was carried over.
    const TextStyle& style = *text.GetTextObject()->GetDocument().lines[0].glyphs[0].style;
    EXPECT_TRUE(style.bold);
    EXPECT_EQ(style.textColour, Colour(255, 0, 0));
    EXPECT_GT(text.FirstPath()->GetSize(1).x, 2 * width);
    // The new size must apply to the other control points too, or the text would change its size
    // on its way along the path.
    EXPECT_DOUBLE_EQ(text.FirstPath()->GetSize(2).x, text.FirstPath()->GetSize(1).x);

    EXPECT_TRUE(Call(text, "change", {"Hi"}));
    EXPECT_EQ(text.GetTextObject()->GetText(), WString("Hi"));
    text.RestoreOriginalState();
    EXPECT_EQ(text.GetTextObject()->GetFormattedString(), authored);
    EXPECT_NEAR(text.FirstPath()->GetSize(1).x, width, 2);
}

TEST_F(KindsTest, WordsFitTheSizeThatTheEmptyTextWasGiven) {
    // The second text has formatting but no words, so it is empty from the start, while the first
    // is emptied by the script below.
    for (const char16_t* authored : {u"|F'Tahoma'20:|CFF0000Hello", u"|F'Tahoma'20:|CFF0000"}) {
        const auto actor = Read(Standing(fixture::Text(u"Title", authored)));
        auto& text = static_cast<TextActor&>(*actor);
        StartScene(text);
        EXPECT_TRUE(Call(text, "change", {""}));
        // Resizes while there are no words whose extent could be scaled. The size must be
        // remembered and applied to the words that come next.
        EXPECT_TRUE(Call(text, "resize", {"100", "50", "0"}));
        EXPECT_TRUE(Call(text, "change", {"Hello"}));
        const Vector3 size = text.FirstPath()->GetSize(1);
        EXPECT_NEAR(size.x, 100, 1);
        EXPECT_NEAR(size.y, 50, 1);
        text.RestoreOriginalState();
    }
}

TEST_F(KindsTest, AWrappedTextWrapsItsNewWords) {
    const auto actor = Read(Standing(fixture::Text(u"Title", u"|F'Tahoma'20:Hello, you there")));
    auto& text = static_cast<TextActor&>(*actor);
    text.GetTextObject()->SetTextFitMode(TextObject::Fit::WordWrap);
    // Measured after wrapping is switched on, since the mode itself may change the layout.
    const double width = text.GetTextObject()->GetWidth();
    const double height = text.GetTextObject()->GetHeight();
    StartScene(text);
    text.ChangeText("Many words that need more lines than one");
    EXPECT_DOUBLE_EQ(text.GetTextObject()->GetWidth(), width);
    // The width is fixed, so the longer text can only grow downwards. More than twice the height
    // means at least three lines in place of one.
    EXPECT_GT(text.GetTextObject()->GetHeight(), 2 * height);
    text.RestoreOriginalState();
}

TEST_F(KindsTest, NewWordsAreTypedOn) {
    const auto actor = Read(Standing(fixture::Text(u"Answer", u"Hello")));
    auto& text = static_cast<TextActor&>(*actor);
    StartScene(text);
    text.Edit({});
    // The text changes while it is being edited. The caret has to move behind the new words, so
    // that the typed letter follows them and does not land in front.
    text.ChangeText("Dear ");
    Play({Event::Text(u'A')});
    EXPECT_EQ(text.GetTextObject()->GetText(), u"Dear A");
    text.ChangeText("Dear ");
    Play({Event::Text(u'B')});
    EXPECT_EQ(text.GetTextObject()->GetText(), u"Dear B");
    // After editing has ended, a change must still replace all words, including the B that was
    // typed.
    text.GetTextObject()->ExitEditFocus(true);
    text.ChangeText("Dear ");
    EXPECT_EQ(text.GetTextObject()->GetText(), u"Dear ");
    text.RestoreOriginalState();
}

TEST_F(KindsTest, AButtonShowsItsCaptionAndTakesClicks) {
    const auto actor = Read(Standing(fixture::Button(u"Go", u"Go on")));
    auto& button = static_cast<ButtonActor&>(*actor);
    StartScene(button);
    button.UpdateToTime(0.1);
    FX* look = button.FirstObject()->FindFX(STATE_NORMAL);
    EXPECT_EQ(look->GetText(), WString("Go on"));
    EXPECT_EQ(look->GetBackColour(), Colour(47, 91, 156));
    // The colour is not needed. The call comes before the list is cleared, so messages that it may
    // cause are not taken for those of the click.
    Seen(0, 0);
    view.heard.clear();
    Click(320, 240);
    // Other messages may arrive as well, for instance for the pointer that enters the button, so
    // only these two are required.
    EXPECT_THAT(view.heard, testing::IsSupersetOf({int(MSG_PRESSED), int(MSG_RELEASED)}));

    button.SetText("Stop");
    EXPECT_EQ(look->GetText(), WString("Stop"));
    // Puts the button into another state, because restoring must bring back the state as well as
    // the caption.
    button.FirstObject()->SetState(STATE_HIGHLIGHTED);
    button.RestoreOriginalState();
    EXPECT_EQ(look->GetText(), WString("Go on"));
    EXPECT_EQ(button.FirstObject()->GetState(), STATE_NORMAL);
}

TEST_F(KindsTest, PicturesOfButtonsAreScaledSmoothly) {
    Bitmap stripes;
    stripes.Create({.width = 400, .height = 200, .depth = 24});
    // Every second column is white and one pixel wide. The button shows the picture at half its
    // size, so each pixel on the canvas covers one white and one dark column.
    for (int x = 0; x < 400; x += 2) stripes.FillRect({double(x), 0, 1, 200}, Colour(255, 255, 255));
    WString file = FileName("stripes.png");
    ASSERT_TRUE(stripes.Save(file));
    const auto actor = Read(Standing(fixture::Button(u"Go", u"")));
    auto& button = static_cast<ButtonActor&>(*actor);
    ButtonStateAppearance look = button.GetStateAppearance(STATE_NORMAL);
    look.imageFile = file;
    StartScene(button);
    button.SetStateAppearance(STATE_NORMAL, look);
    button.UpdateToTime(0.1);
    // Averaging two columns gives about 128. Picking single columns would give 0 or 255 instead.
    // Four neighbours are checked so that the result does not depend on where the sampling begins.
    for (const int x : {300, 301, 302, 303}) EXPECT_NEAR(int(Seen(x, 240) & 0xFF), 128, 8) << x;
}

TEST_F(KindsTest, TheLastSceneComesBackAsAPicture) {
    const auto actor = Read(Standing({fixture::Actor::LastSceneType, u"Before"}));
    // The canvas has to be filled before the scene starts, because the actor takes its picture at
    // that moment.
    picture->FillRect(Rect(0, 0, 640, 480), Colour(0, 255, 0));
    StartScene(*actor);
    actor->UpdateToTime(0.1);
    EXPECT_EQ(Seen(320, 240), Green);
    // Clears what is kept of the last scene for all actors. The one that is already playing must
    // not depend on it any more.
    LastSceneActor::ClearChapterDeath(*this);
    EXPECT_EQ(Seen(320, 240), Green) << "the actor keeps the picture with which it began";
}

TEST_F(KindsTest, AFilmPlaysToItsEndAndTellsOnce) {
    const std::string file = folder / "film.mkv";
    fixture::TestFilm::Write(file, {});
    fixture::Actor description = Standing(fixture::Media(u"Film", Utf16Text(FileName("film.mkv"))));
    description.loop = false;
    const auto actor = Read(description);
    EXPECT_EQ(static_cast<MediaActor&>(*actor).GetPlayedDuration(), 1);
    StartScene(*actor);
    int finished = 0;
    std::set<uint32_t> seen;
    double time = 0.1;
    // Moves the scene and the clock on by the same 10 milliseconds and tells whether the film has
    // ended. Every pass also records the grey on the canvas, which identifies the frame.
    const auto pass = [&] {
        actor->UpdateToTime(time += 0.01);
        finished += actor->HasFinished();
        seen.insert(Seen(320, 240) & 0xFF);
        clock.Advance(std::chrono::milliseconds(10));
        return !actor->IsPlaying();
    };
    EXPECT_TRUE(fixture::Await(pass));
    // One more pass after the end must neither start the film again nor report that it plays.
    EXPECT_TRUE(pass()) << "the film stays at its end";
    EXPECT_GT(seen.size(), 8u) << "too many frames were skipped, even for a busy machine";
    // Frame 24 is the last of the 25. It must really be seen and not be skipped when the film
    // ends.
    EXPECT_TRUE(seen.contains(fixture::TestFilm::GreyOf(24)));
    EXPECT_EQ(finished, 0) << "the actor itself has already handled the end";
}

TEST_F(KindsTest, ALoadedFilmShowsThePictureAtWhichItStarts) {
    fixture::TestFilm::Write(folder / "film.mkv", {});
    const auto film = Read(Standing(fixture::Media(u"Film", Utf16Text(FileName("film.mkv")))));
    // Half a second at 25 frames per second is 12.5 frames, so frame 12 is the one on show at that
    // time.
    static_cast<MediaActor&>(*film).settings.rangeStart = MediaObject::UnitsPerSecond / 2;
    const auto loaded = WriteAndRead(*film);
    loaded->SetPurgeState(false);
    // The frame is read without starting the scene, so loading alone must have moved the film to
    // its start position.
    Bitmap& picture = *static_cast<MediaActor&>(*loaded).GetMediaObject()->GetFrame();
    const BitmapLock lock(picture);
    EXPECT_EQ(picture.GetPixelColour(0, 0).Red(), fixture::TestFilm::GreyOf(12));
}

TEST_F(KindsTest, TheCutsOfAFilmStayInsideItsFile) {
    // A film of 1 second plays from `start` to `end`. Then its file is replaced by one that lasts `length`
    // seconds. 0 means that the file is missing.
    constexpr struct {
        // In the first case, only the end has to move, from 0.8 to 0.4. In the second, the start
        // of 0.6 lies behind the new end, so the cut falls back to the whole file. A longer or a
        // missing file leaves the cut alone.
        double start, end, length, newStart, newEnd;
    } cases[] = {
        {0.2, 0.8, 0.4, 0.2, 0.4}, {0.6, 0.8, 0.4, 0, 0.4}, {0.2, 0.8, 2, 0.2, 0.8}, {0.2, 0.8, 0, 0.2, 0.8}};
    for (const auto& each : cases) {
        fixture::TestFilm::Write(folder / "film.mkv", {});
        const auto film = Read(Standing(fixture::Media(u"Film", Utf16Text(FileName("film.mkv")))));
        const MediaSettings cut{.rangeStart = std::llround(each.start * MediaObject::UnitsPerSecond),
                                .rangeEnd = std::llround(each.end * MediaObject::UnitsPerSecond)};
        static_cast<MediaActor&>(*film).settings = cut;
        // Makes the path as long as the cut, so that it has to shrink along with it: in the first
        // case from 0.6 to 0.2 seconds.
        film->FirstPath()->SetPathTime(each.end - each.start);
        film->SetPurgeState(true);
        std::filesystem::remove(folder / "film.mkv");
        // Rounding matters because a product such as 0.4 * 25 may come out slightly below the
        // whole number and would lose a frame when cut off.
        if (each.length > 0)
            fixture::TestFilm::Write(
                folder / "film.mkv",
                {.pictures = static_cast<int>(std::lround(each.length * 25)), .soundRate = 0});
        // Written before the actor has seen the new file, so the stored record still has the old
        // cut and must be adapted when it is loaded.
        const auto stored = WriteAndRead(*film);
        for (Actor* actor : {film.get(), stored.get()}) {
            SCOPED_TRACE(testing::Message() << each.start << " of " << each.length << " seconds, "
                                            << (actor == film.get() ? "loaded" : "stored"));
            actor->SetPurgeState(false);
            EXPECT_NEAR(actor->FirstPath()->GetTotalTime(), each.newEnd - each.newStart, 0.001);
            MediaSettings& now = static_cast<MediaActor*>(actor)->settings;
            // The second round puts back the old cut, as undoing a change would. ApplySettings
            // must fit it to the file again, with the same result.
            for (const bool isUndone : {false, true}) {
                if (isUndone) {
                    now = cut;
                    actor->ApplySettings();
                }
                EXPECT_NEAR(MediaObject::MediaTimeToSeconds(now.rangeStart), each.newStart, 0.001)
                    << isUndone;
                EXPECT_NEAR(MediaObject::MediaTimeToSeconds(now.rangeEnd), each.newEnd, 0.001) << isUndone;
            }
        }
    }
}

TEST_F(KindsTest, AFilmGoesOnUnseen) {
    fixture::TestFilm::Write(folder / "film.mkv", {});
    fixture::Actor description = Standing(fixture::Media(u"Film", Utf16Text(FileName("film.mkv"))));
    description.loop = false;
    const auto actor = Read(description);
    StartScene(*actor);
    // The film is hidden for its whole length, so its progress may not depend on being drawn.
    actor->Hide();
    double time = 0.1;
    EXPECT_TRUE(fixture::Await([&] {
        actor->UpdateToTime(time += 0.01);
        MainLoopPass();
        clock.Advance(std::chrono::milliseconds(10));
        return !actor->IsPlaying();
    }));
    actor->Show();
    // No update lies between Show and this check, so the last frame must be ready as soon as the
    // film is visible.
    EXPECT_EQ(Seen(320, 240) & 0xFF, fixture::TestFilm::GreyOf(24));
}

TEST_F(KindsTest, AFilmThatStaysIsStillCutOutAsItWasWhenTheNextSceneIsLoaded) {
    fixture::TestFilm::Write(folder / "film.mkv", {.patterned = true});
    const auto actor = Read(Standing(fixture::Media(u"Film", Utf16Text(FileName("film.mkv")))));
    // The settings show the left half and the control point shows the right half. The pattern of
    // the film makes the two differ, so the pixel below tells which of them is in force.
    static_cast<MediaActor&>(*actor).settings.crop = {true, Rect(0, 0, 0.5, 1)};
    actor->FirstPath()->GetPointEvent(1)->states.front().crop = Rect(0.5, 0, 1, 1);
    actor->ShowAtPathPoint(1);
    const uint32_t shown = Seen(300, 240);
    // The content is already loaded at this point. Asking for it again must not replace the cut of
    // the control point with that of the settings.
    actor->SetPurgeState(false);
    EXPECT_EQ(Seen(300, 240), shown);
}

} // namespace
