// Tests that actors look and behave the same after they were converted to other kinds or formats.

#include "editor/bars/ActorTimes.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/ActorConversions.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/storyboard/ScenePicture.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/ActorKinds.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/display/Bank.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/host/Format.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"
#include "tests/support/TestFilm.h"

namespace ambrel {
namespace {

class ToolsTest : public EditorTest {
protected:
    ToolsTest() {
        Start();
        vscreen.canvasWidth = 800;
        vscreen.canvasHeight = 600;
        EditNewScene("Stage");
        fixture::TestFilm::Write(native + "/film.mkv", {.width = 64, .height = 32});
        fixture::TestFilm::Write(native + "/walk.gif",
                                 {.pictures = 5, .width = 24, .height = 16, .soundRate = 0, .usual = true});
    }

    /// Creates a picture with four colours, so that rotation and cropping are visible.
    WString Photograph(const char* name, int width, int height, const Colour& first = {200, 0, 0}) {
        Bitmap picture;
        picture.Create({.width = width, .height = height, .depth = 32});
        const double w = width / 2, h = height / 2;
        picture.FillRect({0, 0, w, h}, first);
        picture.FillRect({w, 0, w, h}, Colour(0, 160, 0));
        picture.FillRect({0, h, w, h}, Colour(0, 0, 220));
        picture.FillRect({w, h, w, h}, Colour(240, 200, 40));
        WString file = folder + name;
        EXPECT_TRUE(picture.Save(file));
        return file;
    }

    struct Kind {
        const char* name;
        ActorTypeCode type;
        WString content;
        bool crops = false;
    };
    std::vector<Kind> Kinds() {
        return {{"photograph", ActorTypeCode::Image, Photograph("photo.png", 80, 60)},
                {"cropped photograph", ActorTypeCode::Image, folder + "photo.png", true},
                {"animation", ActorTypeCode::Image, MakeAnimation(4)},
                {"GIF animation", ActorTypeCode::Image, folder + "walk.gif"},
                {"film", ActorTypeCode::Media, folder + "film.mkv"},
                {"cropped film", ActorTypeCode::Media, folder + "film.mkv", true},
                {"text", ActorTypeCode::Text, "Words"},
                {"button", ActorTypeCode::Button, "Go"}};
    }
    /// Adds a stretched actor at another position than the default.
    Actor& Add(const Kind& kind) {
        Actor& actor = *actors().AddActor(kind.type, kind.content);
        StepPath& path = *actor.FirstPath();
        if (kind.type != ActorTypeCode::Text)
            path.SetSizeRange(0, path.GetLastPointIndex(), {150, 90, COORD_UNSET});
        path.MovePathToPoint(1, {300, 200, COORD_UNSET});
        path.SetPathTime(7);
        const Rect Part{0.25, 0, 1, 0.5};
        if (kind.crops) {
            for (int point = 0; point < path.PointCount(); ++point)
                for (ActorState& look : path.GetPointEvent(point)->states) look.crop = Part;
            if (auto* image = dynamic_cast<ImageActor*>(&actor)) image->settings.crop = {true, Part};
            if (auto* film = dynamic_cast<MediaActor*>(&actor)) film->settings.crop = {true, Part};
            actor.ApplySettings();
        }
        actor.noMessaging = true;
        actor.comment = "From the boat";
        actor.ShowAtPathPoint(1);
        selection().EditActor(&actor);
        return actor;
    }

    std::unique_ptr<Bitmap> Paint() {
        auto canvas = std::make_unique<Bitmap>();
        canvas->Create({.width = 800, .height = 600, .depth = 32});
        PaintCanvas(editor(), *canvas);
        return canvas;
    }
    /// Returns the number of pixels that differ visibly. Ignores slightly softer edges and compression
    /// artefacts.
    static int DifferentPixels(Bitmap& a, Bitmap& b) {
        constexpr int Visible = 48;
        const BitmapLock lockA(a), lockB(b);
        int count = 0;
        for (int y = 0; y < a.GetHeight(); ++y) {
            for (int x = 0; x < a.GetWidth(); ++x) {
                const Colour first = a.GetPixelColour(x, y), second = b.GetPixelColour(x, y);
                count += std::abs(first.Red() - second.Red()) > Visible ||
                         std::abs(first.Green() - second.Green()) > Visible ||
                         std::abs(first.Blue() - second.Blue()) > Visible;
            }
        }
        return count;
    }
    /// Allowed number of different pixels, of 13500 pixels per actor.
    static constexpr int Unnoticed = 200;

