#include "editor/menus/ScreenCommands.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/storyboard/ScenePicture.h"
#include "editor/shell/Desk.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/display/files/PictureFilters.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/ScreenPrinting.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ToolTips.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/presentation/Vision.h"

#include <functional>
#include <new>
#include <utility>

namespace ambrel {

namespace {

/// While this object exists, only the thumbnails of the storyboard are visible. The background is white to
/// save ink.
class BareStoryboard {
public:
    explicit BareStoryboard(Editor& editor)
        : editor_(editor), backdrop_(std::exchange(ShowBackdrop, false)),
          ground_(vscreen.GetScreen()->GetBackgroundColour()) {
        vscreen.GetScreen()->SetBackgroundColour(Colour(255, 255, 255));
        editor_.desk->HideGUI();
        VeltroGUI::HideToolTip();
        vscreen.Draw();
    }
    ~BareStoryboard() {
        ShowBackdrop = backdrop_;
        vscreen.GetScreen()->SetBackgroundColour(ground_);
        editor_.desk->ReshowGUI();
    }
    BareStoryboard(const BareStoryboard&) = delete;
    BareStoryboard& operator=(const BareStoryboard&) = delete;

private:
    Editor& editor_;
    const bool backdrop_;
    const Colour ground_;
    HiddenPointer pointer_;
};

/// Calls `use` with a picture of the canvas or the storyboard, without the editor's controls.
void TakePicture(Editor& editor, const std::function<void(const Bitmap& picture)>& use) {
    if (editor.viewMode == ViewMode::Storyboard || !editor.currentChapter) {
        const BareStoryboard bare(editor);
        return use(*vscreen.GetScreenBitmap());
    }
    const PresentationProperties& properties = editor.presentation->properties;
    Bitmap canvas;
    if (!canvas.Create({.width = properties.canvasWidth, .height = properties.canvasHeight}))
        throw std::bad_alloc();
    PaintCanvas(editor, canvas);
    use(canvas);
}

} // namespace

void CopyScreenToFile(Editor& editor) {
    const WString name = AskForPictureName();
    if (name.IsEmpty()) return;
    FileCommands::Write(name,
                        [&] { TakePicture(editor, [&](const Bitmap& picture) { picture.Write(name); }); });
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
    const WString title = TitleOfFile(editor.files->currentFileName);
    bool printed = false;
    TakePicture(editor, [&](const Bitmap& picture) { printed = PrintPicture(picture, printer, title); });
    if (!printed)
        PostNotification(
            {.message = "The screen could not be printed.", .buttons = "Ok", .title = "Printer Error"});
}

} // namespace ambrel
