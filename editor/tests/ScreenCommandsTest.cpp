#include "editor/menus/MenuCommand.h"
#include "editor/menus/TitleBar.h"
#include "editor/tests/EditorTest.h"
#include "engine/display/Bitmap.h"
#include "tests/support/StandIns.h"

namespace ambrel {
namespace {

class ScreenCommandsTest : public EditorTest {
protected:
    ScreenCommandsTest() { Start(); }

    /// The bars cover the upper left corner, and nothing else does.
    void ExpectNoBarsOn(const std::string& file) {
        Bitmap picture;
        ASSERT_TRUE(picture.Load(folder + WString(file), true));
        EXPECT_EQ(picture.GetWidth(), vscreen.GetScreenWidth());
        EXPECT_EQ(picture.GetPixel(20, 15), picture.GetPixel(20, 15 + 8 * 30));
        EXPECT_TRUE(editor().titleBar->IsVisible());
    }
};

TEST_F(ScreenCommandsTest, TheScreenIsSavedWithoutTheBars) {
    constexpr int png = 2;
    desktop.fileAnswers.push_back({{native + "/shot"}, png});
    RunCommand(editor(), MenuCommand::DumpToFile);
    Pass();
    ExpectNoBarsOn("shot.png");
}

TEST_F(ScreenCommandsTest, TheScreenIsPrintedWithoutBarsAndQuestions) {
    const StandIns printing(native + "/bin");
    printing.Add("lpstat", "echo office");
    printing.Add("lp", "for file; do :; done; cp \"$file\" " + native + "/printed.png");
    RunCommand(editor(), MenuCommand::DumpToPrinter);
    desktop.Script(platform::Event::Text(platform::key::Enter)); // the first printer
    Pass();
    ExpectNoBarsOn("printed.png");
}

} // namespace
} // namespace ambrel