    SceneActors& actors() { return *editor().actors; }
    Selection& selection() { return *editor().selection; }
};

TEST_F(ToolsTest, ConvertedActorsStayAsTheyWere) {
    const auto convert = [this](const char* tool, const WString& file) {
        ActorConversions& conversions = *editor().conversions;
        if (tool == std::string("image")) return conversions.ConvertActorToImageActor(file + ".png", false);
        if (tool == std::string("clone")) return conversions.ConvertActorToImageActor(file + ".png", true);
        return conversions.ConvertActorImageFormat(tool);
    };
    int number = 0;
    for (const Kind& kind : Kinds()) {
        for (const char* tool : {"image", "clone", "png", "bmp", "tif", "jpg"}) {
            SCOPED_TRACE(std::string(kind.name) + ", " + tool);
            Actor& actor = Add(kind);
            const auto* before = dynamic_cast<const ImageActor*>(&actor);
            const int frames = before ? before->GetLastFrame() : 0;
            const bool isFormat = std::string(tool) != "image" && std::string(tool) != "clone";
            // Pictures can only be converted to other formats. Animations only to those that store all
            // frames.
            const bool isOffered = isFormat ? editor().conversions->CanConvertFormat(tool) : !before;
            EXPECT_EQ(isOffered,
                      isFormat == (before != nullptr) && (frames == 0 || tool != std::string("jpg")));
            if (isOffered) {
                ActorProperties properties = actor;
                if (kind.type == ActorTypeCode::Text)
                    // The size of texts is locked, but not that of pictures.
                    properties.sizeLocked = false;
                const auto picture = Paint();
                ASSERT_TRUE(convert(tool, folder + WString(++number)));
                if (std::string(tool) == "clone") {
                    Actor* clone = selection().CurrentActor();
                    selection().EditActor(&actor);
                    actors().EditActorDelete();
                    selection().EditActor(clone);
                }
                const auto& made = dynamic_cast<const ImageActor&>(*selection().CurrentActor());
                // TIFF files are displayed without their last row and column.
                const int share = tool == std::string("tif") ? 3 : 1;
                EXPECT_LT(DifferentPixels(*picture, *Paint()), share * Unnoticed);
                EXPECT_EQ(static_cast<const ActorProperties&>(made), properties);
                EXPECT_DOUBLE_EQ(made.PathTime(), 7);
                EXPECT_EQ(made.GetLastFrame(), frames);
            }
            actors().EditActorDelete();
        }
    }
}

TEST_F(ToolsTest, ActorsWithTransparentBackgroundAreNotSavedAsJpeg) {
    for (const Kind& kind : Kinds()) {
        Add(kind);
        if (editor().conversions->ConvertActorToImageActor({}, false))
            ADD_FAILURE() << "converted without a file name";
        const auto& filters = desktop.fileQuestions.back().filters;
        const bool isOffered = std::ranges::any_of(
            filters, [](const auto& filter) { return filter.patterns.front() == "*.jpg"; });
        const bool isCutOut = kind.type == ActorTypeCode::Text || kind.type == ActorTypeCode::Threed;
        EXPECT_EQ(isOffered, !isCutOut) << kind.name;
    }
}

TEST_F(ToolsTest, FramesAreThoseThatTheActorPlays) {
    auto& film = static_cast<MediaActor&>(Add({"", ActorTypeCode::Media, folder + "film.mkv", true}));
    constexpr int64_t Frame = MediaObject::UnitsPerSecond / 25;
    film.settings.rangeStart = 5 * Frame;
    film.settings.rangeEnd = 15 * Frame;
    film.ApplySettings();
    Write("part010.png", "not one of them");
    ASSERT_TRUE(editor().conversions->SaveMediaFrames(folder + "part.png"))
        << "no existing file must be replaced, so no question is asked";
    EXPECT_EQ(Read("part010.png"), "not one of them");
    for (const int number : {0, 9}) {
        Bitmap picture;
        ASSERT_TRUE(picture.Load(folder + Format("part%03d.png", number), true));
        EXPECT_EQ(picture.GetWidth(), 48);
        EXPECT_EQ(picture.GetHeight(), 16);
        const BitmapLock lock(picture);
        EXPECT_EQ(picture.GetPixelColour(5, 5).Red(), fixture::TestFilm::GreyOf(5 + number));
    }

    desktop.fileAnswers.push_back({{native + "/anim"}, 0});
    ASSERT_TRUE(editor().conversions->ConvertMediaToAnim());
    Bank bank;
    ASSERT_TRUE(bank.Load(folder + "anim.bnk.png"));
    EXPECT_EQ(bank.GetRowCount(), 10);

    std::filesystem::create_symlink("/dev/full", native + "/full003.png");
    Write("full001.png", "an older one");
    EXPECT_THROW(film.SaveFrames(folder + "full.png"), veltroFileException);
    EXPECT_EQ(Read("full001.png"), "an older one")
        << "old files are only replaced when all new files are complete";
    EXPECT_FALSE(FileExists(folder + "full000.png")) << "incomplete series are deleted";
    EXPECT_TRUE(std::filesystem::is_symlink(native + "/full003.png"))
        << "existing links must not be replaced";
}

TEST_F(ToolsTest, ASecondPictureOfTheSameNameIsSeen) {
    Add({"", ActorTypeCode::Media, folder + "film.mkv"});
    ASSERT_TRUE(editor().conversions->ConvertActorToImageActor(folder + "still.png", false));
    Add({"", ActorTypeCode::Text, "Words"});
    ASSERT_TRUE(editor().conversions->ConvertActorToImageActor(folder + "still.png", false));
    int width = 0, height = 0;
    ASSERT_TRUE(Bitmap::GetBitmapSize(folder + "still.png", width, height));
    const auto& made = static_cast<const ImageObject&>(*selection().CurrentActor()->FirstObject());
    EXPECT_NE(width, 64) << "the file still contains the film's picture";
    EXPECT_EQ(made.GetPicture()->GetWidth(), width);
    EXPECT_EQ(made.GetPicture()->GetHeight(), height);
}

TEST_F(ToolsTest, AnotherPictureKeepsItsShapeUnlessTheAuthorHasStretchedTheOld) {
    const WString wide = Photograph("wide.png", 400, 300), high = Photograph("high.png", 300, 400);
    const WString animation = MakeAnimation(4);
    const struct {
        const char* name;
        Vector3 frame;
        WString file;
        Vector3 size;
    } cases[] = {{"as it is", {200, 150, 0}, high, {112.5, 150, 0}},
                 {"stretched", {200, 100, 0}, high, {200, 100, 0}},
                 {"a square animation", {200, 150, 0}, animation, {150, 150, 0}},
                 {"the same shape", {200, 150, 0}, Photograph("small.png", 80, 60), {200, 150, 0}}};
    for (const auto& [name, frame, file, size] : cases) {
        SCOPED_TRACE(name);
        Actor& actor = Add({"", ActorTypeCode::Image, wide});
        StepPath& path = *actor.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(), {frame.x, frame.y, COORD_UNSET});
        actor.ShowAtPathPoint(1);
        actors().ChangeActorFile(actor, file, true);
        EXPECT_NEAR(path.GetSize(1).x, size.x, 0.01);
        EXPECT_NEAR(path.GetSize(1).y, size.y, 0.01);
        editor().undo->Undo();
        EXPECT_EQ(path.GetSize(1).x, frame.x);
        EXPECT_EQ(path.GetSize(1).y, frame.y);
        EXPECT_EQ(actor.GetFileName(), wide);
    }
}

TEST_F(ToolsTest, APictureReplacedWhileItsSceneIsOpenKeepsItsProportions) {
    const WString photo = folder + "photo.png", other = Photograph("other.png", 300, 300);
    const struct {
        const char* name;
        std::function<void(ImageActor&)> reload;
        double width;
    } cases[] = {
        {"Reload Images", [&](ImageActor&) { ReloadPictures(editor()); }, 75},
        {"the same file again", [&](ImageActor& actor) { actors().ChangeActorFile(actor, photo, true); }, 75},
        {"a new actor", [&](ImageActor&) { actors().AddActor(ActorTypeCode::Text, "Words"); }, 75},
        {"an action has changed the picture",
         [&](ImageActor& actor) {
             actor.LoadImageFile(other);
             ReloadPictures(editor());
         },
         200}};
    for (const auto& [name, reload, width] : cases) {
        SCOPED_TRACE(name);
        auto& actor =
            static_cast<ImageActor&>(Add({"", ActorTypeCode::Image, Photograph("photo.png", 400, 300)}));
        actor.FirstPath()->SetSizeRange(0, actor.FirstPath()->GetLastPointIndex(), {200, 150, COORD_UNSET});
        actor.ShowAtPathPoint(1);
        Photograph("photo.png", 200, 400);
        reload(actor);
        EXPECT_EQ(actor.FirstPath()->GetSize(1).x, width);
        EXPECT_EQ(actor.FirstPath()->GetSize(1).y, 150);
        EXPECT_EQ(actor.FirstObject()->GetWidth(), width);
        Photograph("photo.png", 400, 300);
        ReloadPictures(editor());
        EXPECT_EQ(actor.FirstPath()->GetSize(1).x, 200) << "the original picture has its original size";
        EXPECT_EQ(actor.FirstPath()->GetSize(1).y, 150);
        editor().actors->EditActorDelete();
    }
}

TEST_F(ToolsTest, ReplacedPicturesAreFittedIntoTheSameFrame) {
    const WString other = folder + "other.png";
    const auto edit = [this](const char* name, int width, int height) {
        Photograph(name, width, height);
        ReloadPictures(editor());
    };
    /// The size that the author has chosen. It need not have exactly the proportions of the picture.
    constexpr Vector3 frame{201, 150, 0};
    const struct {
        const char* name;
        std::function<void(Actor&)> change;
        Vector3 size;
    } cases[] = {{"a wide crop, then another file",
                  [&](Actor& actor) {
                      edit("photo.png", 600, 200);
                      actors().ChangeActorFile(actor, other, true);
                  },
                  frame},
                 {"small crops add up", // the first one alone is not visible
                  [&](Actor&) {
                      edit("photo.png", 400, 295);
                      edit("photo.png", 400, 290);
                  },
                  {201, 145.725, 0}},
                 {"the time was changed before",
                  [&](Actor& actor) {
                      editor().undo->AddUndoItem(std::make_unique<TimesUndoItem>(editor(), actor));
                      edit("photo.png", 300, 400);
                      editor().undo->Undo();
                  },
                  {112.5, 150, 0}},
                 {"replaced before redo",
                  [&](Actor& actor) {
                      actors().ChangeActorFile(actor, other, true);
                      editor().undo->Undo();
                      edit("other.png", 300, 400);
                      editor().undo->Redo();
                  },
                  {112.5, 150, 0}},
                 {"a control point was added meanwhile",
                  [&](Actor&) {
                      edit("photo.png", 300, 400);
                      editor().points->AddControlPoint(false, false);
                      edit("photo.png", 400, 300);
                  },
                  frame},
                 {"the actor grows on its path",
                  [&](Actor& actor) {
                      actor.FirstPath()->SetSizeRange(0, 1, frame / 4);
                      for (const int point : {1, 2, 1}) {
                          selection().EditActorPathClicked(point, 0);
                          edit("other.png", point * 100, 300);
                          actors().ChangeActorFile(actor, point == 1 ? other : folder + "photo.png", true);
                      }
                      edit("other.png", 400, 300);
                  },
                  frame}};
    for (const auto& [name, change, size] : cases) {
        SCOPED_TRACE(name);
        Photograph("other.png", 800, 600);
        Actor& actor = Add({"", ActorTypeCode::Image, Photograph("photo.png", 400, 300)});
        StepPath& path = *actor.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(), frame);
        change(actor);
        const Vector3 end = path.GetSize(path.GetLastPointIndex() - 1);
        EXPECT_NEAR(end.x, size.x, 0.01);
        EXPECT_NEAR(end.y, size.y, 0.01);
        actors().EditActorDelete();
    }
}

