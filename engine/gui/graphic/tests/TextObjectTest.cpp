#include "engine/gui/base/KeyFocus.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/graphic/CursorObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

namespace key = platform::key;

class TextObjectTest : public GuiTest {
protected:
    TextObjectTest() : box(Colour(31, 59, 106)) {
        box.Create(nullptr, {tag::X(0), tag::Y(0), tag::Width(640), tag::Height(480)});
    }
    ~TextObjectTest() override {
        text.reset();
        CursorObject::Shared()->Uninitialise();
    }

    TextObject& Make(const TagList& tags) {
        TagList all{tag::X(10), tag::Y(10)};
        text = NewObject<TextObject>(&box, all.Add(tags));
        Settle();
        box.heard.clear();
        return *text;
    }
    TextObject& MakeField(const char* content, const TagList& tags = {}) {
        TagList all{tag::Text(content), tag::Width(200), tag::Height(24), TextObject::Editable(true)};
        TextObject& field = Make(all.Add(tags));
        Click(15, 20);
        Press(key::Home);
        box.heard.clear();
        return field;
    }

    void Press(int number, std::initializer_list<int> held = {}) {
        for (int other : held) desktop.SetKeyDown(other, true);
        Play({Event::Key(EventKind::KeyDown, number), Event::Key(EventKind::KeyUp, number)});
        for (int other : held) desktop.SetKeyDown(other, false);
    }
    void Type(std::u16string_view characters, std::initializer_list<int> held = {}) {
        for (int other : held) desktop.SetKeyDown(other, true);
        for (char16_t character : characters) Play({Event::Text(character)});
        for (int other : held) desktop.SetKeyDown(other, false);
    }
    int Heard(int message) { return int(std::count(box.heard.begin(), box.heard.end(), message)); }

    TestBox box;
    GuiPtr<TextObject> text;
};

TEST_F(TextObjectTest, AClickStartsEditingAndAClickElsewhereEndsIt) {
    TextObject& field = Make({tag::Text("Name"), tag::Width(100), tag::Height(24), TextObject::Editable(true)});
    Click(15, 20);
    EXPECT_TRUE(field.IsEditing());
    EXPECT_EQ(GetKeyboardFocus(), &field);
    EXPECT_TRUE(CursorObject::Shared()->IsAttachedTo(&field));
    Type(u"é\xD834\xDD1E");
    EXPECT_EQ(field.GetText().Length(), 7u);
    Click(400, 300);
    EXPECT_FALSE(field.IsEditing());
    EXPECT_EQ(Heard(MSG_TEXTCHANGED), 1);
    EXPECT_FALSE(CursorObject::Shared()->IsVisible());
}

} // namespace ambrel
