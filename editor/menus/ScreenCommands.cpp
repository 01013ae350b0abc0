#include "editor/menus/ScreenCommands.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ViewSwitches.h"
#include "editor/shell/Desk.h"
#include "engine/display/Bitmap.h"
#include "engine/display/PictureFilters.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/ScreenPrinting.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/gui/controls/ToolTips.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/host/Files.h"

#include <optional>
#include <utility>

namespace ambrel {

namespace {

/// Leaves nothing but the author's work on the screen.
class BareScreen {
public:
    explicit BareScreen(Editor& editor) : editor_(editor) {
        editor_.desk->HideGUI();
        VeltroGUI::HideToolTip();
        editor_.view->SetShowScrollers(false);
        vscreen.Draw();
    }
    ~BareScreen() {
        editor_.desk->ReshowGUI();
        ApplySwitches(editor_);
    }
    BareScreen(const BareScreen&) = delete;
    BareScreen& operator=(const BareScreen&) = delete;

private:
    Editor& editor_;
    HiddenPointer pointer_;
};

/// Saves the ink of the ground around the thumbnails.
class WhiteGround {
public:
    WhiteGround()
        : backdrop_(std::exchange(ShowBackdrop, false)), colour_(vscreen.GetScreen()->GetBackgroundColour()) {
        vscreen.GetScreen()->SetBackgroundColour(Colour(255, 255, 255));
    }
    ~WhiteGround() {
        ShowBackdrop = backdrop_;
        vscreen.GetScreen()->SetBackgroundColour(colour_);
    }
    WhiteGround(const WhiteGround&) = delete;
    WhiteGround& operator=(const WhiteGround&) = delete;

private:
    bool backdrop_;
    Colour colour_;
};

} // namespace

void CopyScreenToFile(Editor& editor) {
    const WString name = AskForPictureName();
    if (name.IsEmpty()) return;
    FileCommands::Write(name, [&] {
        const BareScreen bare(editor);
        vscreen.GetScreenBitmap()->Write(name);
    });
}

void CopyScreenToPrinter(Editor& editor) {
    const std::vector<std::string> printers = FindPrinters();
    if (printers.empty()) {
        PostNotification(
            {.message = "Failed to Find a Printer.\n\nPlease Configure your printer and try again",
             .buttons = "Ok",
             .title = "Printer Error"});
        return;
    }
    const std::string printer = ChoosePrinter(printers, true);
    if (printer.empty()) return;
    const BareScreen bare(editor);
    std::optional<WhiteGround> white;
    if (editor.viewMode == ViewMode::Storyboard) white.emplace();
    if (!PrintMainScreen(printer))
        PostNotification(
            {.message = "The screen could not be printed.", .buttons = "Ok", .title = "Printer Error"});
}

} // namespace ambrel
