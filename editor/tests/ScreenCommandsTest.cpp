#include "editor/menus/MenuCommand.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ViewSwitches.h"
#include "editor/scene/SceneActors.h"
#include "editor/tests/EditorTest.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/presentation/Vision.h"
#include "tests/support/FakePrograms.h"
#include "tests/support/Sounds.h"

#include <fstream>
#include <gmock/gmock.h>
#include <set>

namespace ambrel {
namespace {

class ScreenCommandsTest : public EditorTest {
protected:
    ScreenCommandsTest() { Start(); }

    /// Checks that the picture contains the canvas with the selected actor, but no bars, grid or frames.
    void ExpectCanvasOn(const std::string& file) {
        Bitmap picture;
        ASSERT_TRUE(picture.Load(folder + WString(file), true));
        ASSERT_EQ(picture.GetWidth(), editor().presentation->properties.canvasWidth);
        ASSERT_EQ(picture.GetHeight(), editor().presentation->properties.canvasHeight);
        const BitmapLock lock(picture);
        std::set<uint32_t> colours;
        for (int y = 0; y < picture.GetHeight(); ++y)
            for (int x = 0; x < picture.GetWidth(); ++x) colours.insert(picture.GetPixel(x, y));
        EXPECT_THAT(colours, testing::ElementsAre(0x0000FFu, 0x00FF00u));
        EXPECT_TRUE(editor().titleBar->IsVisible());
    }
    void ShowGreenPictureOnBlue() {
        Bitmap green;
        green.Create({.width = 40, .height = 30, .depth = 24});
        green.FillRect({0, 0, 40, 30}, Colour(0, 255, 0));
        WString name = folder + "green.png";
        ASSERT_TRUE(green.Save(name));
        EditNewScene(u"A").backgroundColour = Colour(0, 0, 255);
        vscreen.GetScreen()->SetBackgroundColour(Colour(0, 0, 255));
        editor().actors->AddActor(ActorTypeCode::Image, name);
        const std::vector<uint8_t> music = fixture::Wave(1);
        std::ofstream(native + "/music.wav", std::ios::binary)
            .write(reinterpret_cast<const char*>(music.data()), static_cast<std::streamsize>(music.size()));
        editor().actors->AddActor(ActorTypeCode::Media, folder + "music.wav");
        editor().prefs.showGrid = true;
        ApplyViewSettings(editor());
        Pass();
    }
};

TEST_F(ScreenCommandsTest, TheCanvasAloneIsSaved) {
    ShowGreenPictureOnBlue();
    constexpr int png = 0;
    desktop.fileAnswers.push_back({{native + "/shot"}, png});
    QueueMenuCommand(editor(), MenuCommand::DumpToFile);
    Pass();
    ExpectCanvasOn("shot.png");
}

TEST_F(ScreenCommandsTest, TheCanvasAloneIsPrinted) {
    ShowGreenPictureOnBlue();
    const FakePrograms printing(native + "/bin");
    printing.Add("lpstat", "echo office");
    printing.Add("lp", "for file; do :; done; cp \"$file\" " + native + "/printed.png");
    QueueMenuCommand(editor(), MenuCommand::DumpToPrinter);
    // Chooses the first printer.
    desktop.Script(platform::Event::Text(platform::key::Enter));
    Pass();
    ExpectCanvasOn("printed.png");
}

} // namespace
} // namespace ambrel
