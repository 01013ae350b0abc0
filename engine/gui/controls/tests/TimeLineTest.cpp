#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/CropObject.h"
#include "engine/gui/controls/TimeLineObject.h"

using namespace ambrel;

namespace {

/// The time line is at (100, 100) and 116 pixels wide. A second has 10 pixels, and time 0 is at x = 108.
class TimeLineTest : public GuiTest {
protected:
    TimeLineTest() { parent.Create(screen, {tag::Width(640), tag::Height(480)}); }

    TagList Place() { return {tag::X(100), tag::Y(100), tag::Width(116), tag::Height(22)}; }
    void Drag(int from, int to) {
        const auto left = platform::PointerButton::Left;
        Play({Event::Pointer(EventKind::PointerMove, {from, 110}),
              Event::Pointer(EventKind::PointerDown, {from, 110}, left),
              Event::Pointer(EventKind::PointerMove, {to, 300}),
              Event::Pointer(EventKind::PointerUp, {to, 300}, left)});
    }
    std::vector<int> Told() {
        std::erase_if(parent.heard, [](int message) { return message < MSG_PRESSED; });
        return std::exchange(parent.heard, {});
    }

    TestBox parent;
};

TEST_F(TimeLineTest, DraggingMovesPointsAndTheChain) {
    const auto line = NewObject<TimeLineObject>(&parent, Place().Add(TimeLineObject::Maximum(10)));
    const auto lengths = [&] {
        std::vector<double> all;
        for (const TimeLinePoint& point : line->points) all.push_back(point.length);
        return all;
    };
    using testing::DoubleNear;
    using testing::ElementsAre;
    const auto near = [](double value) { return DoubleNear(value, 1e-6); };
    const auto reset = [&] {
        line->points = {{.length = 1}, {.length = 3}, {.length = 2}};
        line->maximum = 10;
    };

    reset();
    // Moves the second point and all points after it.
    Drag(148, 158);
    EXPECT_THAT(lengths(), ElementsAre(near(1), near(4), near(2)));
    EXPECT_EQ(Told(),
              std::vector<int>({MSG_PRESSED, TimeLineObject::POINT_MOVING, TimeLineObject::POINT_MOVED}));
    reset();
    // Only moves the first point.
    Drag(118, 128);
    EXPECT_THAT(lengths(), ElementsAre(near(2), near(2), near(2)));
    reset();
    // The time between two points cannot become 0.
    Drag(148, 20);
    EXPECT_THAT(lengths(), ElementsAre(near(1), near(0.01), near(2)));
    reset();
    // Moves all points.
    Drag(130, 150);
    EXPECT_THAT(lengths(), ElementsAre(near(3), near(3), near(2)));

    reset();
    line->rangeMayGrow = false;
    Drag(168, 400);
    EXPECT_THAT(lengths(), ElementsAre(near(1), near(3), near(6)));
    reset();
    line->rangeMayGrow = true;
    Drag(168, 248);
    EXPECT_NEAR(line->maximum, 14, 1e-6);
    reset();
    line->snap = TimeLineObject::Snap::Halves;
    for (const auto& [to, length] : {std::pair{152, 3.5}, {156, 4.0}, {160, 4.0}, {126, 1.0}}) {
        reset();
        Drag(148, to);
        EXPECT_THAT(lengths(), ElementsAre(near(1), near(length), near(2))) << to;
    }
}

TEST_F(TimeLineTest, WithShiftTheNextSegmentGivesItsTimeAndMayBeShort) {
    const auto line = NewObject<TimeLineObject>(&parent, Place().Add(TimeLineObject::Maximum(10)));
    const auto drag = [&](double next, int from, int to) {
        line->points = {{.length = 1}, {.length = 3}, {.length = next}, {.length = 2}};
        Play({Event::Key(EventKind::KeyDown, platform::key::Shift)});
        Drag(from, to);
        Play({Event::Key(EventKind::KeyUp, platform::key::Shift)});
        return std::pair{line->points[1].length, line->points[2].length};
    };
    using testing::DoubleNear;
    using testing::Pair;
    EXPECT_THAT(drag(2, 148, 158), Pair(DoubleNear(4, 1e-6), DoubleNear(1, 1e-6)));
    EXPECT_THAT(drag(2, 148, 166), Pair(DoubleNear(4.8, 1e-6), DoubleNear(1, 1e-6)))
        << "the next segment must not become shorter than this";
    EXPECT_THAT(drag(0.3, 148, 138), Pair(DoubleNear(2, 1e-6), DoubleNear(1.3, 1e-6)));
    EXPECT_THAT(drag(0.3, 148, 150), Pair(DoubleNear(3.2, 1e-6), DoubleNear(0.1, 1e-6)))
        << "a short segment may stay short";
}

TEST_F(TimeLineTest, APressBesideTheChainIsToldToo) {
    const auto line = NewObject<TimeLineObject>(&parent, Place().Add(TimeLineObject::Maximum(10)));
    Click(150, 110);
    EXPECT_EQ(Told(), std::vector<int>({MSG_PRESSED}));
    EXPECT_EQ(parent.last[1], -1);
    line->maximum = 0;
    line->points = {{.length = 1}};
    line->DrawTimeLine();
    Drag(110, 150);
}

TEST_F(TimeLineTest, CropHandlesKeepTheirDistance) {
    const auto crop = NewObject<CropObject>(&parent, Place().Add(CropObject::Maximum(10e7)));
    crop->end = 60'000'000;
    crop->position = 80'000'000;
    Settle();
    Drag(110, 400);
    EXPECT_EQ(crop->start, 48'000'000);
    EXPECT_EQ(Told(), std::vector<int>({MSG_SLIDERMOVING, MSG_SLIDERMOVED}));
    Drag(165, 0);
    EXPECT_EQ(crop->end, 60'000'000);
    Drag(190, 0);
    EXPECT_EQ(crop->position, 0);
    crop->start = 0;
    Drag(110, 130);
    EXPECT_GT(crop->start, 0) << "the handle is in front of the position marker";
    EXPECT_EQ(crop->position, 0);
    crop->start = 0;
    Drag(116, 130);
    EXPECT_EQ(crop->start, 0);
    EXPECT_GT(crop->position, 0) << "beside the handle, the position marker is dragged";
}

} // namespace
