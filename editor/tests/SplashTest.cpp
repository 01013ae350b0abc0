/*
 * Takes snapshots of the main window before the splash picture, after its first step and after its
 * second, and expects neighbouring ones to differ.
 */
#include "editor/shell/Splash.h"

#include "editor/tests/EditorTest.h"

namespace ambrel {
namespace {

TEST_F(EditorTest, ASplashPictureTellsHowFarTheEditorIs) {
    Start();
    const auto shown = [this] { return desktop.PictureOf(*desktop.MainWindow()); };
    const platform::Snapshot before = shown();
    Splash splash;
    splash.Step();
    const platform::Snapshot first = shown();
    EXPECT_NE(first, before);
    splash.Step();
    EXPECT_NE(shown(), first);
}

} // namespace
} // namespace ambrel