TEST_F(ToolsTest, OnlyLockedPicturesFillTheCanvas) {
    const WString wide = Photograph("wide.png", 400, 300);
    for (const bool isLocked : {false, true}) {
        Actor& actor = *actors().AddActor(ActorTypeCode::Image, Photograph("high.png", 900, 1200));
        const StepPath& path = *actor.FirstPath();
        ASSERT_EQ(path.GetSize(1).x, 450);
        actor.positionLocked = isLocked;
        actors().ChangeActorFile(actor, wide, true);
        EXPECT_EQ(path.GetSize(1).x, isLocked ? 800 : 450);
        Photograph("wide.png", 300, 400);
        ReloadPictures(editor());
        EXPECT_EQ(path.GetSize(1).x, 450) << "a rotated photograph is not cropped";
        actors().EditActorDelete();
        Photograph("wide.png", 400, 300);
    }
}

TEST_F(ToolsTest, ABackgroundIsNeverHigherThanTheCanvasAfterItsFileWasRotated) {
    const WString wide = Photograph("wide.png", 400, 300);
    Actor& actor = *actors().AddActor(ActorTypeCode::Image, wide);
    const StepPath& path = *actor.FirstPath();
    actor.positionLocked = true;
    actor.keepAspect = false;
    actor.FirstPath()->SetSizeRange(0, path.GetLastPointIndex(), {800, 600, COORD_UNSET});
    actors().ChangeActorFile(actor, Photograph("square.png", 400, 400), true);
    EXPECT_EQ(path.GetSize(1).y, 800);
    actors().ChangeActorFile(actor, wide, true);
    EXPECT_EQ(path.GetSize(1).y, 600);
    Photograph("wide.png", 300, 400);
    ReloadPictures(editor());
    EXPECT_EQ(path.GetSize(1).y, 600);
}

