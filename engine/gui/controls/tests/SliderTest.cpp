#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ScrollBarObject.h"

using namespace ambrel;

namespace {

class SliderTest : public GuiTest {
protected:
    SliderTest() { parent.Create(screen, {tag::Width(640), tag::Height(480)}); }

    TagList Place(int x, int y, int width, int height) {
        return {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(height)};
    }
    void Pointer(EventKind kind, int x, int y) {
        Play({Event::Pointer(kind, {x, y}, platform::PointerButton::Left)});
    }
    void Wheel(int notches) {
        Event event;
        event.kind = EventKind::Wheel;
        event.wheel = notches * 120;
        Play({event});
    }
    const GObject& FindOrCreateThumbnail(const SliderObject& slider) { return *slider.GetChildren().back(); }
    /// Returns the messages since the last call, without mouse messages.
    std::vector<int> TakeHeard() {
        std::erase_if(parent.heard, [](int message) { return message < MSG_PRESSED; });
        return std::exchange(parent.heard, {});
    }

    TestBox parent;
};

TEST_F(SliderTest, TheThumbShowsThePageAndTheValue) {
    const auto slider = NewObject<SliderObject>(&parent, Place(10, 10, 16, 106));
    slider->SetRange(0, 10, 4);
    EXPECT_EQ(FindOrCreateThumbnail(*slider).GetHeight(), 40);
    EXPECT_EQ(slider->GetMaximum(), 6);
    slider->SetValue(9);
    EXPECT_EQ(slider->GetValue(), 6);
    EXPECT_EQ(FindOrCreateThumbnail(*slider).GetY(), 63);
    slider->SetValue(-3);
    EXPECT_EQ(FindOrCreateThumbnail(*slider).GetY(), 3);

    // If everything fits on one page, the slider cannot move.
    slider->SetRange(0, 3, 4);
    EXPECT_EQ(FindOrCreateThumbnail(*slider).GetHeight(), 100);
    slider->SetValue(2);
    EXPECT_EQ(slider->GetValue(), 0);

    slider->SetRange(0, 10, 4);
    slider->SetValue(3);
    slider->Resize(Rect(10, 10, 16, 206));
    EXPECT_EQ(slider->GetValue(), 3);
    EXPECT_EQ(FindOrCreateThumbnail(*slider).GetHeight(), 80);
    EXPECT_EQ(FindOrCreateThumbnail(*slider).GetY(), 63);
}

TEST_F(SliderTest, DraggingFollowsTheMouseToTheEndsOfTheTrack) {
    const auto slider = NewObject<SliderObject>(&parent, Place(100, 10, 126, 16).Add(tag::Horizontal(true)));
    Pointer(EventKind::PointerMove, 105, 18);
    TakeHeard();
    Pointer(EventKind::PointerDown, 105, 18);
    Pointer(EventKind::PointerMove, 160, 300);
    EXPECT_EQ(slider->GetValue(), 50);
    EXPECT_EQ(parent.last[0], 50);
    Pointer(EventKind::PointerMove, 600, 300);
    EXPECT_EQ(slider->GetValue(), 100);
    EXPECT_EQ(FindOrCreateThumbnail(*slider).GetX(), 113);
    Pointer(EventKind::PointerUp, 600, 300);
    EXPECT_EQ(TakeHeard(), std::vector<int>({MSG_PRESSED, MSG_SLIDERMOVING, MSG_SLIDERMOVING, MSG_RELEASED,
                                             MSG_SLIDERMOVED}));
    Pointer(EventKind::PointerMove, 120, 18);
    EXPECT_EQ(slider->GetValue(), 100);
}

TEST_F(SliderTest, AClickOnTheTrackTurnsAPageAndTheWheelMovesATenth) {
    const auto slider = NewObject<SliderObject>(
        &parent, Place(10, 10, 16, 206).Add({SliderObject::Maximum(100), SliderObject::Page(20)}));
    Pointer(EventKind::PointerMove, 18, 200);
    Click(18, 200);
    EXPECT_EQ(slider->GetValue(), 20);
    Click(18, 14);
    EXPECT_EQ(slider->GetValue(), 0);

    const auto volume = NewObject<SliderObject>(
        &parent, Place(100, 10, 16, 126).Add({SliderObject::Maximum(1), SliderObject::Value(0.5)}));
    Play({Event::Pointer(EventKind::PointerMove, {108, 100})});
    Click(108, 100);
    EXPECT_NEAR(volume->GetValue(), 0.75, 0.01);
    Play({Event::Pointer(EventKind::PointerMove, {18, 100})});
    Wheel(-1);
    EXPECT_EQ(slider->GetValue(), 8);
    Wheel(1);
    EXPECT_EQ(slider->GetValue(), 0);
}

TEST_F(SliderTest, TheThumbOfARulerComesToThePressAndStaysInHand) {
    const auto slider = NewObject<SliderObject>(
        &parent, Place(100, 10, 126, 16).Add({tag::Horizontal(true), SliderObject::Ruler(true)}));
    Pointer(EventKind::PointerMove, 163, 18);
    TakeHeard();
    Pointer(EventKind::PointerDown, 163, 18);
    EXPECT_EQ(slider->GetValue(), 50);
    Pointer(EventKind::PointerMove, 174, 18);
    EXPECT_EQ(slider->GetValue(), 60);
    Pointer(EventKind::PointerUp, 174, 18);
    EXPECT_EQ(TakeHeard(), std::vector<int>({MSG_PRESSED, MSG_SLIDERMOVING, MSG_RELEASED, MSG_SLIDERMOVED}));
}

TEST_F(SliderTest, AnArrowStepsAtOnceAndAgainWhileItIsHeld) {
    const auto bar = NewObject<ScrollBarObject>(
        &parent, Place(10, 10, 16, 200).Add({ScrollBarObject::Maximum(100), ScrollBarObject::Page(10)}));
    const auto pass = [&](int milliseconds) {
        const auto end = clock.Now() + std::chrono::milliseconds(milliseconds);
        while (clock.Now() < end) {
            clock.Advance(std::chrono::milliseconds(4));
            MainLoopPass();
        }
    };
    Pointer(EventKind::PointerMove, 18, 202);
    Pointer(EventKind::PointerDown, 18, 202);
    EXPECT_EQ(bar->GetSlider()->GetValue(), 1);
    pass(300);
    EXPECT_EQ(bar->GetSlider()->GetValue(), 1);
    pass(600);
    const double held = bar->GetSlider()->GetValue();
    EXPECT_GT(held, 10);
    EXPECT_LT(held, 30);
    clock.Advance(std::chrono::seconds(1));
    MainLoopPass();
    EXPECT_EQ(bar->GetSlider()->GetValue(), held + 1) << "the bar steps once per frame if drawing is slow";
    Pointer(EventKind::PointerUp, 18, 202);
    const double released = bar->GetSlider()->GetValue();
    pass(300);
    EXPECT_EQ(bar->GetSlider()->GetValue(), released);
    EXPECT_EQ(parent.heard.back(), MSG_SLIDERMOVING);
}

TEST_F(SliderTest, ASquareBarHasNothingToMove) {
    const auto bar = NewObject<ScrollBarObject>(&parent, Place(10, 10, 16, 16));
    Click(18, 18);
    EXPECT_EQ(bar->GetSlider(), nullptr);
}

} // namespace
