#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/LoadProgress.h"
#include "engine/gui/controls/LongWork.h"
#include "engine/gui/controls/ProgressBarObject.h"

using namespace ambrel;

namespace {

class ProgressTest : public GuiTest {
protected:
    static int FilledColumns(const ProgressBarObject& bar) {
        Bitmap& bitmap = *bar.GetBitmap();
        const BitmapLock lock(bitmap, true);
        const uint32_t empty = bitmap.ColourToPixel(bar.FindFX(STATE_NORMAL)->GetBackColour());
        int filled = 0;
        for (int x = 4; x < bitmap.GetWidth() - 4; ++x) filled += bitmap.GetPixel(x, 10) != empty;
        return filled;
    }
};

TEST_F(ProgressTest, TheBarNeverLeavesItsFrame) {
    const auto bar = NewObject<ProgressBarObject>(screen, {tag::Width(208), tag::Height(20)});
    const std::pair<float, int> cases[] = {{-5, 0}, {0, 0}, {50.5f, 100}, {101, 200}, {500, 200}};
    for (const auto& [value, columns] : cases) {
        bar->value = value;
        bar->Update();
        bar->Draw();
        EXPECT_EQ(FilledColumns(*bar), columns) << value;
    }
}

TEST_F(ProgressTest, OnlyItsButtonCancels) {
    const auto bar = NewObject<ProgressBarObject>(
        screen, {tag::Width(230), tag::Height(60), ProgressBarObject::Window(true)});
    Click(30, 25);
    EXPECT_FALSE(bar->WasCancelled());
    Play({Event::Pointer(EventKind::PointerMove, {180, 48})});
    Click(180, 48);
    EXPECT_TRUE(bar->WasCancelled());
}

TEST_F(ProgressTest, LongWorkHearsCancelWhoeverPutUpTheWaitPointer) {
    SetHostProfile(EditorProfile);
    const WaitCursorGuard begun;
    LongWork work("Counting", 10);
    clock.Advance(std::chrono::seconds(1));
    ASSERT_TRUE(work.Step());
    desktop.Script({Event::Pointer(EventKind::PointerDown, {395, 258}, platform::PointerButton::Left)});
    clock.Advance(std::chrono::seconds(1));
    EXPECT_FALSE(work.Step());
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
        // A short load needs no bar.
        if (scene == 5) {
            EXPECT_EQ(PixelAt(230, 240), ground);
        }
    }
    EXPECT_NE(PixelAt(230, 240), ground);
    ShowLoadProgress(100, 100);
    Settle();
    EXPECT_EQ(PixelAt(230, 240), ground);
}

} // namespace
