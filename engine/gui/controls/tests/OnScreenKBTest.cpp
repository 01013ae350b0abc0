/*
 * Clicks the keys of the on-screen keyboard and checks what arrives, either in a text field that
 * is being edited or at a box registered as key handler. The tests find a key by its plain
 * character in keyboard::Keys and turn its place in that table into a point on the screen. They
 * cover caps lock, a press that ends on another key, and the scaling of the keyboard on canvases
 * of different sizes.
 */
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/graphic/TextObject.h"

using namespace ambrel;

namespace {

class OnScreenKBTest : public GuiTest {
protected:
    OnScreenKBTest() {
        keyboard.Create(screen);
        keyboard.Show();
    }
    /// Returns the centre of the key that types this character.
    platform::Point KeyAt(char16_t character) {
        for (const KeyboardKey& key : keyboard::Keys) {
            if (key.plain != character) continue;
            return {static_cast<int>(keyboard.GetX()) + key.x + key.width / 2,
                    static_cast<int>(keyboard.GetY()) + key.y + key.height / 2};
        }
        return {};
    }
    void Pointer(EventKind kind, char16_t key) {
        Play({Event::Pointer(kind, KeyAt(key), platform::PointerButton::Left)});
    }
    void Type(std::u16string_view keys) {
        for (const char16_t key : keys) Click(KeyAt(key).x, KeyAt(key).y);
    }

    OnScreenKBObject keyboard;
};

TEST_F(OnScreenKBTest, TypesIntoTheTextThatIsBeingEdited) {
    const auto field = NewObject<TextObject>(
        screen, {tag::X(10), tag::Y(10), tag::Width(200), tag::Height(20), TextObject::Editable(true)});
    field->EnterEditFocus();
    // The literal is split because a hex escape takes in as many hex digits as follow: \x01a5
    // would be a single character. The \x01 stands for the caps lock key.
    Type(u"all \x01"
         u"a5");
    EXPECT_TRUE(keyboard.IsCapsLocked());
    // Switches caps lock off, types z and deletes it with the backspace key. With caps lock on, a
    // and 5 had become A and %, so "all A%" remains.
    Type(u"\x01z\x08");
    EXPECT_EQ(field->GetText(), u"all A%");
    EXPECT_TRUE(field->IsEditing());
}

TEST_F(OnScreenKBTest, TheReleaseBelongsToTheKeyUnderTheMouse) {
    TestBox box;
    box.Create(screen, {tag::Width(10), tag::Height(10)});
    AddKeyHandler(&box);
    std::vector<std::pair<int, MessParam>> keys;
    box.onMessage = [&](int message) { keys.push_back({message, box.last[0]}); };
    Pointer(EventKind::PointerDown, u'a');
    Pointer(EventKind::PointerMove, u's');
    Pointer(EventKind::PointerUp, u's');
    // The release reports the key under the pointer, not the one that was pressed. Other messages
    // may come in between, so the list is not compared exactly.
    EXPECT_THAT(keys, testing::IsSupersetOf({std::pair<int, MessParam>{MSG_CHARKEYDOWN, 'a'},
                                             std::pair<int, MessParam>{MSG_CHARKEYUP, 's'}}));
}

TEST_F(OnScreenKBTest, EachKeyReactsWhereItIsDrawnOnAnyCanvas) {
    TestBox box;
    box.Create(screen, {tag::Width(10), tag::Height(10)});
    AddKeyHandler(&box);
    std::u16string typed;
    box.onMessage = [&](int message) {
        // Only presses are collected, so each click counts once.
        if (message == MSG_CHARKEYDOWN) typed += static_cast<char16_t>(box.last[0]);
    };
    // The scales match the smaller of width / 800 and height / 600 after zooming, but at least 1:
    // for 1920 by 1080 that is 1080 / 600 = 1.8. The last canvas is too narrow for scale 1, so
    // there the keyboard fills the width.
    const struct {
        int width, height;
        double zoom, scale;
    } canvases[] = {
        {800, 600, 1, 1},      {1920, 1080, 1, 1.8}, {3840, 2160, 0.5, 1.8},
        {1080, 1920, 1, 1.35}, {640, 480, 1, 1},     {480, 800, 1, 480.0 / keyboard::Width},
    };
    for (const auto& [width, height, zoom, scale] : canvases) {
        SCOPED_TRACE(width);
        screen->Resize({0, 0, width * zoom, height * zoom});
        vscreen.canvasWidth = width, vscreen.canvasHeight = height;
        vscreen.scaleX = vscreen.scaleY = zoom;
        // Has to follow the changes above, since the size and place are worked out from the
        // canvas. At 1920 by 1080 the top edge is 1080 - 200 * 1.8 = 720.
        keyboard.MoveToCanvasBottom();
        EXPECT_EQ(keyboard.GetWidth(), std::round(keyboard::Width * scale));
        EXPECT_EQ(keyboard.GetY(), std::round(height * zoom - 200 * scale));
        for (const KeyboardKey& key : keyboard::Keys) {
            // This key types nothing and would change the characters of the keys after it.
            if (key.plain == keyboard::CapsLock) continue;
            typed.clear();
            const double left = keyboard.GetX() + key.x * scale, right = left + key.width * scale;
            const double top = keyboard.GetY() + key.y * scale, bottom = top + key.height * scale;
            // Clicks just inside the four corners of the key. Casting to int rounds down, which
            // still leaves each point on the key.
            for (const double x : {left + 1, right - 2})
                for (const double y : {top + 1, bottom - 2}) Click(static_cast<int>(x), static_cast<int>(y));
            // Between the keys
            for (const double x : {left - 2, right + 2})
                Click(static_cast<int>(x), static_cast<int>(top + 9));
            // Four corners give four characters. The two clicks beside the key must add none.
            EXPECT_EQ(typed, std::u16string(4, key.plain));
        }
    }
}

/// If no text is being edited, e.g. before the next question, the space bar of the on-screen keyboard must
/// not pause the presentation.
TEST_F(OnScreenKBTest, KeysNeverCountAsCommands) {
    TestBox box;
    box.Create(screen, {tag::Width(10), tag::Height(10)});
    AddKeyHandler(&box);
    bool isText = false;
    box.onMessage = [&](int message) {
        // Overwritten by each press, so in the end it describes the space, the last key typed.
        if (message == MSG_CHARKEYDOWN) isText = box.last[1] & KeyIsText;
    };
    Type(u"\x01 ");
    EXPECT_TRUE(isText);
    EXPECT_TRUE(keyboard.IsCapsLocked());
    keyboard.Hide();
    keyboard.Show();
    EXPECT_FALSE(keyboard.IsCapsLocked());
}

} // namespace
