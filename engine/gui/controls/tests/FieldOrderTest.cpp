/*
 * Checks the order in which Tab moves the caret between the fields of a window. The first test
 * goes through rows from top to bottom and from left to right, then round again, and backwards
 * while Shift is down. The second shows that a thin frame between fields keeps Tab on its own
 * side.
 */
#include "engine/gui/controls/FieldOrder.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/controls/WindowObject.h"

using namespace ambrel;

namespace {

using FieldOrderTest = GuiTest;

TEST_F(FieldOrderTest, TabGoesThroughTheRowsOfAWindowAndRoundAgain) {
    const auto window = NewObject<WindowObject>(screen, {tag::Width(600), tag::Height(300)});
    const auto place = [](double x, double y) {
        return TagList{tag::X(x), tag::Y(y), tag::Width(100), tag::Height(20)};
    };
    // The fields are created in another order than Tab visits them, so only their positions can
    // give the expected result.
    const auto last = NewObject<SpinObject>(window.get(), place(20, 100));
    const auto second = NewObject<TextObject>(window.get(), place(200, 50).Add(TextObject::Editable(true)));
    // The text field of this control is inside a frame.
    const auto first = NewObject<ComboObject>(window.get(), place(20, 50));
    // Neither this control, which takes no typed text, nor the disabled one may get the caret. If
    // Tab stopped there, edited would return -1.
    const auto chosen =
        NewObject<ComboObject>(window.get(), place(350, 50).Add(ComboObject::Editable(false)));
    const auto disabled = NewObject<SpinObject>(window.get(), place(200, 100));
    disabled->Disable();

    const auto edited = [&] {
        const GObject* fields[] = {first.get(), second.get(), last.get()};
        for (int i = 0; i < 3; ++i) {
            // A field may be edited itself or through a direct child, as with the combo control.
            const bool own = fields[i]->IsEditing();
            if (own || std::ranges::any_of(fields[i]->GetChildren(), &GObject::IsEditing)) return i;
        }
        return -1;
    };
    // With no current field, the caret goes to the first one, index 0. The first Tab therefore
    // leads to 1.
    MoveCaretToNextField(*window, nullptr, false);
    const auto press = [&](int count) {
        std::vector<int> visited;
        for (int i = 0; i < count; ++i) {
            Play({Event::Text(platform::key::Tab)});
            visited.push_back(edited());
        }
        return visited;
    };
    EXPECT_THAT(press(4), testing::ElementsAre(1, 2, 0, 1));
    // The caret is in field 1 here, so going back visits 0, then 2 by wrapping round, then 1.
    desktop.SetKeyDown(platform::key::Shift, true);
    EXPECT_THAT(press(3), testing::ElementsAre(0, 2, 1));
}

TEST_F(FieldOrderTest, TabStaysBetweenTheLinesOfAPanel) {
    const auto window = NewObject<WindowObject>(screen, {tag::Width(600), tag::Height(300)});
    const auto field = [&window](double x, double y) {
        return NewObject<TextObject>(window.get(), {tag::X(x), tag::Y(y), tag::Width(100), tag::Height(20),
                                                    TextObject::Editable(true)});
    };
    // By rows alone, left at (20, 100) would follow upper. The line at x 150 separates it from the
    // other two, so lower is next.
    const auto left = field(20, 100), upper = field(200, 50), lower = field(200, 100);
    const auto line = NewObject<FrameObject>(
        window.get(), {tag::X(150), tag::Y(40), tag::Width(2), tag::Height(100), tag::Dead(true)});
    upper->BeginTyping();
    Play({Event::Text(platform::key::Tab)});
    EXPECT_TRUE(lower->IsEditing());
}

} // namespace