TEST_F(ToolsTest, UndoKeepsTheProportionsOfAPictureThatWasReplacedSince) {
    Actor& actor = Add({"", ActorTypeCode::Image, Photograph("photo.png", 400, 300)});
    StepPath& path = *actor.FirstPath();
    path.SetSizeRange(0, path.GetLastPointIndex(), {200, 150, COORD_UNSET});
    const double before = path.GetPosition(1).x;
    const auto expectSize = [&](const char* when, double width, double height) {
        EXPECT_EQ(path.GetSize(1).x, width) << when;
        EXPECT_EQ(path.GetSize(1).y, height) << when;
        EXPECT_EQ(actor.FirstObject()->GetWidth(), width) << when;
    };
    editor().undo->StorePathBeforeChange();
    path.MovePointRange(0, path.GetLastPointIndex(), {1, 0, 0});
    actors().ChangeActorFile(actor, Photograph("square.png", 300, 300), true);
    expectSize("another file", 150, 150);

    Photograph("photo.png", 200, 400);
    editor().undo->Undo();
    expectSize("the file undone", 75, 150);
    editor().undo->Undo();
    expectSize("the movement undone", 75, 150);
    EXPECT_EQ(path.GetPosition(1).x, before);
    editor().undo->Redo();
    editor().undo->Redo();
    expectSize("both redone", 150, 150);
    editor().undo->Undo();
    Photograph("photo.png", 400, 300);
    ReloadPictures(editor());
    expectSize("the original picture", 200, 150);
}

