#include "editor/scene/paths/PathViewObject.h"

#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathMoves.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/PathFixture.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/presentation/VisionChapter.h"

#include <numbers>

namespace ambrel {
namespace {

using platform::Event;
using platform::EventKind;
using platform::Point;

using PathViewTest = PathFixture;

/// Message handler that records messages as text.
void Note(GObject*, GObject*, int message, MessParam, MessParam, void* heard) {
    if (message == MSG_PRESSED || message == MSG_PRECHANGE || message == MSG_POSTCHANGE)
        *static_cast<std::string*>(heard) += std::string(MessageName(message)) + " ";
}

TEST_F(PathViewTest, DraggedPointFollowsTheMouse) {
    std::string heard;
    view->AddMessHandler(Note, &heard);
    Click(At(3));
    EXPECT_EQ(view->GetSelectedPoint(), 3);
    EXPECT_EQ(heard, "MSG_PRESSED ");
    EXPECT_EQ(path->GetPosition(3), (Vector3{300, 300, 0}));

    // If a control point is dragged at its edge, its centre must not jump to the mouse.
    const Point edge{At(3).x + 6, At(3).y - 5};
    Drag(edge, {edge.x + 1, edge.y + 2});
    EXPECT_EQ(path->GetPosition(3), (Vector3{300, 300, 0})) << "a tiny movement counts as a click";
    Drag(edge, {edge.x + 10, edge.y});
    EXPECT_EQ(path->GetPosition(3), (Vector3{310, 300, 0}));
    heard = "MSG_PRESSED ";

    path->SetPosition(3, {300, 300, 7});
    Drag(At(3), OnScreen({321, 277, 0}));
    EXPECT_EQ(path->GetPosition(3), (Vector3{321, 277, 7}));
    EXPECT_EQ(heard, "MSG_PRESSED MSG_PRESSED MSG_PRECHANGE MSG_POSTCHANGE ");

    // The mouse button is released, so the control point must not move.
    desktop.Script(Event::Pointer(EventKind::PointerMove, {10, 500}));
    Pass();
    EXPECT_EQ(path->GetPosition(3), (Vector3{321, 277, 7}));
}

TEST_F(PathViewTest, ZoomAndGridCountWhileDragging) {
    editor().prefs.useGrid = true;
    editor().prefs.gridX = 8;
    editor().view->SetScale({2, 2, 1});
    const Point from = At(2);
    Drag(from, {from.x + 21, from.y + 5});
    // The grid is aligned to the canvas, not to the window: 211 and 203 become 208 and 205.
    EXPECT_EQ(path->GetPosition(2), (Vector3{208, 205, 0}));
}

TEST_F(PathViewTest, PointsMoveByWholePixelsInAReducedScene) {
    path->SetPosition(2, {200, 200.5, 0}); // the middle of an actor with an odd height
    editor().view->SetScale({0.6, 0.6, 1});
    const Point from = At(2);
    Drag(from, {from.x + 50, from.y});
    EXPECT_EQ(path->GetPosition(2), (Vector3{283, 200.5, 0}));
    Drag(At(2), {from.x, from.y + 50});
    EXPECT_EQ(path->GetPosition(2), (Vector3{200, 283.5, 0}));
}

TEST_F(PathViewTest, ModifiersGuideThePoint) {
    using platform::key::Control, platform::key::Shift;
    struct Case {
        std::vector<int> keys;
        int point;
        Vector3 to;
        Vector3 expected;
    };
    const Case cases[] = {
        // With Ctrl, control point 3 snaps to a horizontal line through control point 2.
        {{Control}, 3, {260, 203, 0}, {260.07, 200, 0}},
        // The first control point snaps to a line through the second one.
        {{Control}, 1, {162, 240, 0}, {200 - 39.05, 200 + 39.05, 0}},
        {{Shift}, 3, {340, 303, 0}, {340, 300, 0}},
        {{Shift}, 3, {302, 350, 0}, {300, 350, 0}},
        {{Shift}, 3, {310, 350, 0}, {300, 350, 0}},
        // Shift and Ctrl together only rotate the path if its last control point is dragged.
        {{Shift, Control}, 3, {260, 203, 0}, {260.07, 200, 0}},
    };
    for (const Case& test : cases) {
        const StepPath before = *path;
        for (const int key : test.keys) desktop.SetKeyDown(key, true);
        const Point from = At(test.point), to = OnScreen(test.to);
        desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                        Event::Pointer(EventKind::PointerDown, from, PointerButton::Left),
                        Event::Pointer(EventKind::PointerMove, {from.x + 1, from.y + 1})});
        Pass();
        Drag(to, to);
        const Vector3 at = path->GetPosition(test.point);
        EXPECT_NEAR(at.x, test.expected.x, 0.1);
        EXPECT_NEAR(at.y, test.expected.y, 0.1);
        for (const int key : test.keys) desktop.SetKeyDown(key, false);
        *path = before;
    }
}

TEST_F(PathViewTest, ShiftAndControlTurnTheWholePathByItsEnd) {
    desktop.SetKeyDown(platform::key::Control, true);
    desktop.SetKeyDown(platform::key::Shift, true);
    // Drags the last control point so that the path is rotated by 90 degrees and reduced to half its size.
    Drag(At(4), OnScreen({50 + 75, 350 + 175, 0}));
    EXPECT_NEAR(path->GetPosition(4).x, 50 + 75, 0.01);
    EXPECT_NEAR(path->GetPosition(4).y, 350 + 175, 0.01);
    EXPECT_NEAR(path->GetPosition(5).x, 150, 0.01);
    EXPECT_NEAR(path->GetPosition(5).y, 550, 0.01);
    EXPECT_NEAR(path->GetPosition(1).x, 50 + 25, 0.01);
    EXPECT_NEAR(path->GetPosition(1).y, 350 + 25, 0.01);
    EXPECT_EQ(path->GetPosition(0), (Vector3{50, 350, 0}));
}

