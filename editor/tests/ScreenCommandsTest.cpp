#include "editor/menus/MenuCommand.h"
#include "editor/menus/TitleBar.h"
#include "editor/tests/EditorTest.h"
#include "engine/display/Bitmap.h"

#include <filesystem>

namespace ambrel {
namespace {

class ScreenCommandsTest : public EditorTest {
protected:
    ScreenCommandsTest() { Start(); }

    /// Programs that stand in for the printing system.
    void InstallPrinter() {
        const auto install = [&](const std::string& name, const std::string& text) {
            Write("bin/" + name, "#!/bin/sh\n" + text);
            std::filesystem::permissions(native + "/bin/" + name, std::filesystem::perms::owner_all);
        };
        install("lpstat", "echo office\n");
        install("lp", "for file; do :; done; cp \"$file\" " + native + "/printed.png\n");
        setenv("PATH", (native + "/bin:" + path).c_str(), 1);
    }
    ~ScreenCommandsTest() override { setenv("PATH", path.c_str(), 1); }

    /// The bars cover the upper left corner, and nothing else does.
    void ExpectNoBarsOn(const std::string& file) {
        Bitmap picture;
        ASSERT_TRUE(picture.Load(folder + WString(file), true));
        EXPECT_EQ(picture.GetWidth(), vscreen.GetScreenWidth());
        EXPECT_EQ(picture.GetPixel(20, 15), picture.GetPixel(20, 15 + 8 * 30));
        EXPECT_TRUE(editor().titleBar->IsVisible());
    }

    const std::string path = getenv("PATH");
};

TEST_F(ScreenCommandsTest, TheScreenIsSavedWithoutTheBars) {
    constexpr int png = 2;
    desktop.fileAnswers.push_back({{native + "/shot"}, png});
    RunCommand(editor(), MenuCommand::DumpToFile);
    Pass();
    ExpectNoBarsOn("shot.png");
}

TEST_F(ScreenCommandsTest, TheScreenIsPrintedWithoutBarsAndQuestions) {
    InstallPrinter();
    RunCommand(editor(), MenuCommand::DumpToPrinter);
    desktop.Script(platform::Event::Text(platform::key::Enter)); // the first printer
    Pass();
    ExpectNoBarsOn("printed.png");
}

} // namespace
} // namespace ambrel
