#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/WindowObject.h"

using namespace ambrel;
namespace key = platform::key;

namespace {

class ResizeTest : public GuiTest {
protected:
    ResizeTest() { WindowBaseObject::SetResizeHandleMaker(MakeResizeHandle); }
    ~ResizeTest() override {
        WindowBaseObject::SetResizeHandleMaker(nullptr);
        for (const int held : {key::Control, key::Shift}) desktop.SetKeyDown(held, false);
    }

    void Drag(int fromX, int fromY, int toX, int toY) {
        using platform::PointerButton;
        Play({Event::Pointer(EventKind::PointerMove, {fromX, fromY}),
              Event::Pointer(EventKind::PointerDown, {fromX, fromY}, PointerButton::Left),
              Event::Pointer(EventKind::PointerMove, {toX, toY}),
              Event::Pointer(EventKind::PointerUp, {toX, toY}, PointerButton::Left)});
        Settle();
    }
    void ExpectPlace(const GObject& object, double x, double y, double width, double height) {
        EXPECT_EQ(Rect(object.GetX(), object.GetY(), object.GetWidth(), object.GetHeight()),
                  Rect(x, y, width, height));
    }
};

} // namespace

TEST_F(ResizeTest, EdgesOfAWindowFollowTheMouse) {
    const auto window =
        NewObject<WindowObject>(nullptr, {tag::X(200), tag::Y(100), tag::Width(200), tag::Height(100)});
    Drag(398, 150, 448, 150);
    ExpectPlace(*window, 200, 100, 250, 100);
    Drag(202, 102, 182, 92);
    ExpectPlace(*window, 180, 90, 270, 110);
    Drag(448, 150, 100, 150);
    // The window stops at its minimum width.
    ExpectPlace(*window, 180, 90, 100, 110);
    Drag(182, 150, -50, 150);
    // The window stops at the edge of the screen.
    ExpectPlace(*window, 0, 90, 280, 110);
    desktop.SetKeyDown(key::Control, true);
    Drag(100, 198, 100, 208);
    ExpectPlace(*window, 0, 80, 280, 130);
}

TEST_F(ResizeTest, DraggingTheInsideOfAWindowDoesNotResizeIt) {
    const auto window =
        NewObject<WindowObject>(nullptr, {tag::X(200), tag::Y(100), tag::Width(200), tag::Height(100)});
    Drag(300, 150, 310, 160);
    // Dragging inside the window moves it, but does not resize it.
    ExpectPlace(*window, 210, 110, 200, 100);
}

TEST_F(ResizeTest, HandlesReportWhatIsDragged) {
    static std::vector<int> grips;
    grips.clear();
    const auto hook = [](GObject* frame, GObject*, int message, MessParam, MessParam, void*) {
        if (message == MSG_DRAG) grips.push_back(static_cast<ResizeObject*>(frame)->GetDraggedEdges());
    };
    const auto frame = NewObject<ResizeObject>(nullptr, {tag::X(200), tag::Y(100), tag::Width(200),
                                                         tag::Height(100), ResizeObject::HandleMode(true),
                                                         ResizeObject::Border(true), tag::Handler(hook)});
    Drag(397, 197, 417, 197);
    EXPECT_FALSE(frame->IsMoving());
    // Dragging the frame between its handles is reported as moving.
    Drag(250, 102, 260, 122);
    EXPECT_TRUE(frame->IsMoving());
    EXPECT_EQ(grips, (std::vector<int>{ResizeObject::Right | ResizeObject::Bottom, ResizeObject::Top}));
    // The frame does not move by itself. Its owner must do that.
    ExpectPlace(*frame, 200, 100, 200, 100);
}