TEST_F(ToolsTest, APictureReplacedMeanwhileIsShownInTheNextScene) {
    const WString photo = Photograph("photo.png", 400, 300);
    VisionChapter& first = *editor().currentChapter;
    Add({"", ActorTypeCode::Image, photo});
    EditNewScene("Next");
    Add({"", ActorTypeCode::Image, photo});
    VisionChapter& next = *editor().currentChapter;
    Pass();
    editor().scenes->EditChapter(&first);
    Photograph("photo.png", 400, 300, Colour(10, 20, 30));
    editor().scenes->EditChapter(&next);
    const auto canvas = Paint();
    const BitmapLock lock(*canvas);
    EXPECT_EQ(canvas->GetPixelColour(250, 170), Colour(10, 20, 30)) << "upper left part of the picture";
}

TEST_F(ToolsTest, AFilmThatEndsBeforeItsFirstPictureTakesThePlaceOfAnother) {
    const std::string film = Read("film.mkv"), firstPictures = "\x1F\x43\xB6\x75";
    Write("cut off.mkv", film.substr(0, film.find(firstPictures) + 40));
    Actor& actor = Add({"", ActorTypeCode::Media, folder + "film.mkv"});
    const Vector3 size = actor.FirstPath()->GetSize(1);
    actors().ChangeActorFile(actor, folder + "cut off.mkv", true);
    const auto& object = dynamic_cast<const MediaObject&>(*actor.FirstObject());
    ASSERT_TRUE(object.HasPicture() && !object.GetFrame());
    EXPECT_TRUE(HasNotifications());
    Answer(platform::key::Enter);
    Pass();
    EXPECT_EQ(actor.FirstPath()->GetSize(1), size);
    editor().undo->Undo();
    EXPECT_EQ(actor.GetFileName(), folder + "film.mkv");
}

