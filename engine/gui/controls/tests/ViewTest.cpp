#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/graphic/ImageObject.h"

using namespace ambrel;
using platform::PointerButton;
using testing::Contains;

namespace {

/// A canvas of 400 x 300 pixels in a window of 640 x 480.
class ViewTest : public GuiTest {
protected:
    ViewTest() {
        vscreen.canvasWidth = 400;
        vscreen.canvasHeight = 300;
        view = NewObject<ViewObject>(screen, {tag::Width(640), tag::Height(480), tag::Z(10)});
        view->CenterView();
        screen->AddMessHandler([](GObject*, GObject*, int message, MessParam, MessParam,
                                  void* heard) { static_cast<std::vector<int>*>(heard)->push_back(message); },
                               &heard);
    }
    ~ViewTest() override {
        viewHooks = {};
        desktop.SetKeyDown(platform::key::Shift, false);
    }

    static Event Move(int x, int y) { return Event::Pointer(EventKind::PointerMove, {x, y}); }
    void Drag(int fromX, int fromY, int toX, int toY, PointerButton button = PointerButton::Left) {
        Play({Move(fromX, fromY), Event::Pointer(EventKind::PointerDown, {fromX, fromY}, button),
              Move(toX, toY), Event::Pointer(EventKind::PointerUp, {toX, toY}, button)});
    }
    Vector3 CanvasAt(double x, double y) const {
        view->UnmapPoint(x, y, Mapping::Position);
        return {x, y, 0};
    }
    double Zoom() const { return view->GetScale().x; }

    GuiPtr<ViewObject> view;
    std::vector<int> heard;
};

} // namespace

TEST_F(ViewTest, MapsThereAndBack) {
    EXPECT_EQ(view->GetOffset(), (Vector3{-120, -90, 0}));
    view->SetScale({2, 0.5, 1});
    for (const Mapping mapping : {Mapping::Position, Mapping::Size, Mapping::InversePosition}) {
        Rect area(10, 20, 30, 40);
        view->MapRect(area, mapping);
        EXPECT_EQ(area.width, 60);
        view->UnmapRect(area, mapping);
        EXPECT_EQ(area, Rect(10, 20, 30, 40));
    }
    heard.clear();
    view->SetScale({2, 0.5, 1});
    EXPECT_TRUE(heard.empty()) << "the scale is unchanged, so there must be no message";

    view->SetScale({1, 1, 1});
    view->Resize({0, 0, 641, 481});
    view->CenterView();
    EXPECT_EQ(CanvasAt(120, 90), (Vector3{0, 0, 0})) << "the canvas must be aligned to whole pixels";
    EXPECT_EQ(vscreen.viewY, 90);
}

TEST_F(ViewTest, ControlsLieOnTheCanvasWithoutAPictureOfTheirOwn) {
    const auto box = NewObject<CheckBoxObject>(
        view.get(), {tag::X(10), tag::Y(20), tag::Width(40), tag::Height(30), CheckBoxObject::CheckState(1)});
    for (const double zoom : {1.0, 2.0}) {
        view->SetScale({zoom, zoom, 1});
        Settle();
        const auto picture = desktop.PictureOf(*screen->Window());
        Rect place(10, 20, 40, 30);
        view->MapRect(place, Mapping::Position);
        int inside = 0, outside = 0;
        for (int y = 0; y < 480; ++y)
            for (int x = 0; x < 640; ++x) {
                if (picture.pixels[size_t(y) * 640 + x] == picture.pixels[0]) continue;
                const bool isThere =
                    x >= place.x && x <= place.Right() && y >= place.y && y <= place.Bottom();
                ++(isThere ? inside : outside);
            }
        EXPECT_GT(inside, 0) << zoom;
        EXPECT_EQ(outside, 0) << zoom;
    }
}

/// The canvas is drawn in its original size and then scaled to the window.
TEST_F(ViewTest, AMovingPictureStaysSharpUnderTheMouse) {
    view->ShowUnzoomedCanvas(CanvasSize::ScaleToDisplaySize);
    const auto lines = std::make_shared<Bitmap>();
    lines->Create({.width = 600, .height = 60});
    for (int x = 0; x < 600; x += 3) lines->FillRect(Rect(x, 0, 1, 60), Colour(255, 255, 255));
    for (const bool flipped : {false, true}) {
        const auto image =
            NewObject<ImageObject>(view.get(), {tag::X(100), tag::Y(100), tag::Width(200), tag::Height(20),
                                                tag::AlwaysRedraw(true), ImageObject::Picture(lines)});
        image->SetFlags(FLAG_PIXELHIT);
        image->ChangeFilters({.flipX = flipped});
        for (int frame = 0; frame < 5; ++frame) {
            image->SetPosition(100 + frame, COORD_UNSET);
            Play({Move(320 + frame, 175)});
            ASSERT_EQ(GOver, image.get());
        }
        // If the picture is reduced exactly, its lines become a uniform grey.
        for (int x = 300; x < 310; ++x) EXPECT_NEAR(PixelAt(x, 175) & 0xFF, 85, 1) << x << flipped;
    }
}

