/*
 * Plays simulated pointer and key events, or posts messages by hand, and compares what two
 * neighbouring boxes noted in `heard` with the expected messages in order. Play takes a list of
 * events and Click a position, while PostGUIMessage only queues a message until
 * DispatchPostedGUIMessages runs. `heard` keeps growing until it is cleared, so a single step can
 * only be measured after a clear. GOver, MessageBlockCount, the listeners and the modal objects
 * are state outside of the boxes that decides who hears what.
 */
#include "engine/gui/base/tests/GuiTest.h"

using namespace ambrel;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Two rectangles next to each other. The mouse is outside of both.
class MouseTest : public GuiTest {
protected:
    MouseTest() {
        left.Create(screen, {tag::X(0), tag::Y(0), tag::Width(100), tag::Height(100)});
        right.Create(screen, {tag::X(100), tag::Y(0), tag::Width(100), tag::Height(100)});
        // Gives the mouse a known position beside both boxes, so that the first move onto a box
        // counts as entering it. Messages heard up to here are then discarded.
        Play({Event::Pointer(EventKind::PointerMove, {300, 300})});
        left.heard.clear(), right.heard.clear();
    }
    static Event Move(int x, int y) { return Event::Pointer(EventKind::PointerMove, {x, y}); }

    TestBox left, right;
};

} // namespace

TEST_F(MouseTest, MovingFromObjectToObjectTellsBoth) {
    Play({Move(50, 50), Move(150, 50)});
    EXPECT_THAT(left.heard, ElementsAre(MSG_MOUSEENTER, MSG_MOUSEMOVE, MSG_MOUSEEXIT));
    EXPECT_THAT(right.heard, ElementsAre(MSG_MOUSEENTER, MSG_MOUSEMOVE));
    // The message carries the position on the screen. Relative to `right`, which begins at 100, it
    // would be 50.
    EXPECT_EQ(right.last[0], 150);
}

TEST_F(MouseTest, NothingIsUnderTheMouseOutsideOfTheWindow) {
    const Event leave = Event::Pointer(EventKind::PointerLeave, {}),
                enter = Event::Pointer(EventKind::PointerEnter, {});
    Play({Move(50, 50), leave});
    EXPECT_THAT(left.heard, ElementsAre(MSG_MOUSEENTER, MSG_MOUSEMOVE, MSG_MOUSEEXIT));
    // The screen must not be under the mouse, because it would then receive no keys.
    EXPECT_FALSE(GOver);
    left.heard.clear();
    using platform::PointerButton;
    // The mouse leaves while the button is down, so no MSG_MOUSEEXIT is expected and the release
    // still belongs to `left`.
    Play({enter, Event::Pointer(EventKind::PointerDown, {40, 50}, PointerButton::Left), leave,
          Event::Pointer(EventKind::PointerUp, {40, 50}, PointerButton::Left)});
    EXPECT_THAT(left.heard, ElementsAre(MSG_MOUSEENTER, MSG_MOUSEMOVE, MSG_MBUTTON1DOWN, MSG_MBUTTON1UP))
        << "a press may end outside of the window";
}

TEST_F(MouseTest, BetweenTwoFramesOnlyTheNewestMoveCountsAndNoneIsLost) {
    desktop.Script({Move(10, 10), Move(20, 20), Move(30, 30)});
    // The first pass leaves 10 as the last position and the second 30. The move to 20 may be
    // skipped, but the final position must arrive.
    MainLoopPass();
    EXPECT_EQ(left.last[0], 10);
    MainLoopPass();
    EXPECT_EQ(left.last[0], 30);
}

TEST_F(MouseTest, APressFirstMovesTheMouse) {
    Click(50, 50);
    EXPECT_THAT(left.heard, ElementsAre(MSG_MOUSEENTER, MSG_MOUSEMOVE, MSG_MBUTTON1DOWN, MSG_MBUTTON1UP));
}

