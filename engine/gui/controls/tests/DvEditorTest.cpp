/*
 * Checks that the settings window can be open only once and comes back with the position and size
 * it had when it was closed. The fixture gives each test process its own configuration folder and
 * removes it at the end.
 */
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/requesters/DvEditorWindow.h"
#include "engine/host/settings/Registry.h"

#include <filesystem>

using namespace ambrel;

namespace {

class DvEditorTest : public GuiTest {
protected:
    DvEditorTest() {
        setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
        MakeRegistryRoot(MakerKey);
    }
    ~DvEditorTest() override {
        DvEditorWindow::Close();
        unsetenv("XDG_CONFIG_HOME");
        std::filesystem::remove_all(folder);
    }
    /// Returns the settings window, or null if it is closed.
    GObject* Find() const {
        // A window that still exists but is hidden counts as closed.
        for (GObject* object : screen->GetChildren())
            if (dynamic_cast<DvEditorWindow*>(object) && object->IsVisible()) return object;
        return nullptr;
    }

    const std::string folder =
        std::filesystem::temp_directory_path() / ("ambrel-dv-" + std::to_string(getpid()));
};

} // namespace

TEST_F(DvEditorTest, OneWindowStandsWhereItStoodLast) {
    DvEditorWindow::Open();
    Settle();
    ASSERT_TRUE(Find());
    EXPECT_THROW(DvEditorWindow::Open(), dvException);
    // The values are x, y, width and height, so the click below lands at (513, 55), near the upper
    // right corner.
    Find()->Resize({30, 40, 500, 300});
    Settle();
    // The close button.
    Click(30 + 500 - 17, 40 + 15);
    Settle();
    EXPECT_FALSE(Find());

    DvEditorWindow::Open();
    EXPECT_EQ(Find()->GetX(), 30);
    EXPECT_EQ(Find()->GetY(), 40);
    EXPECT_EQ(Find()->GetWidth(), 500);
    EXPECT_EQ(Find()->GetHeight(), 300);
}
