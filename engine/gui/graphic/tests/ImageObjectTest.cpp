#include "engine/gui/graphic/ImageObject.h"
#include "engine/display/Bank.h"
#include "engine/display/tests/TestJpeg.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Notifier.h"

#include <filesystem>

using namespace ambrel;
using testing::ElementsAreArray;

namespace {

struct AnimationCase {
    int first;
    int last;
    bool loop;
    bool pingPong;
    std::vector<int> frames;
};

TEST(ImageAnimation, StepsThroughItsRange) {
    const AnimationCase cases[] = {
        {0, 4, true, false, {0, 1, 2, 3, 0, 1}},
        {0, 4, true, true, {0, 1, 2, 3, 2, 1, 0, 1}},
        {0, 4, false, false, {0, 1, 2, 3, 3, 3}},
        {0, 4, false, true, {0, 1, 2, 3, 2, 1, 0, 0, 0}},
        {4, 0, false, false, {4, 3, 2, 1, 0, 0}},
        {4, 0, true, false, {4, 3, 2, 1, 0, 4, 3}},
        {2, 2, true, true, {2, 2, 2}},
        {2, 3, true, false, {2, 2, 2}},
    };
    for (const AnimationCase& each : cases) {
        ImageObject::Animation animation;
        animation.first = each.first;
        animation.last = each.last;
        animation.loop = each.loop;
        animation.pingPong = each.pingPong;
        std::vector<int> frames;
        for (size_t step = 0; step < each.frames.size(); ++step)
            frames.push_back(animation.FrameNumberAfterSteps(step));
        EXPECT_THAT(frames, ElementsAreArray(each.frames)) << each.first << " to " << each.last;
    }
}

class ImageObjectTest : public GuiTest {
protected:
    /// Returns a bitmap whose left half is red and whose right half is blue. One pixel in the corner is
    /// almost black.
    static std::shared_ptr<Bitmap> TwoColours() {
        auto bitmap = std::make_shared<Bitmap>();
        bitmap->Create({.width = 40, .height = 20});
        bitmap->FillRect(Rect(0, 0, 20, 20), Colour(255, 0, 0));
        bitmap->FillRect(Rect(20, 0, 20, 20), Colour(0, 0, 255));
        return bitmap;
    }
    uint32_t Seen(int x, int y) {
        Settle();
        return PixelAt(x, y) & 0xFFFFFF;
    }
};

TEST_F(ImageObjectTest, ChildrenRemainVisibleOnAnUnchangedPicture) {
    const auto image =
        NewObject<ImageObject>(screen, {tag::X(100), tag::Y(100), ImageObject::Picture(TwoColours())});
    const auto child =
        NewObject<ImageObject>(image.get(), {tag::X(0), tag::Y(0), tag::Width(10), tag::Height(10),
                                             ImageObject::Picture(TwoColours())});
    const uint32_t before = Seen(108, 105);
    EXPECT_NE(before, Seen(112, 105));
    screen->Invalidate(); // redraws the screen, although the image has not changed
    EXPECT_EQ(Seen(108, 105), before);
}

/// The picture file has 24 x 17 pixels.
TEST_F(ImageObjectTest, APhotographIsReadAgainWhenItBecomesLargerThanExpected) {
    const WString photo = StoredPath(AMBREL_SOURCE "/fuzz/corpus/jpeg/plain");
    playback.playing = 1;
    const auto image = NewObject<ImageObject>(
        screen, {tag::X(100), tag::Y(100), tag::Width(6), tag::Height(4), tag::AlwaysRedraw(true),
                 ImageObject::FileName(photo), ImageObject::LargestSize(platform::Size{6, 4})});
    struct Case {
        int scale, x, width;
    };
    constexpr int Beside = 5000;
    for (const auto& [scale, x, width] :
         {Case{1, 100, 6}, {2, Beside, 6}, {2, 100, 12}, {1, 100, 12}, {4, 100, 24}}) {
        image->Resize(Rect(x, 100, 6 * scale, 4 * scale));
        Settle();
        EXPECT_EQ(image->GetPicture()->GetWidth(), width) << scale << " at " << x;
    }
    playback.playing = 0;
}

TEST_F(ImageObjectTest, AReducedPhotographReportsItsOriginalSizeAndColours) {
    const std::string file = testing::TempDir() + "stripes.jpg";
    const auto fillStripes = [](int, std::vector<uint8_t>& row) {
        for (size_t i = 0; i < row.size(); ++i) row[i] = i / 24 % 2 == 0 ? 0 : i % 3 == 0 ? 200 : 60;
    };
    TestJpeg{.width = 128, .height = 96, .fill = fillStripes, .exif = AdobeRgbNote}.Write(StoredPath(file));
    const auto show = [&] {
        return NewObject<ImageObject>(screen,
                                      {tag::X(100), tag::Y(100), tag::Width(16), tag::Height(12),
                                       tag::AlwaysRedraw(true), ImageObject::FileName(StoredPath(file)),
                                       ImageObject::LargestSize(platform::Size{16, 12})});
    };
    auto image = show();
    Settle();
    EXPECT_EQ(image->GetPicture()->GetWidth(), 16);
    EXPECT_EQ(image->GetPictureSizeInFile(), (platform::Size{128, 96}));
    image->SetCrop(true, Rect(0.25, 0, 1, 0.5));
    EXPECT_EQ(image->GetPictureSizeInFile(), (platform::Size{96, 48}));
    EXPECT_NEAR(image->GetColourInFile(12.0 / 96, 0.5)->Red(), 200, 5)
        << "the colour must come from the whole picture, not from the reduced one";
    EXPECT_EQ(image->GetFullSizePicture()->GetWidth(), 128);

    image.reset();
    Settle();
    VeltroGUI::dropUnusedBitmaps();
    image = show();
    std::filesystem::remove(file);
    EXPECT_FALSE(image->GetFullSizePicture()) << "the reduced picture must not be returned as the whole one";
    EXPECT_EQ(image->GetPicture()->GetWidth(), 16);
}

TEST_F(ImageObjectTest, ADeletedPhotographCausesNoQuestionWhileItIsShown) {
    struct : Notifier {
        int questions = 0;
        int Ask(const WString&, const WString&, const std::vector<WString>&) override {
            ++questions;
            return Cancelled;
        }
    } user;
    Notifier::Use(&user);
    SetHostProfile(FullPlayerProfile);
    const std::string file = testing::TempDir() + "passing.jpg";
    std::filesystem::copy_file(AMBREL_SOURCE "/fuzz/corpus/jpeg/plain", file,
                               std::filesystem::copy_options::overwrite_existing);
    playback.playing = 1;
    const auto image = NewObject<ImageObject>(
        screen, {tag::X(100), tag::Y(100), tag::Width(6), tag::Height(4), tag::AlwaysRedraw(true),
                 ImageObject::FileName(StoredPath(file)), ImageObject::LargestSize(platform::Size{6, 4})});
    std::filesystem::remove(file);
    image->Resize(Rect(COORD_UNSET, COORD_UNSET, 24, 16));
    for (int frame = 0; frame < 3; ++frame) {
        image->Invalidate();
        Settle();
    }
    EXPECT_EQ(image->GetPicture()->GetWidth(), 6);
    EXPECT_EQ(user.questions, 0);
    playback.playing = 0;
    Notifier::Use(nullptr);
}

TEST_F(ImageObjectTest, StretchesWhatItShows) {
    for (const bool direct : {true, false}) {
        const auto image =
            NewObject<ImageObject>(screen, {tag::X(100), tag::Y(100), tag::Width(200), tag::Height(100),
                                            tag::AlwaysRedraw(direct), ImageObject::Picture(TwoColours())});
        EXPECT_EQ(Seen(110, 190), 0xFF0000u) << direct;
        EXPECT_EQ(Seen(290, 110), 0x0000FFu) << direct;
        image->Resize(Rect(300, 100, 80, 40));
        EXPECT_EQ(Seen(310, 110), 0xFF0000u) << direct;
        EXPECT_EQ(Seen(370, 130), 0x0000FFu) << direct;
    }
}

TEST_F(ImageObjectTest, ProvidesABitmapOfItsPicture) {
    const auto image =
        NewObject<ImageObject>(screen, {tag::X(100), tag::Y(100), tag::Width(200), tag::Height(100),
                                        tag::AlwaysRedraw(true), ImageObject::Picture(TwoColours())});
    EXPECT_FALSE(image->GetBitmap());
    Bitmap* lent = image->GetShownBitmap();
    ASSERT_TRUE(lent);
    EXPECT_EQ(lent->GetWidth(), 200);
    const BitmapLock lock(*lent);
    EXPECT_EQ(lent->GetPixelColour(190, 50), Colour(0, 0, 255));
}

TEST_F(ImageObjectTest, FiltersAndCropsAPictureFile) {
    WString file = "c:\\image-object-test.png";
    ASSERT_TRUE(TwoColours()->Save(file));
    const auto image = NewObject<ImageObject>(screen, {tag::X(0), tag::Y(0), ImageObject::FileName(file)});
    EXPECT_DOUBLE_EQ(image->GetWidth(), 40);
    EXPECT_EQ(Seen(5, 5), 0xFF0000u);
    image->ChangeFilters({.flipX = true});
    EXPECT_EQ(Seen(5, 5), 0x0000FFu);
    image->ChangeFilters({.greyScale = true});
    EXPECT_EQ(Seen(5, 5), 0x555555u);
    image->ChangeFilters({});
    EXPECT_EQ(Seen(5, 5), 0xFF0000u);
    image->SetCrop(true, Rect(0.5, 0, 1, 1));
    EXPECT_EQ(Seen(5, 5), 0x0000FFu);

    // Colours similar to the colour key are transparent and ignore the mouse.
    FX& look = *image->FindFX(STATE_NORMAL);
    look.SetSrcKey(Colour(0, 10, 245));
    look.SetFXFlag(LOOK_SRCKEY);
    image->SetFlags(FLAG_PIXELHIT);
    image->ChangeFilters({.keyTolerance = 10});
    mouse.x = mouse.y = 5;
    EXPECT_FALSE(image->HitTest(MSG_MOUSEMOVE, 5, 5));

    image->SetPurgeState(true);
    image->SetPurgeState(false);
    image->ChangeFilters({});
    EXPECT_EQ(Seen(5, 5), 0x0000FFu) << "the picture was loaded again";

    DisplaySettings settings = screen->Settings();
    settings.mode = ScreenMode::Custom;
    settings.depth = 16;
    ASSERT_TRUE(screen->Change(settings));
    EXPECT_GT(Seen(5, 5), 0xF0u) << "the picture was converted to another display format";
}

TEST_F(ImageObjectTest, MirrorsAnAnimation) {
    const auto bitmap = std::make_shared<Bitmap>();
    bitmap->Create({.width = 42, .height = 22});
    bitmap->FillRect(Rect(0, 0, 41, 21), Colour(0, 255, 0));
    bitmap->Blit(*TwoColours(), Rect(0, 0, 40, 20), Rect(1, 1, 40, 20));
    const auto bank = std::make_shared<Bank>();
    bank->SetBitmap(bitmap);
    bank->CreateLookUpTable();
    for (const bool direct : {true, false}) {
        const auto image = NewObject<ImageObject>(
            screen, {tag::X(0), tag::Y(0), tag::AlwaysRedraw(direct), ImageObject::Picture(TwoColours())});
        image->SetBank(bank, true);
        EXPECT_EQ(Seen(5, 5), 0xFF0000u) << direct;
        image->ChangeFilters({.flipX = true});
        EXPECT_EQ(Seen(5, 5), 0x0000FFu) << direct;
    }
}

TEST_F(ImageObjectTest, AColourKeyMatchesOriginalAndFilteredColours) {
    WString file = MakeTempFileName() + ".png";
    ASSERT_TRUE(TwoColours()->Save(file));
    const auto image = NewObject<ImageObject>(screen, {tag::X(0), tag::Y(0), ImageObject::FileName(file)});
    FX& look = *image->FindFX(STATE_NORMAL);
    struct Case {
        bool ticked;
        Colour key;
        int tolerance;
        bool greyScale;
        /// Expected colour, or 0 if the background is visible.
        uint32_t expected;
    };
    for (const Case& each : {Case{false, Colour(250, 0, 0), 10, false, 0xFF0000},
                             {true, Colour(250, 0, 0), 10, false, 0},
                             {true, Colour(250, 0, 0), 0, false, 0xFF0000},
                             {true, Colour(250, 0, 0), 10, true, 0},
                             {true, Colour(85, 85, 85), 0, true, 0},
                             {true, Colour(85, 85, 85), 0, false, 0xFF0000},
                             {false, Colour(85, 85, 85), 0, true, 0x555555}}) {
        look.SetSrcKey(each.key);
        image->ChangeFXFlags(each.ticked, LOOK_SRCKEY);
        image->ChangeFilters({.greyScale = each.greyScale, .keyTolerance = each.tolerance});
        image->LookChanged();
        EXPECT_EQ(Seen(5, 5), each.expected)
            << each.ticked << each.greyScale << ' ' << each.key.Red() << ' ' << each.tolerance;
    }
    EXPECT_EQ(image->GetColourInFile(0.1, 0.5), Colour(255, 0, 0))
        << "the file's own colour, regardless of filters";
    image->SetCrop(true, Rect(0.5, 0, 1, 1));
    EXPECT_EQ(image->GetColourInFile(0.1, 0.5), Colour(0, 0, 255));
    EXPECT_EQ(image->GetPictureSizeInFile().width, 20);

    const auto damaged = NewObject<ImageObject>(screen, {tag::X(50), tag::Y(0), ImageObject::FileName(file),
                                                         tag::AlwaysRedraw(true), tag::UseSourceKey(true),
                                                         tag::SourceKey(0, 0, 0), ImageObject::Cropped(true),
                                                         ImageObject::CropArea(Rect(-5000, -5000, 1e9, 1))});
    EXPECT_EQ(Seen(55, 5), 0xFF0000u) << "a crop rectangle is limited to the picture";
    DeleteFileForced(file);
}

TEST_F(ImageObjectTest, ClicksGoThroughTheTransparentColour) {
    WString file = MakeTempFileName() + ".png";
    ASSERT_TRUE(TwoColours()->Save(file));
    struct Case {
        ImageObject::Filters filters;
        Colour key;
        bool isLeftHit, isRightHit;
    };
    for (const bool direct : {true, false}) {
        const auto image = NewObject<ImageObject>(
            screen, {tag::X(0), tag::Y(0), tag::Width(80), tag::Height(40), tag::AlwaysRedraw(direct),
                     tag::UseSourceKey(true), ImageObject::FileName(file)});
        image->SetFlags(FLAG_PIXELHIT);
        for (const Case& each : {Case{{}, Colour(255, 0, 0), false, true},
                                 {{.flipX = true}, Colour(255, 0, 0), true, false},
                                 {{.keyTolerance = 10}, Colour(250, 5, 5), false, true},
                                 {{.greyScale = true}, Colour(255, 0, 0), false, true},
                                 {{.greyScale = true}, Colour(85, 85, 85), false, false}}) {
            image->FindFX(STATE_NORMAL)->SetSrcKey(each.key);
            image->ChangeFilters(each.filters);
            image->LookChanged();
            Settle();
            for (const auto& [x, hit] : {std::pair(10, each.isLeftHit), {70, each.isRightHit}}) {
                mouse.x = x, mouse.y = 10;
                EXPECT_EQ(image->HitTest(MSG_MOUSEMOVE, x, 10), hit)
                    << direct << x << each.filters.flipX << each.filters.greyScale << each.key.Red();
            }
        }
    }
    DeleteFileForced(file);
}

TEST_F(ImageObjectTest, ClicksDoNotFallThroughDotsOfAReducedPhotograph) {
    const auto photo = std::make_shared<Bitmap>();
    photo->Create({.width = 400, .height = 400});
    photo->FillRect(Rect(0, 0, 400, 400), Colour(0, 0, 255));
    for (int y = 0; y < 400; y += 3)
        for (int x = 0; x < 400; x += 3) photo->FillRect(Rect(x, y, 1, 1), Colour(255, 255, 255));
    const auto image = NewObject<ImageObject>(screen, {tag::X(0), tag::Y(0), tag::Width(100),
                                                       tag::Height(100), tag::AlwaysRedraw(true),
                                                       tag::UseSourceKey(true), ImageObject::Picture(photo)});
    image->SetFlags(FLAG_PIXELHIT);
    image->FindFX(STATE_NORMAL)->SetSrcKey(Colour(255, 255, 255));
    for (int x = 0; x < 100; ++x) EXPECT_TRUE(image->HitTest(MSG_MOUSEMOVE, x, x)) << x;
}

/// Tests a partly transparent logo with all settings that change pictures.
TEST_F(ImageObjectTest, TheGroundShowsThroughAPicture) {
    const WString file = MakeTempFileName() + ".png";
    WString name = file;
    const auto logo = TwoColours();
    logo->SetPixelOpacityEnabled(true);
    for (int y = 0; y < 20; ++y)
        std::fill_n(logo->GetPixelOpacityRow(y) + 30, 10, uint8_t(y < 10 ? 255 : 51));
    ASSERT_TRUE(logo->Save(name));
    const auto ground = NewObject<ImageObject>(
        screen, {tag::X(0), tag::Y(0), tag::Width(100), tag::Height(40), ImageObject::Picture(TwoColours())});
    for (const bool direct : {true, false}) {
        const auto image = NewObject<ImageObject>(
            screen, {tag::X(0), tag::Y(0), tag::AlwaysRedraw(direct), ImageObject::FileName(file)});
        EXPECT_EQ(Seen(5, 5), 0xFF0000u) << "transparent part: the background is visible";
        EXPECT_EQ(Seen(35, 5), 0x0000FFu) << "opaque part";
        EXPECT_NEAR(Seen(35, 15) >> 16, 0xCC, 1) << "half transparent part";
        image->ChangeFilters({.greyScale = true, .flipX = true, .flipY = true});
        EXPECT_EQ(Seen(5, 15), 0x555555u);
        EXPECT_EQ(Seen(35, 15), 0xFF0000u);
        image->ChangeFilters({});
        image->SetFlags(FLAG_PIXELHIT);
        for (const auto& [x, y, hit] : {std::tuple(5, 5, false), {35, 5, true}, {35, 15, false}}) {
            mouse.x = x;
            mouse.y = y;
            EXPECT_EQ(image->HitTest(MSG_MOUSEMOVE, x, y), hit) << x << ',' << y;
        }
        FX& look = *image->FindFX(STATE_NORMAL);
        look.SetShadowColour(Colour(0, 255, 0));
        look.SetShadowAlpha(255);
        look.SetShadowOffset(0, 20, 0);
        look.SetFXFlag(LOOK_SHADOW);
        image->LookChanged();
        EXPECT_EQ(Seen(35, 25), 0x00FF00u);
        EXPECT_EQ(Seen(5, 25), 0xFF0000u) << "the shadow has the shape of the logo";
    }
    DeleteFileForced(file);
}

TEST_F(ImageObjectTest, ThinLinesStayInLargePictures) {
    const WString file = MakeTempFileName() + ".png";
    WString name = file;
    Bitmap plan;
    plan.Create({.width = 400, .height = 40});
    for (int x = 0; x < 400; x += 4) plan.FillRect(Rect(x, 0, 1, 40), Colour(255, 255, 255));
    ASSERT_TRUE(plan.Save(name));
    for (const bool direct : {true, false}) {
        const auto image =
            NewObject<ImageObject>(screen, {tag::X(0), tag::Y(0), tag::Width(100), tag::Height(10),
                                            tag::AlwaysRedraw(direct), ImageObject::FileName(file)});
        for (const int x : {1, 50, 98}) EXPECT_NEAR(Seen(x, 5) & 0xFF, 64, 1) << x;
        image->Resize(Rect(COORD_UNSET, COORD_UNSET, 50, 10));
        Settle();
        EXPECT_NEAR(Seen(20, 5) & 0xFF, 64, 1)
            << "the picture is scaled again when its size no longer changes";
    }
    DeleteFileForced(file);
}

/// Tests a drawing with a transparent colour and all combinations of visual attributes.
TEST_F(ImageObjectTest, NoLookShowsTheKeyColourOrDrawsBesideThePictureAndItsShadow) {
    constexpr int Width = 60, Height = 40, Place = 40;
    const Colour key(255, 0, 255), ground(100, 150, 120);
    Bitmap drawing;
    drawing.Create({.width = Width, .height = Height});
    drawing.FillRect(Rect(0, 0, Width, Height), key);
    for (int x = 2; x < Width; x += 5) drawing.FillRect(Rect(x, 3, 1, Height - 6), Colour(20, 60, 20));
    drawing.FillCircle(30, 20, 12, Colour(200, 220, 60));
    WString file = MakeTempFileName() + ".png";
    ASSERT_TRUE(drawing.Save(file));
    const auto map = std::make_shared<Bitmap>();
    map->Create({.width = 256, .height = 1, .depth = 8});
    {
        const BitmapLock lock(*map);
        for (int x = 0; x < 256; ++x) map->SetPixel(x, 0, static_cast<uint32_t>(x));
    }
    const auto image = NewObject<ImageObject>(screen, {tag::X(Place), tag::Y(Place), tag::AlwaysRedraw(true),
                                                       tag::SourceKey(key), tag::UseSourceKey(true),
                                                       ImageObject::FileName(file)});
    FX& look = *image->FindFX(STATE_NORMAL);
    look.SetAlphaMapBitmap(map);
    look.SetShadowColour(Colour(0, 0, 0));
    Bitmap& canvas = *screen->GetBitmap();
    const int side = 3 * Place + Width;
    std::vector<uint32_t> row(canvas.GetWidth());
    const auto check = [&](double scale, int alpha, int shadow, bool grey, int fade) {
        const double width = std::round(Width * scale), height = std::round(Height * scale);
        image->Resize(Rect(COORD_UNSET, COORD_UNSET, width, height));
        image->ChangeFilters({.greyScale = grey, .keyTolerance = grey ? 5 : 0});
        look.SetAlpha(alpha);
        image->ChangeFXFlags(shadow != 0, LOOK_SHADOW);
        look.SetShadowOffset(shadow, shadow, 0);
        look.SetFadeFlags(fade == 2 ? FADE_NO_BACKDROP : 0);
        look.SetFadePosition(0.4);
        look.SetFadeEnabled(fade > 0);
        canvas.FillRect(Rect(0, 0, side, side), ground);
        image->Draw();
        int wrong = 0, drawn = 0;
        for (int y = 0; y < side; ++y) {
            canvas.ReadRow(y, row.data());
            for (int x = 0; x < side; ++x) {
                const int red = row[x] >> 16 & 0xFF, green = row[x] >> 8 & 0xFF, blue = row[x] & 0xFF;
                const bool isGround = red == 100 && green == 150 && blue == 120;
                const int before = Place + std::min(shadow, 0), behind = Place + std::max(shadow, 0);
                const bool isInside = x >= before && y >= before && x < behind + width && y < behind + height;
                drawn += !isGround;
                wrong += (!isInside && !isGround) || std::min(red, blue) > green + 8;
            }
        }
        return drawn > 0 ? wrong : -1;
    };
    for (const double scale : {1.0, 0.77, 0.4, 1.3})
        for (const int alpha : {0, 110})
            for (const int shadow : {0, 6, -6})
                for (const bool grey : {false, true})
                    for (const int fade : {0, 1, 2})
                        EXPECT_EQ(check(scale, alpha, shadow, grey, fade), 0)
                            << "scale " << scale << ", alpha " << alpha << ", shadow " << shadow << ", grey "
                            << grey << ", fade " << fade;
    DeleteFileForced(file);
}

TEST_F(ImageObjectTest, WithoutAnythingToShowItIsBlank) {
    const auto image = NewObject<ImageObject>(screen);
    EXPECT_DOUBLE_EQ(image->GetWidth(), 100);
    EXPECT_FALSE(NewObject<ImageObject>(screen, {ImageObject::FileName("none.png")}));
    EXPECT_TRUE(NewObject<ImageObject>(screen, {ImageObject::FileName("@Template"), tag::Text("Choose")}));
}

} // namespace
