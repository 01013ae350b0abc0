/*
 * Checks which functions given to Controls::On run when the user acts on a control, and which stay
 * silent. Note makes functions that append a name to a shared list, and Done hands that list over
 * and empties it, so each check sees only what happened since the one before.
 */
#include "engine/gui/controls/Controls.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/graphic/TextObject.h"

using namespace ambrel;

namespace {

class ControlsTest : public GuiTest {
protected:
    ControlsTest() { window.Create(screen, {tag::Width(640), tag::Height(480)}); }
    template <class Control>
    GuiPtr<Control> Make(double y, const TagList& more = {}) {
        return NewObject<Control>(&window,
                                  TagList{tag::X(100), tag::Y(y), tag::Width(60), tag::Height(20)}.Add(more));
    }
    // Keeps only the pointer, so the text must outlive the control; the tests pass string
    // literals.
    std::function<void()> Note(const char* what) {
        return [this, what] { done.push_back(what); };
    }
    std::vector<std::string> Done() { return std::exchange(done, {}); }
    void RightClick(int x, int y) {
        Play({Event::Pointer(EventKind::PointerDown, {x, y}, platform::PointerButton::Right),
              Event::Pointer(EventKind::PointerUp, {x, y}, platform::PointerButton::Right)});
    }
    using Names = std::vector<std::string>;

    TestBox window;
    // Read anew through the function below, so a test can change it after the controls are set up.
    bool mayAct = true;
    Controls controls{window, [this] { return mayAct; }};
    std::vector<std::string> done;
};

TEST_F(ControlsTest, CallTheFunctionForEachUserAction) {
    const auto plain = Make<ButtonObject>(100), both = Make<ButtonObject>(130);
    controls.On(plain, {.released = Note("plain")});
    controls.On(both, {.released = Note("left"), .rightReleased = Note("right")});
    Play({Event::Pointer(EventKind::PointerMove, {110, 110})});
    Click(110, 110);
    // This button has no function of its own for the right button, so both clicks run released.
    RightClick(110, 110);
    EXPECT_EQ(Done(), Names({"plain", "plain"}));
    Play({Event::Pointer(EventKind::PointerMove, {110, 140})});
    Click(110, 140);
    RightClick(110, 140);
    EXPECT_EQ(Done(), Names({"left", "right"}));
    mayAct = false;
    Click(110, 140);
    EXPECT_EQ(Done(), Names());
}

TEST_F(ControlsTest, ReportOnlyChangesByTheUser) {
    const auto spin = Make<SpinObject>(100);
    controls.On(spin, {.changed = Note("spin")});
    spin->SetValue(5);
    EXPECT_EQ(Done(), Names());
    // With 1 as the second argument the change counts as one by the user. The call above without
    // it reports nothing.
    spin->SetValue(7, 1);
    EXPECT_EQ(Done(), Names({"spin"}));

    const auto text = Make<TextObject>(130, {TextObject::Editable(true)});
    controls.On(text, {.changed = Note("kept"), .entered = Note("entered"), .takenBack = Note("taken back")});
    Click(110, 140);
    Play({Event::Text(u'a'), Event::Text(platform::key::Enter)});
    // Enter reports only entered, although the text was changed too.
    EXPECT_EQ(Done(), Names({"entered"}));
    text->EnterEditFocus();
    text->ExitEditFocus(true);
    text->EnterEditFocus();
    text->ExitEditFocus(true, true);
    EXPECT_EQ(Done(), Names({"kept", "taken back"}));
}

TEST_F(ControlsTest, MayBeReplacedInTheirOwnFunctions) {
    std::vector<GuiPtr<ButtonObject>> buttons;
    std::function<void()> more = [&] {
        done.push_back("made");
        // This lets go of the button whose function is just running. The new buttons stand in the
        // same place, so the next click meets one of them.
        buttons.clear();
        for (int i = 0; i < 20; ++i) {
            buttons.push_back(Make<ButtonObject>(100));
            controls.On(buttons.back(), {.released = more});
        }
    };
    more();
    Play({Event::Pointer(EventKind::PointerMove, {110, 110})});
    Click(110, 110);
    Settle();
    Click(110, 110);
    // One entry comes from the direct call and two from the clicks.
    EXPECT_EQ(Done(), Names({"made", "made", "made"}));
}

} // namespace
