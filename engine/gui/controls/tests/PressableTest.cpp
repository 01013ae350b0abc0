/*
 * Plays pointer events on buttons, check boxes, radio buttons and windows and checks their states,
 * their positions and the messages that their parent hears. The shared idea is that a press and
 * its release belong together: the tests end a press elsewhere, disable the control during it or
 * send it as a double click. Messages collect in the parent's heard list during a test, so the
 * expected counts depend on the order of the events and on where the list is cleared.
 */
#include "engine/display/Bank.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/RadioObject.h"
#include "engine/gui/controls/WindowObject.h"

using namespace ambrel;

namespace {

class PressableTest : public GuiTest {
protected:
    // The box gets a size but no position. The tests use the same numbers for places in the box
    // and for the pointer, so moving the box would make the pointer miss the controls.
    PressableTest() { parent.Create(screen, {tag::Width(640), tag::Height(480)}); }

    // Every control is 80 x 26. One at (100, 100) covers x 100 to 179 and y 100 to 125, so (120,
    // 110) hits it and (400, 400) does not.
    TagList Place(int x, int y) { return {tag::X(x), tag::Y(y), tag::Width(80), tag::Height(26)}; }
    void Pointer(EventKind kind, int x, int y) {
        Play({Event::Pointer(kind, {x, y}, platform::PointerButton::Left)});
    }
    // Counts over the whole list and does not tell senders apart. Without a clear() the number
    // includes what earlier steps of the test caused.
    int Count(int message) const {
        return static_cast<int>(std::count(parent.heard.begin(), parent.heard.end(), message));
    }

