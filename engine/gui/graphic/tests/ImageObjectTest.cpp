#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/base/tests/GuiTest.h"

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
        for (size_t step = 0; step < each.frames.size(); ++step) frames.push_back(animation.FrameAfter(step));
        EXPECT_THAT(frames, ElementsAreArray(each.frames)) << each.first << " to " << each.last;
    }
}

class ImageObjectTest : public GuiTest {
protected:
    /// Left half red, right half blue, with one almost black pixel in the corner.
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

TEST_F(ImageObjectTest, ChildrenStayOnAPictureOfSomebodyElse) {
    const auto image =
        NewObject<ImageObject>(screen, {tag::X(100), tag::Y(100), ImageObject::Picture(TwoColours())});
    const auto child =
        NewObject<ImageObject>(image.get(), {tag::X(0), tag::Y(0), tag::Width(10), tag::Height(10),
                                             ImageObject::Picture(TwoColours())});
    const uint32_t before = Seen(108, 105);
    EXPECT_NE(before, Seen(112, 105));
    screen->Invalidate(); // the next frame finds nothing new in the image
    EXPECT_EQ(Seen(108, 105), before);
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

TEST_F(ImageObjectTest, LendsWhatItShows) {
    const auto image =
        NewObject<ImageObject>(screen, {tag::X(100), tag::Y(100), tag::Width(200), tag::Height(100),
                                        tag::AlwaysRedraw(true), ImageObject::Picture(TwoColours())});
    EXPECT_FALSE(image->GetBitmap());
    Bitmap* lent = image->LendBitmap();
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

    // Colours near the key become the key, and the mouse goes through them.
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
    EXPECT_EQ(Seen(5, 5), 0x0000FFu) << "loaded again";

    DisplaySettings settings = screen->Settings();
    settings.mode = ScreenMode::Custom;
    settings.depth = 16;
    ASSERT_TRUE(screen->Change(settings));
    EXPECT_GT(Seen(5, 5), 0xF0u) << "and again, in the format of another display";
}

TEST_F(ImageObjectTest, WithoutAnythingToShowItIsBlank) {
    const auto image = NewObject<ImageObject>(screen);
    EXPECT_DOUBLE_EQ(image->GetWidth(), 100);
    EXPECT_FALSE(NewObject<ImageObject>(screen, {ImageObject::FileName("none.png")}));
    EXPECT_TRUE(NewObject<ImageObject>(screen, {ImageObject::FileName("@Template"), tag::Text("Choose")}));
}

} // namespace