TEST_F(ToolsTest, PhotographsAreReadAsLargeAsTheyAreShown) {
    const WString file = Photograph("photo.jpg", 1600, 1200), copy = folder + "copy.png";
    auto& actor = static_cast<ImageActor&>(*actors().AddActor(ActorTypeCode::Image, file));
    const auto read = [&actor] {
        return static_cast<const ImageObject&>(*actor.FirstObject()).GetPicture()->GetWidth();
    };
    EXPECT_EQ(actor.FirstObject()->GetWidth(), 800) << "it fits on the canvas";
    EXPECT_EQ(read(), 800) << "the photograph is not read before this size is known";
    StepPath& path = *actor.FirstPath();
    path.SetSizeRange(0, path.GetLastPointIndex(), {1000, 750, COORD_UNSET});
    actor.ShowAtPathPoint(1);
    Pass();
    EXPECT_EQ(read(), 1600);
    path.SetSizeRange(0, path.GetLastPointIndex(), {300, 225, COORD_UNSET});

    VisionChapter& scene = *editor().currentChapter;
    for (const auto& [zoom, width] : {std::pair(0.5, 400), {2, 800}}) {
        editor().scenes->EnterEditChapterView();
        Pass(5);
        scene.viewScaleX = scene.viewScaleY = zoom;
        editor().scenes->EditChapter(&scene);
        EXPECT_EQ(read(), width) << "the size is correct before the next pass, zoom " << zoom;
        Pass();
        EXPECT_EQ(read(), width);
    }

    std::filesystem::remove(NativePath(file));
    selection().EditActor(&actor);
    guiSettings.attended = false;
    testing::internal::CaptureStderr();
    EXPECT_FALSE(editor().conversions->SaveActorAsImage(copy));
    EXPECT_FALSE(editor().conversions->ConvertActorToImageActor(copy, false));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("photo.jpg is missing"));
    EXPECT_FALSE(FileExists(copy));
    EXPECT_EQ(selection().CurrentActor(), &actor);
    EXPECT_EQ(actor.GetFileName(), file);
}

TEST_F(ToolsTest, DroppedPhotographsAreOnlyReadWhenTheirScenesAreDisplayed) {
    const WString photo = Photograph("photo.jpg", 1600, 1200),
                  changed = Photograph("changed.jpg", 1600, 1200);
    Write("damaged.jpg", "not a picture");
    editor().scenes->EnterEditChapterView();
    Pass(5);
    for (const WString& file : {photo, changed, folder + "damaged.jpg"}) actors().Drop({600, 500, 0}, file);
    RunDeferredCalls();
    const auto& scenes = editor().presentation->Scenes();
    ASSERT_EQ(scenes.size(), 4u);
    EXPECT_FALSE(VeltroGUI::findLoadBitmap(photo));
    const auto size = [&](int scene) { return scenes[scene]->GetFirstActor()->FirstPath()->GetSize(1); };
    EXPECT_EQ(size(1), (Vector3{800, 600, 0}));
    EXPECT_LT(size(3).y, 100) << "the text about the damaged file is as large as always";

    Photograph("changed.jpg", 600, 1200);
    editor().scenes->EditChapter(scenes[2].get());
    EXPECT_EQ(size(2), (Vector3{300, 600, 0})) << "the size of the first version is known";
    editor().scenes->EditChapter(scenes[1].get());
    const auto canvas = Paint();
    const BitmapLock lock(*canvas);
    EXPECT_NEAR(canvas->GetPixelColour(600, 150).Green(), 160, 5) << "upper right part of the picture";

    ASSERT_TRUE(editor().conversions->ConvertActorToImageActor(folder + "copy.jpg", true));
    EXPECT_FALSE(selection().CurrentActor()->FirstObject()->Purged()) << "the copy is visible at once";
}

TEST_F(ToolsTest, TheThumbnailOfAMissingDroppedFileIsDrawnAfterTheQuestionAboutIt) {
    editor().scenes->EnterEditChapterView();
    actors().Drop({600, 500, 0}, folder + "missing.jpg");
    Answer(platform::key::Escape);
    Pass(10);
    const auto& scenes = editor().presentation->Scenes();
    ASSERT_EQ(scenes.size(), 2u);
    EXPECT_THAT(scenes.back()->thumbnail->GetPixels(), testing::Contains(testing::Gt(0)));
}

TEST_F(ToolsTest, EveryPictureIsFittedIntoTheFrameOfTheTemplate) {
    Actor& actor = Add({"", ActorTypeCode::Image, TemplateName});
    StepPath& path = *actor.FirstPath();
    path.SetSizeRange(0, path.GetLastPointIndex(), {600, 400, COORD_UNSET});
    const auto sizeWith = [&](const WString& file) {
        actors().ChangeActorFile(actor, file, true);
        return std::pair{path.GetSize(1).x, path.GetSize(1).y};
    };
    const WString high = Photograph("high.png", 100, 200), wide = Photograph("wide.png", 300, 100);
    EXPECT_EQ(sizeWith(high), (std::pair{200.0, 400.0}));
    EXPECT_EQ(sizeWith(wide), (std::pair{600.0, 200.0}));
    editor().undo->Undo();
    EXPECT_EQ(sizeWith(Photograph("square.png", 50, 50)), (std::pair{400.0, 400.0}));
    EXPECT_EQ(sizeWith(Photograph("same.png", 300, 200)), (std::pair{600.0, 400.0}));

    // Simulates that the author changes the actor's size.
    path.ScalePathToSize(1, {300, 200, COORD_UNSET});
    EXPECT_EQ(sizeWith(high), (std::pair{100.0, 200.0}));
    EXPECT_EQ(sizeWith(wide), (std::pair{300.0, 100.0}));
}