TEST_F(PathViewTest, HandlesTurnTheActor) {
    editor().selection->EditActorPathClicked(1, 0);
    view->SetLayerVisible(PathViewObject::RotateHandles, true);
    // Radius of the ring around the button, which has 52 x 32 pixels with its frame.
    const int radius = 31;
    const Point centre = At(1);
    Drag({centre.x - radius, centre.y}, {centre.x - radius + 90, centre.y});
    EXPECT_NEAR(path->GetRotation(1).y, std::numbers::pi / 2, 1e-3);
    Drag({centre.x, centre.y + radius}, {centre.x, centre.y + radius - 45});
    EXPECT_NEAR(path->GetRotation(1).x, -std::numbers::pi / 4, 1e-3);
    Drag({centre.x + 60, centre.y}, {centre.x, centre.y + 60});
    EXPECT_NEAR(path->GetRotation(1).z, std::numbers::pi / 2, 1e-3);
    editor().undo->Undo();
    EXPECT_EQ(path->GetRotation(1).z, 0);
    EXPECT_NEAR(path->GetRotation(1).x, -std::numbers::pi / 4, 1e-3);
}

TEST_F(PathViewTest, EndPointsCanBeTakenOnlyWhileTheyAreShown) {
    Click(At(5));
    EXPECT_EQ(view->GetSelectedPoint(), 1);
    view->SetLayerVisible(PathViewObject::EndPoints, true);
    Click(At(5));
    EXPECT_EQ(view->GetSelectedPoint(), 5);
}

TEST_F(PathViewTest, TipsTellWhatAPointIs) {
    path->SetEvenSpeed(false);
    for (const int segment : {1, 2, 3}) path->SetSegmentTime(segment, 2);
    path->LockSegment(2);
    path->SetKeepTotalTime(true);
    const auto tipAt = [&](int point) {
        desktop.Script(Event::Pointer(EventKind::PointerMove, At(point)));
        Pass();
        return view->GetToolTip() ? StripFormatCodes(*view->GetToolTip()).ToUtf8() : "";
    };
    EXPECT_EQ(tipAt(1), "Start Point\nSegment Time: 2.000s");
    EXPECT_EQ(tipAt(2), "Point 2 (Locked)\nSegment Time: 2.000s\nTime: 2.000s");
    EXPECT_EQ(tipAt(4), "End Point\nTotal Time: 6.000s (Locked)");
    EXPECT_EQ(view->GetPointUnderMouse(), 4);
    EXPECT_EQ(tipAt(5), "");
    EXPECT_EQ(view->GetPointUnderMouse(), -1);
}

TEST_F(PathViewTest, SelectedSegmentStandsOut) {
    const auto colourAt = [&](double x, double y) {
        Pass();
        const Point at = OnScreen({x, y, 0});
        return desktop.PictureOf(*desktop.MainWindow()).At(at.x, at.y);
    };
    double middle[2];
    path->Curve().EvaluateSegmentMiddle(1, middle, {0, 1});
    const uint32_t yellow = colourAt(middle[0], middle[1]);
    EXPECT_GT(yellow >> 16, 180u);
    EXPECT_LT(yellow & 0xFF, 100u);
    view->SetSelectedPoint(2);
    EXPECT_GT(colourAt(middle[0], middle[1]) & 0xFF, 180u);
    view->Hide();
    editor().view->Invalidate();
    EXPECT_LT(colourAt(middle[0], middle[1]) & 0xFF, 100u);
}

TEST_F(PathViewTest, APathThatIsGoneLeavesNothingBehind) {
    Click(At(3));
    editor().selection->editActors = {{}};
    editor().currentChapter->DetachActor(editor().currentChapter->GetActor(0));
    Click({300, 450});
    EXPECT_EQ(view->GetPointUnderMouse(), -1);
}

TEST(PathMoves, StayOnEightDirections) {
    const Vector3 neighbour{100, 100, 0};
    EXPECT_EQ(SnapToEightDirections(neighbour, {150, 98, 3}).y, 100);
    EXPECT_EQ(SnapToEightDirections(neighbour, {150, 102, 3}).y, 100);
    const Vector3 diagonal = SnapToEightDirections(neighbour, {70, 60, 3});
    EXPECT_NEAR(diagonal.x, 100 - 50 / std::sqrt(2), 1e-9);
    EXPECT_NEAR(diagonal.y, diagonal.x, 1e-9);
    EXPECT_EQ(diagonal.z, 3);
}

TEST(RotationRing, HandlesLieOnTheRing) {
    // With its frame, the actor has 60 x 80 pixels, so the ring around it has a radius of 50.
    const RotationRing ring({100, 100, 0}, {48, 68, 0});
    EXPECT_DOUBLE_EQ(ring.Radius(), 50);
    const struct {
        double x, y;
        RotationRing::Handle handle;
    } cases[] = {
        {50, 105, RotationRing::AroundY}, {100, 157, RotationRing::AroundX},
        {150, 150, RotationRing::Depth},  {100, 100, RotationRing::AroundXY},
        {127, 100, RotationRing::None},   {218, 110, RotationRing::AroundZ},
        {225, 100, RotationRing::None},
    };
    for (const auto& test : cases) EXPECT_EQ(ring.HandleAt(test.x, test.y), test.handle) << test.x;
}

} // namespace
} // namespace ambrel