TEST_F(ViewTest, ClicksZoom) {
    view->SetZoomMode(true);
    const Vector3 before = CanvasAt(200, 100);
    Drag(200, 100, 200, 100);
    EXPECT_NEAR(Zoom(), 1.1, 1e-6);
    EXPECT_NEAR(CanvasAt(320, 240).x, before.x, 1) << "the clicked position must move to the centre";
    EXPECT_THAT(heard, Contains(MSG_ZOOMED));
    Drag(200, 100, 200, 100, PointerButton::Right);
    EXPECT_EQ(Zoom(), 1) << "a zoom close to 1 is set to 1";

    view->SetScale({0.11, 0.11, 1});
    Drag(200, 100, 200, 100, PointerButton::Right);
    EXPECT_EQ(Zoom(), 0.11) << "the zoom is already at its minimum";
}

TEST_F(ViewTest, ARectangleFillsTheView) {
    view->SetZoomMode(true);
    Drag(200, 100, 230, 110);
    EXPECT_NEAR(Zoom(), 1.1, 1e-6) << "a tiny movement counts as a click";
    view->SetScale({1, 1, 1});
    view->CenterView();
    Drag(200, 100, 361, 221);
    EXPECT_NEAR(Zoom(), 4, 0.05);
    EXPECT_NEAR(CanvasAt(320, 240).x, 160, 1);
    EXPECT_THAT(heard, Contains(MSG_ZOOMOFF));
    EXPECT_FALSE(view->HasView());
    view->SetScale({1, 1, 1});
    view->SetZoomMode(true);
    Drag(200, 100, 361, 150);
    EXPECT_NEAR(Zoom(), 4, 0.05);
    EXPECT_EQ(view->GetScale().y, Zoom()) << "both directions must have the same scale";
    view->SetScale({1, 1, 1});
    view->SetTopMargin(80);
    view->SetZoomMode(true);
    const Vector3 corner = CanvasAt(200, 200);
    Drag(200, 200, 241, 301);
    EXPECT_NEAR(Zoom(), 4, 0.05);
    EXPECT_NEAR(CanvasAt(320, 80).y, corner.y, 1) << "the selected area must not be hidden behind the bar";
}

TEST_F(ViewTest, TheRightButtonDragsTheCanvas) {
    view->SetZoomMode(true);
    Drag(200, 100, 230, 140, PointerButton::Right);
    EXPECT_EQ(view->GetOffset(), (Vector3{-150, -130, 0}));
    EXPECT_THAT(heard, Contains(MSG_ZOOMED));
    EXPECT_EQ(Zoom(), 1);
}

TEST_F(ViewTest, AMarqueeSelects) {
    static std::vector<Rect> areas;
    areas.clear();
    viewHooks.selected = [](const Rect& area) { areas.push_back(area); };
    Drag(200, 100, 204, 100);
    EXPECT_TRUE(areas.empty());
    Drag(260, 200, 200, 100);
    ASSERT_EQ(areas.size(), 1u);
    EXPECT_EQ(areas[0], Rect(80, 10, 61, 101));

    // Clicking with the right mouse button must not end the selection.
    const auto button =
        NewObject<ButtonObject>(view.get(), {tag::X(80), tag::Y(10), tag::Width(50), tag::Height(50)});
    Play({Event::Pointer(EventKind::PointerMove, {260, 200}),
          Event::Pointer(EventKind::PointerDown, {260, 200}, PointerButton::Left)});
    Play({Event::Pointer(EventKind::PointerMove, {220, 120})});
    ASSERT_EQ(GOver.Get(), button.get());
    Play({Event::Pointer(EventKind::PointerDown, {220, 120}, PointerButton::Right),
          Event::Pointer(EventKind::PointerUp, {220, 120}, PointerButton::Right)});
    Play({Event::Pointer(EventKind::PointerMove, {200, 100}),
          Event::Pointer(EventKind::PointerUp, {200, 100}, PointerButton::Left)});
    ASSERT_EQ(areas.size(), 2u);
    EXPECT_EQ(areas[1], areas[0]);

    Play({Event::Pointer(EventKind::PointerMove, {260, 200}),
          Event::Pointer(EventKind::PointerDown, {260, 200}, PointerButton::Left)});
    Play({Event::Pointer(EventKind::PointerMove, {220, 160})});
    view->CancelMarquee();
    Play({Event::Pointer(EventKind::PointerMove, {200, 100}),
          Event::Pointer(EventKind::PointerUp, {200, 100}, PointerButton::Left)});
    EXPECT_EQ(areas.size(), 2u);
}

TEST_F(ViewTest, ScrollBarsFollowAndLead) {
    view->SetShowScrollers(true);
    view->SetScale({4, 4, 1});
    view->SetOffset({300, 200, 0});
    SliderObject& slider = *view->GetHorizontalScroller()->GetSlider();
    EXPECT_EQ(slider.GetValue(), 300);
    EXPECT_GE(slider.GetMaximum(), 4 * 400 - 640);
    slider.SetValue(500);
    SendGUIMessage(view.get(), view->GetHorizontalScroller(), MSG_SLIDERMOVING);
    EXPECT_EQ(view->GetOffset().x, 500);
    EXPECT_EQ(vscreen.viewX, -500);
    view->SetShowScrollers(false);
    EXPECT_FALSE(view->GetHorizontalScroller()->IsVisible());
}
