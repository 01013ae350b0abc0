/*
 * Checks how progress is drawn, cancelled and shown during loading. The bar's fill is measured in
 * its bitmap, while LongWork and ShowLoadProgress run against a test clock that moves only when it
 * is advanced, so the order of advancing, scripting events and calling a step decides what they
 * see.
 */
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "engine/gui/controls/requesters/LoadProgress.h"
#include "engine/gui/controls/requesters/LongWork.h"

using namespace ambrel;

namespace {

class ProgressTest : public GuiTest {
protected:
    // Counts the filled pixels of row 10 and leaves out 4 columns at each side. A bar 208 wide
    // therefore has 200 columns to fill.
    static int FilledColumns(const ProgressBarObject& bar) {
        Bitmap& bitmap = *bar.GetBitmap();
        const BitmapLock lock(bitmap);
        const uint32_t empty = bitmap.ColourToPixel(bar.FindFX(STATE_NORMAL)->GetBackColour());
        int filled = 0;
        for (int x = 4; x < bitmap.GetWidth() - 4; ++x) filled += bitmap.GetPixel(x, 10) != empty;
        return filled;
    }
};

TEST_F(ProgressTest, TheBarNeverLeavesItsFrame) {
    const auto bar = NewObject<ProgressBarObject>(screen, {tag::Width(208), tag::Height(20)});
    // Half of 101 fills half of the columns. Values below 0 fill none, and 500 fills no more than
    // 101 does.
    const std::pair<float, int> cases[] = {{-5, 0}, {0, 0}, {50.5f, 100}, {101, 200}, {500, 200}};
    for (const auto& [value, columns] : cases) {
        bar->value = value;
        bar->Update();
        bar->Draw();
        EXPECT_EQ(FilledColumns(*bar), columns) << value;
    }
}

TEST_F(ProgressTest, ItsButtonCancels) {
    const auto bar = NewObject<ProgressBarObject>(
        screen, {tag::Width(230), tag::Height(60), ProgressBarObject::Window(true)});
    Click(30, 25);
    EXPECT_FALSE(bar->WasCancelPressed());
    Play({Event::Pointer(EventKind::PointerMove, {180, 48})});
    Click(180, 48);
    EXPECT_TRUE(bar->WasCancelPressed());
    // Asking consumes the press, so a caller must keep the first result.
    EXPECT_FALSE(bar->WasCancelPressed());
}

/// The mouse pointer shows during this test that the program is busy.
TEST_F(ProgressTest, LongWorkAsksBeforeItEnds) {
    SetHostProfile(EditorProfile);
    guiSettings.attended = true;
    const WaitCursorGuard begun;
    LongWork work("Counting", 10);
    clock.Advance(std::chrono::seconds(1));
    ASSERT_TRUE(work.Step());
    const auto press = Event::Pointer(EventKind::PointerDown, {395, 258}, platform::PointerButton::Left);
    const auto escape = Event::Key(EventKind::KeyUp, platform::key::Escape);
    // All cases use the same work, so the one that ends it has to come last.
    const struct {
        Event cancel;
        char16_t answer;
        bool goesOn;
    } cases[] = {{press, u'g', true}, {escape, u'g', true}, {escape, u's', false}};
    for (const auto& [cancel, answer, goesOn] : cases) {
        desktop.Script(cancel);
        clock.Advance(std::chrono::seconds(1));
        // The cancelling event is there at once, the answer a second later, so that it reaches the
        // question that the first event opens.
        desktop.ScriptAt(clock.Now() + std::chrono::seconds(1), Event::Text(answer));
        EXPECT_EQ(work.Step(), goesOn);
    }
}

TEST_F(ProgressTest, LoadingShowsItselfWithoutTheMainLoop) {
    TestBox view;
    view.Create(screen, {tag::Width(640), tag::Height(480)});
    AppActive = true;
    Settle();
    const uint32_t ground = PixelAt(230, 240);
    for (int scene = 0; scene < 100; ++scene) {
        ShowLoadProgress(scene, 100);
        clock.Advance(std::chrono::milliseconds(5));
        // No progress bar is shown while loading takes only a short time.
        if (scene == 5) {
            EXPECT_EQ(PixelAt(230, 240), ground);
        }
    }
    // There was no Settle() since the loop began, so the bar must have been drawn by
    // ShowLoadProgress itself.
    EXPECT_NE(PixelAt(230, 240), ground);
    // Reaching the total removes the bar, and the old pixel returns.
    ShowLoadProgress(100, 100);
    Settle();
    EXPECT_EQ(PixelAt(230, 240), ground);
}

} // namespace
