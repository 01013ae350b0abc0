#include "engine/gui/controls/menus/TextMenu.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

class TextMenus : public GuiTest {
protected:
    ~TextMenus() override {
        CloseTextMenu();
        TextObject::SetContextMenu(nullptr);
    }
};

TEST_F(TextMenus, TheMenuActsOnTheSelection) {
    TextObject::SetContextMenu(OpenTextContextMenu);
    const auto field =
        NewObject<TextObject>(nullptr, {tag::X(10), tag::Y(10), tag::Width(120), tag::Height(24),
                                        tag::Text("some text"), TextObject::Editable(true)});
    Settle();
    Click(20, 20);
    const std::vector<Event> choices[] = {
        {Event::Text(u't')},
        {Event::Pointer(EventKind::PointerMove, {60, 34}),
         Event::Pointer(EventKind::PointerDown, {60, 34}, platform::PointerButton::Left),
         Event::Pointer(EventKind::PointerUp, {60, 34}, platform::PointerButton::Left)}};
    for (const std::vector<Event>& choice : choices) {
        field->SetTextString("some text");
        field->SelectAll();
        desktop.clipboardText.clear();
        // The menu opens when the button is released and waits for events, so they must already be in the
        // queue.
        desktop.Script({Event::Pointer(EventKind::PointerMove, {20, 20}),
                        Event::Pointer(EventKind::PointerDown, {20, 20}, platform::PointerButton::Right),
                        Event::Pointer(EventKind::PointerUp, {20, 20}, platform::PointerButton::Right)});
        desktop.Script(choice);
        Settle();
        EXPECT_EQ(desktop.clipboardText, "some text");
        EXPECT_EQ(field->GetText(), WString());
        EXPECT_TRUE(field->IsEditing());
    }
}

} // namespace ambrel