TEST_F(MouseTest, DoubleClicksArePressesUnlessRequestedOtherwise) {
    using platform::PointerButton;
    // `right` is never under the mouse in this test. It only serves to show what a listener gets
    // from a double click on `left`.
    AddMessageListener(&right, MSG_MBUTTON1DOWN);
    const struct {
        PointerButton button;
        QuickPress asked;
        std::vector<int> heard;
    } cases[] = {{PointerButton::Left, QuickPress::Press, {MSG_MBUTTON1DOWN}},
                 {PointerButton::Left, QuickPress::DoubleClick, {MSG_DBLCLICK}},
                 {PointerButton::Left, QuickPress::DoubleClickAndPress, {MSG_DBLCLICK, MSG_MBUTTON1DOWN}},
                 {PointerButton::Right, QuickPress::DoubleClick, {MSG_MBUTTON2DOWN}},
                 {PointerButton::Middle, QuickPress::DoubleClick, {MSG_MBUTTON3DOWN}}};
    int x = 10;
    for (const auto& each : cases) {
        left.secondPress = each.asked;
        // Enters the box before `heard` is cleared, so that only the messages of the double click
        // itself are compared.
        Play({Move(x, 50)});
        left.heard.clear(), right.heard.clear();
        mouse.presses = 0;
        // Like every press of a mouse button, a double click also moves the mouse pointer to its position.
        Play({Event::Pointer(EventKind::DoubleClick, {++x, 50}, each.button)});
        std::vector<int> expected{MSG_MOUSEMOVE};
        std::ranges::copy(each.heard, std::back_inserter(expected));
        EXPECT_EQ(left.heard, expected);
        // The listener gets exactly one message for each case with the left button, even where
        // `left` itself hears only MSG_DBLCLICK.
        EXPECT_EQ(right.heard.size(), each.button == PointerButton::Left ? 1u : 0u);
        EXPECT_EQ(mouse.presses, 1);
        EXPECT_TRUE(mouse.buttons[static_cast<int>(each.button) - 1]);
        // Releases the button, so that the next case does not start with it held down.
        Play({Event::Pointer(EventKind::PointerUp, {x, 50}, each.button)});
    }
}

TEST_F(MouseTest, NothingOutsideAModalObjectIsUnderTheMouse) {
    RegisterGObject(&left);
    // The position is over `right`, but while `left` is modal, the release goes to `left`.
    Click(150, 50);
    EXPECT_THAT(right.heard, IsEmpty());
    EXPECT_EQ(left.heard.back(), MSG_MBUTTON1UP);
    // When an object is removed, the object that is now under the mouse pointer receives a message.
    UnregisterGObject(&left);
    EXPECT_THAT(right.heard, ElementsAre(MSG_MOUSEENTER));
}

TEST_F(MouseTest, ListenersHearCopiesButNotTwice) {
    AddMessageListener(&right, MSG_MBUTTON1DOWN);
    // Each registration counts: `right` is registered twice and hears two copies. `left` is the
    // target as well as a listener and still hears the press once.
    AddMessageListener(&right, MSG_MBUTTON1DOWN);
    AddMessageListener(&left, MSG_MBUTTON1DOWN);
    Click(50, 50);
    EXPECT_EQ(std::ranges::count(left.heard, MSG_MBUTTON1DOWN), 1);
    EXPECT_THAT(right.heard, ElementsAre(MSG_MBUTTON1DOWN, MSG_MBUTTON1DOWN));
    // One call removes both registrations, so the second click adds nothing to the two copies.
    RemoveMessageListener(&right, MSG_MBUTTON1DOWN);
    Click(51, 50);
    EXPECT_EQ(right.heard.size(), 2u);
}

