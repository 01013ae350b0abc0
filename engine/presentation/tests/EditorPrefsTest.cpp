#include "engine/presentation/EditorPrefs.h"

#include "engine/gui/base/tests/GuiTest.h"

using namespace ambrel;

namespace {

class EditorPrefsTest : public GuiTest {
protected:
    ~EditorPrefsTest() override { Preferences().RemoveSettings(); }
};

} // namespace

TEST_F(EditorPrefsTest, ComeBackAsTheyWereWritten) {
    EditorPrefs written;
    written.Read();
    EXPECT_EQ(written.mouseAlphaValue, 255);
    EXPECT_EQ(written.colourDepth, screen->Settings().depth) << "the colour depth of the open screen";
    EXPECT_EQ(written.screenWidth, 0) << "no screen width was chosen";
    written.undoLimit = 5;
    written.screenWidth = 1024;
    written.colourDepth = 32;
    written.showGrid = false;
    written.menuAlphaValue = 0;
    written.Write();
    EditorPrefs read;
    read.Read();
    EXPECT_EQ(read, written);
}

TEST_F(EditorPrefsTest, NothingBecomesInvisible) {
    Preferences().SetItemInt("Editor", "MouseAlphaValue", 30);
    EditorPrefs prefs;
    prefs.Read();
    EXPECT_EQ(prefs.mouseAlphaValue, 60);
}