TEST_F(ToolsTest, AChangedPictureStaysBehindAnActorOfTheSameDepth) {
    const WString meadow = Photograph("meadow.png", 100, 80), garden = Photograph("garden.png", 100, 80);
    Actor& background = Add({"", ActorTypeCode::Image, meadow});
    Actor& mushroom = Add({"", ActorTypeCode::Image, garden});
    mushroom.FirstPath()->MovePathToPoint(1, background.FirstPath()->GetPosition(1));
    mushroom.ShowAtPathPoint(1);
    actors().ChangeActorFile(background, garden, true);
    const std::vector<GObject*>& drawn = background.FirstObject()->GetParent()->GetChildren();
    EXPECT_LT(std::ranges::find(drawn, background.FirstObject()),
              std::ranges::find(drawn, mushroom.FirstObject()));
}

TEST_F(ToolsTest, PicturesAreFittedIntoTheSameFrameAfterReopening) {
    const WString high = Photograph("high.jpg", 900, 1200), wide = Photograph("wide.jpg", 1600, 1200);
    const Actor& framed = Add({"", ActorTypeCode::Image, TemplateName});
    framed.FirstPath()->SetSizeRange(0, framed.FirstPath()->GetLastPointIndex(), {200, 150, COORD_UNSET});
    actors().ChangeActorFile(*editor().selection->CurrentActor(), high, true);
    EXPECT_EQ(framed.FirstPath()->GetSize(1).y, 150);
    EXPECT_EQ(actors().AddActor(ActorTypeCode::Image, high)->FirstPath()->GetSize(1).x, 450);
    editor().presentation->Save(folder + "album.vzn");
    editor().SetPresentationModified(false);
    ASSERT_EQ(editor().files->Load(folder + "album.vzn"), FileCommands::LoadResult::Loaded);

    editor().scenes->EditChapter(editor().presentation->Scenes().back().get());
    const auto& loaded = editor().currentChapter->Actors();
    ASSERT_GE(loaded.size(), 2u);
    for (const auto& [actor, width] : {std::pair(loaded[loaded.size() - 2], 200), {loaded.back(), 450}}) {
        actors().ChangeActorFile(*actor, wide, true);
        EXPECT_EQ(actor->FirstPath()->GetSize(1).x, width);
    }
}

TEST_F(ToolsTest, AnotherFileBringsItsTimeUnlessTheAuthorHasChosenOne) {
    const auto write = [this](const char* name, int pictures, int rate) {
        fixture::TestFilm::Write(native + "/" + name, {.pictures = pictures,
                                                       .width = 24,
                                                       .height = 16,
                                                       .rate = rate,
                                                       .soundRate = 0,
                                                       .usual = std::string(name).ends_with("gif")});
        return folder + name;
    };
    const WString slow = write("slow.gif", 6, 1), quick = write("quick.gif", 6, 10),
                  photograph = Photograph("photo.png", 24, 16), film = write("long.mkv", 20, 5),
                  other = write("other.mkv", 10, 5);
    const struct {
        const char* name;
        ActorTypeCode type;
        WString before, after;
        double chosenTime;
        int chosenSpeed;
        double time;
        int speed;
    } cases[] = {
        {"a film in a template's place", ActorTypeCode::Media, TemplateName, film, 0, 0, 4, 15},
        {"a film for a film", ActorTypeCode::Media, film, other, 0, 0, 2, 15},
        {"a film in the author's time", ActorTypeCode::Media, film, other, 3, 0, 3, 15},
        {"an animation in a template's place", ActorTypeCode::Image, TemplateName, slow, 0, 0, 6, 1},
        {"an animation for another", ActorTypeCode::Image, slow, quick, 0, 0, 0.6, 10},
        {"at the author's speed", ActorTypeCode::Image, slow, quick, 0, 3, 2, 3},
        {"in the author's time", ActorTypeCode::Image, slow, quick, 5, 0, 5, 10},
        {"a photograph for an animation", ActorTypeCode::Image, quick, photograph, 0, 3, UsualPathTime, 15},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        Actor& actor = *actors().AddActor(each.type, each.before);
        StepPath& path = *actor.FirstPath();
        const auto speed = [&path] { return path.GetPointEvent(1)->states.front().speed; };
        if (each.chosenSpeed) editor().values->EditActorSetSpeed(each.chosenSpeed);
        if (each.chosenSpeed) path.SetPathTime(6.0 / each.chosenSpeed);
        if (each.chosenTime > 0) path.SetPathTime(each.chosenTime);
        const double timeBefore = path.GetTotalTime();
        const int speedBefore = speed();
        actors().ChangeActorFile(actor, each.after, true);
        EXPECT_NEAR(path.GetTotalTime(), each.time, 0.01);
        EXPECT_EQ(speed(), each.speed);
        EXPECT_EQ(path.KeepsTotalTime(), each.after != photograph);
        editor().undo->Undo();
        EXPECT_EQ(path.GetTotalTime(), timeBefore);
        EXPECT_EQ(speed(), speedBefore);
        EXPECT_EQ(actor.GetFileName(), each.before);
        editor().undo->Redo();
        EXPECT_NEAR(path.GetTotalTime(), each.time, 0.01);
    }

    const Actor& animation = *actors().AddActor(ActorTypeCode::Image, slow);
    ASSERT_TRUE(editor().conversions->ConvertActorImageFormat("png"));
    EXPECT_EQ(animation.FirstPath()->GetTotalTime(), 6) << "converting must not change the duration";
    EXPECT_EQ(animation.FirstPath()->GetPointEvent(1)->states.front().speed, 1);
}