TEST_F(MouseTest, HotKeysReachTheirObjectWhileItLives) {
    auto* box = new TestBox;
    box->Create(screen, {tag::Width(1), tag::Height(1)});
    EXPECT_TRUE(AddHotKey(box, 'q'));
    // 'q' and 'Q' are the same key, which already belongs to `box`.
    EXPECT_FALSE(AddHotKey(&left, 'Q'));
    Play({Event::Key(EventKind::SystemKeyDown, 'Q'), Event::Key(EventKind::SystemKeyUp, 'Q')});
    EXPECT_THAT(box->heard, ElementsAre(MSG_HOTKEY, MSG_HOTKEY));
    // The last message came from the release, which is marked by a 1 in this parameter.
    EXPECT_EQ(box->last[1], 1);
    delete box;
    // The key must not reach the deleted object. Its deletion has also freed the key, so `left`
    // can have it afterwards.
    Play({Event::Key(EventKind::SystemKeyDown, 'Q')});
    EXPECT_TRUE(AddHotKey(&left, 'Q'));
}

TEST_F(MouseTest, HotKeysReachNothingThatIsHiddenOrBehindAModalObject) {
    TestBox inside;
    inside.Create(&left, {tag::Width(10), tag::Height(10)});
    AddHotKey(&inside, 'Q');
    const auto isReached = [&] {
        inside.heard.clear();
        Play({Event::Key(EventKind::SystemKeyDown, 'Q')});
        return !inside.heard.empty();
    };
    EXPECT_TRUE(isReached());
    // Hiding the parent is enough to cut off `inside`, which is not hidden itself.
    left.Hide();
    EXPECT_FALSE(isReached());
    left.Show();
    RegisterGObject(&right);
    EXPECT_FALSE(isReached());
    // The object registered last decides: `right` is still registered, but `inside` is a child of
    // `left` and can be reached again.
    RegisterGObject(&left);
    EXPECT_TRUE(isReached());
}

TEST_F(MouseTest, AReleaseOverADisabledObjectReachesTheListeners) {
    left.Disable();
    AddMessageListener(&right, MSG_MBUTTON1UP);
    Click(50, 50);
    EXPECT_THAT(left.heard, IsEmpty());
    EXPECT_THAT(right.heard, ElementsAre(MSG_MBUTTON1UP));
}

TEST_F(MouseTest, DeletedObjectsReceiveNoMessages) {
    auto* box = new TestBox;
    box->Create(screen);
    left.onMessage = [&](int message) {
        if (message != MSG_USER) return;
        // Three messages are queued when this runs. The pointer is set to null before the
        // deletion, so a further MSG_USER would delete nothing.
        delete std::exchange(box, nullptr);
        PostGUIMessage(&left, nullptr, MSG_CUSTOM1);
    };
    PostGUIMessage(&left, nullptr, MSG_USER);
    PostGUIMessage(box, nullptr, MSG_USER);
    // `right` is alive, but the message names `box` as its second object and must therefore be
    // dropped too.
    PostGUIMessage(&right, box, MSG_USER);
    DispatchPostedGUIMessages();
    EXPECT_THAT(left.heard, ElementsAre(MSG_USER))
        << "messages that a handler posts wait for the next dispatch";
    EXPECT_THAT(right.heard, IsEmpty());
    DispatchPostedGUIMessages();
    EXPECT_THAT(left.heard, ElementsAre(MSG_USER, MSG_CUSTOM1));
}

TEST_F(MouseTest, BlockingMessagesInAHandlerDropsTheRest) {
    left.onMessage = [](int) { ++MessageBlockCount; };
    PostGUIMessage(&left, nullptr, MSG_USER);
    PostGUIMessage(&right, nullptr, MSG_USER);
    DispatchPostedGUIMessages();
    // The second dispatch runs unblocked and still delivers nothing to `right`, so blocked
    // messages are discarded and not merely delayed.
    MessageBlockCount = 0;
    DispatchPostedGUIMessages();
    EXPECT_THAT(right.heard, IsEmpty());
}