    TestBox parent;
};

TEST_F(PressableTest, AButtonReportsEveryReleaseOfAPress) {
    const auto button = NewObject<ButtonObject>(&parent, Place(100, 100));
    Pointer(EventKind::PointerMove, 120, 110);
    EXPECT_EQ(button->GetState(), STATE_HIGHLIGHTED);
    Pointer(EventKind::PointerDown, 120, 110);
    EXPECT_EQ(button->GetState(), STATE_SELECTED);
    EXPECT_EQ(Count(MSG_PRESSED), 1);
    Pointer(EventKind::PointerUp, 120, 110);
    EXPECT_EQ(Count(MSG_RELEASED), 1);

    // The second press ends outside the button. Its release must still be reported, which raises
    // the count from 1 to 2, but the button becomes normal instead of highlighted because the
    // pointer is elsewhere.
    Pointer(EventKind::PointerDown, 120, 110);
    Pointer(EventKind::PointerMove, 400, 400);
    Pointer(EventKind::PointerUp, 400, 400);
    EXPECT_EQ(Count(MSG_RELEASED), 2);
    EXPECT_EQ(button->GetState(), STATE_NORMAL);
}

TEST_F(PressableTest, AToggleStaysDown) {
    const auto button =
        NewObject<ButtonObject>(&parent, Place(100, 100).Add(ButtonObject::KindOf(ButtonObject::Toggle)));
    Pointer(EventKind::PointerMove, 120, 110);
    Click(120, 110);
    EXPECT_TRUE(button->IsToggled());
    // With the pointer gone, only the toggled state can keep the button selected. The plain button
    // above returns to normal here.
    Pointer(EventKind::PointerMove, 400, 400);
    EXPECT_EQ(button->GetState(), STATE_SELECTED);
    Pointer(EventKind::PointerMove, 120, 110);
    Click(120, 110);
    EXPECT_FALSE(button->IsToggled());
}

TEST_F(PressableTest, AReleaseBelongsToTheButtonThatWasPressed) {
    const auto pressed = NewObject<ButtonObject>(&parent, Place(100, 100));
    const auto other =
        NewObject<ButtonObject>(&parent, Place(100, 200).Add(ButtonObject::KindOf(ButtonObject::Toggle)));
    Pointer(EventKind::PointerMove, 120, 110);
    Pointer(EventKind::PointerDown, 120, 110);
    // The pointer is now over the toggle button, which covers y 200 to 225. It never got the
    // press, so the release must not switch it; the single message comes from the press on the
    // other button.
    Pointer(EventKind::PointerMove, 120, 210);
    Pointer(EventKind::PointerUp, 120, 210);
    EXPECT_FALSE(other->IsToggled());
    EXPECT_EQ(Count(MSG_RELEASED), 1);
}

TEST_F(PressableTest, AButtonForgetsThePressThatDisabledIt) {
    const auto button = NewObject<ButtonObject>(&parent, Place(100, 100));
    // Disables the button from within its own press message, so the release of the same click
    // finds it disabled.
    parent.onMessage = [&](int message) {
        if (message == MSG_PRESSED) button->Disable();
    };
    Pointer(EventKind::PointerMove, 120, 110);
    Click(120, 110);
    button->Enable();
    // If the button still remembered the first press after Enable(), it would report this release
    // although the click is far away from it.
    Click(400, 400);
    EXPECT_EQ(Count(MSG_RELEASED), 0);
}

TEST_F(PressableTest, FastClicksAllCount) {
    const auto button = NewObject<ButtonObject>(&parent, Place(100, 100));
    const auto toggle =
        NewObject<ButtonObject>(&parent, Place(100, 200).Add(ButtonObject::KindOf(ButtonObject::Toggle)));
    const auto box = NewObject<CheckBoxObject>(&parent, Place(100, 300));
    for (const int y : {110, 210, 310}) {
        // Starting each control with an empty list makes 2 the right count for all three, instead
        // of 2, 4 and 6.
        parent.heard.clear();
        Pointer(EventKind::PointerMove, 120, y);
        Click(120, y);
        // The second press of a fast pair arrives as DoubleClick in place of PointerDown. A
        // control that ignored it would count one press instead of two, and the toggle and the
        // check box would stay on instead of returning to off.
        Pointer(EventKind::DoubleClick, 120, y);
        Pointer(EventKind::PointerUp, 120, y);
        EXPECT_EQ(Count(MSG_PRESSED), 2) << y;
        EXPECT_EQ(Count(MSG_RELEASED), 2) << y;
    }
    EXPECT_FALSE(toggle->IsToggled());
    EXPECT_EQ(box->GetCheckState(), 0);
}

TEST_F(PressableTest, ARadioButtonForgetsAPressThatEndedElsewhere) {
    const auto first = NewObject<RadioObject>(&parent, Place(100, 100));
    const auto second =
        NewObject<RadioObject>(&parent, Place(100, 200).Add(RadioObject::NextInGroup(first.get())));
    Pointer(EventKind::PointerMove, 110, 210);
    Pointer(EventKind::PointerDown, 110, 210);
    Pointer(EventKind::PointerMove, 400, 400);
    Pointer(EventKind::PointerUp, 400, 400);
    EXPECT_FALSE(second->IsSelected());
    // Drops the messages of the abandoned press, so that the count below belongs to the second
    // click alone.
    parent.heard.clear();
    Pointer(EventKind::PointerMove, 110, 210);
    Click(110, 210);
    EXPECT_EQ(Count(MSG_PRESSED), 1);
    EXPECT_TRUE(second->IsSelected());
    EXPECT_FALSE(first->IsSelected());
}

TEST_F(PressableTest, ACheckBoxFadesAndLeavesRoomAroundIt) {
    auto cell = std::make_shared<Bitmap>();
    cell->Create({.width = 14, .height = 14});
    for (const Rect& border : {Rect(0, 0, 11, 1), Rect(0, 0, 1, 11)})
        cell->FillRect(border, Colour(255, 0, 0));
    // Inside the red lines the picture is 10 x 10: columns 1 to 5 are green, columns 6 to 10 have
    // the source key colour.
    cell->FillRect(Rect(1, 1, 5, 10), Colour(0, 255, 0));
    cell->FillRect(Rect(6, 1, 5, 10), TransparentControlColour);
    Bank bank;
    bank.SetBitmap(cell);
    // The check box lies directly on the screen. A visible parent box of 640 x 480 would cover the
    // red background that the test looks for.
    parent.Hide();
    screen->SetBackgroundColour(Colour(255, 0, 0));
    for (const int alpha : {0, 128}) {
        const auto box = NewObject<CheckBoxObject>(
            screen, Place(100, 100)
                        .Add(tag::PictureOptionsForStates(&bank, {0, 0}))
                        .Add({tag::SourceKey(TransparentControlColour), tag::UseSourceKey(true),
                              tag::AlwaysRedraw(false), tag::Alpha(alpha)}));
        Settle();
        // Takes the green byte of the pixel. The red background adds no green, so an alpha of 128
        // leaves about 128 of 255. An alpha of 0 is expected to give the full 255, that is, no
        // fading.
        EXPECT_NEAR(PixelAt(115, 113) >> 8 & 0xFF, alpha ? alpha : 255, 2);
        EXPECT_EQ(PixelAt(165, 113) & 0xFFFFFF, 0xFF0000u)
            << "the background is visible beside the check box";
    }
}

TEST_F(PressableTest, ACheckBoxChangesBeforeItTells) {
    const auto box = NewObject<CheckBoxObject>(&parent, Place(100, 100));
    std::vector<int> states;
    // Reads the state while the message is being handled. If the box told its parent before it
    // changed, the list would be 0, 1 instead of 1, 0.
    parent.onMessage = [&](int message) {
        if (message == MSG_RELEASED) states.push_back(box->GetCheckState());
    };
    Pointer(EventKind::PointerMove, 120, 110);
    Click(120, 110);
    Click(120, 110);
    EXPECT_EQ(states, std::vector<int>({1, 0}));
}

TEST_F(PressableTest, HighlightingEndsWhenADesktopDialogOpens) {
    const auto button = NewObject<ButtonObject>(&parent, Place(100, 100));
    const auto box = NewObject<CheckBoxObject>(&parent, Place(100, 200));
    const auto radio = NewObject<RadioObject>(&parent, Place(100, 300));
    // The three pointers have different types, and a braced list in a loop needs a single one,
    // hence the casts.
    for (WindowBaseObject* each :
         {static_cast<WindowBaseObject*>(button.get()), static_cast<WindowBaseObject*>(box.get()),
          static_cast<WindowBaseObject*>(radio.get())}) {
        Pointer(EventKind::PointerMove, 110, static_cast<int>(each->GetY()) + 10);
        EXPECT_EQ(each->GetState(), STATE_HIGHLIGHTED);
        // Tracking restarts while the control is highlighted, and the pointer then leaves while
        // the control is hidden. It must not come back with its old highlighting.
        StopMouseOverTracking();
        StartMouseOverTracking();
        each->Hide(); // simulates that choosing an entry closes the bar
        Pointer(EventKind::PointerMove, 400, 400);
        each->Show();
        EXPECT_EQ(each->GetState(), STATE_NORMAL) << each->GetY();
    }
}

TEST_F(PressableTest, AWindowFollowsTheMouseAndComesToTheFront) {
    std::vector<GuiPtr<WindowObject>> windows;
    for (int i = 0; i < 3; ++i) {
        windows.push_back(NewObject<WindowObject>(
            &parent, {tag::X(50 * i), tag::Y(50), tag::Width(200), tag::Height(100), tag::Z(22 + 2 * i)}));
    }
    // The depths start as 22, 24 and 26. The first window takes the highest, and the others each
    // move down one place, so the same three values stay in use.
    windows[0]->MoveWindowToFront();
    EXPECT_EQ(windows[0]->GetZ(), 26);
    EXPECT_EQ(windows[1]->GetZ(), 22);
    EXPECT_EQ(windows[2]->GetZ(), 24);

    // This point lies in both the first and the second window, and the first is in front. Dragging
    // by (100, 20) takes it from (0, 50) to (100, 70).
    Pointer(EventKind::PointerMove, 60, 70);
    Pointer(EventKind::PointerDown, 60, 70);
    Pointer(EventKind::PointerMove, 160, 90);
    EXPECT_EQ(windows[0]->GetX(), 100);
    EXPECT_EQ(windows[0]->GetY(), 70);
    Pointer(EventKind::PointerUp, 160, 90);
    Pointer(EventKind::PointerMove, 300, 300);
    EXPECT_EQ(windows[0]->GetX(), 100);

    Pointer(EventKind::PointerMove, 160, 90);
    Click(160, 90);
    // A double click must start a drag like a plain press: 10 pixels to the right take X from 100
    // to 110.
    Pointer(EventKind::DoubleClick, 160, 90);
    Pointer(EventKind::PointerMove, 170, 90);
    Pointer(EventKind::PointerUp, 170, 90);
    EXPECT_EQ(windows[0]->GetX(), 110);
}

} // namespace