TEST_F(ToolsTest, AnimationsWhosePicturesStayLongPlayAtTheirOwnSpeed) {
    fixture::TestFilm::Write(
        native + "/slow.gif",
        {.pictures = 6, .width = 24, .height = 16, .rate = 1, .soundRate = 0, .usual = true});
    std::string gif = Read("slow.gif");
    const std::string control =
        "\x21\xF9\x04"; // followed by one byte with flags and two bytes with the time in 1/100 s
    for (size_t at = gif.find(control); at != std::string::npos; at = gif.find(control, at + 1)) {
        gif[at + 4] = static_cast<char>(0xFA);
        gif[at + 5] = 0;
    }
    Write("slow.gif", gif);
    const auto& actor =
        static_cast<const ImageActor&>(*actors().AddActor(ActorTypeCode::Image, folder + "slow.gif"));
    const auto secondsPerPicture = [&actor] {
        return 1 / static_cast<const ImageObject&>(*actor.FirstObject()).GetAnimation().rate;
    };
    EXPECT_NEAR(secondsPerPicture(), 2.5, 0.01);
    EXPECT_NEAR(actor.FirstPath()->GetTotalTime(), 15, 0.01);
    ASSERT_TRUE(editor().conversions->ConvertActorImageFormat("png"));
    EXPECT_NEAR(secondsPerPicture(), 2.5, 0.01) << "it is the same animation";
    editor().presentation->Save(folder + "show.vzn");
    ASSERT_EQ(editor().files->Load(folder + "show.vzn"), FileCommands::LoadResult::Loaded);
    editor().scenes->EditChapter(editor().presentation->Scenes().front().get());
    const Actor& saved = *editor().currentChapter->GetFirstActor();
    EXPECT_NEAR(static_cast<const ImageActor&>(saved).GetAnimationDuration(), 15, 0.01);
}

TEST_F(ToolsTest, ANewAnimationPlaysFromItsStartToItsEnd) {
    auto& actor = static_cast<ImageActor&>(Add({"", ActorTypeCode::Image, MakeAnimation(4)}));
    actor.settings.startFrame = 1;
    actor.settings.endFrame = 2;
    const ImageSettings chosen = actor.settings;
    ASSERT_TRUE(editor().conversions->ConvertActorImageFormat("bmp"));
    EXPECT_EQ(actor.settings, chosen) << "the same animation";
    actors().ChangeActorFile(actor, folder + "walk.gif", true);
    EXPECT_EQ(actor.settings.startFrame, 0u);
    EXPECT_EQ(actor.settings.endFrame, 0u);
    editor().undo->Undo();
    EXPECT_EQ(actor.settings, chosen);
}

TEST_F(ToolsTest, PicturesThatChangeOnTheDiskAreReadAgain) {
    auto& actor = static_cast<ImageActor&>(Add({"", ActorTypeCode::Image, MakeAnimation(4)}));
    // Simulates that another program replaces the file.
    std::filesystem::rename(NativePath(MakeAnimation(6)), native + "/longer");
    MakeAnimation(4);
    EXPECT_EQ(actor.GetLastFrame(), 3);
    std::filesystem::rename(native + "/longer", native + "/walk.bnk.png");
    ReloadPictures(editor());
    EXPECT_EQ(actor.GetLastFrame(), 5);
}

} // namespace
} // namespace ambrel
