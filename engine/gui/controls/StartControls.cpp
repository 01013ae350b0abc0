#include "engine/display/files/PictureFilters.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/PropertyObject.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/ToolTips.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/gui/controls/menus/TextMenu.h"
#include "engine/gui/controls/requesters/DvEditorWindow.h"
#include "engine/gui/controls/requesters/FileToWrite.h"
#include "engine/gui/controls/requesters/FileWindow.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/settings/HostProfile.h"
#include "platform/desktop/Dialogs.h"

namespace ambrel {

namespace {

struct BankRow {
    Bank* GuiSettings::*bank;
    const char* file;
};
constexpr BankRow BankRows[] = {
    {&GuiSettings::controlBank, "ControlBank.png"},   {&GuiSettings::menuBank, "MenuBank.png"},
    {&GuiSettings::menuItemBank, "MenuItemBank.png"}, {&GuiSettings::figureBank, "BrockBank.png"},
    {&GuiSettings::sliderBank, "SliderBank.png"},     {&GuiSettings::tabBank, "TabBank.png"},
    {&GuiSettings::toolBarBank, "ToolbarBank.png"},   {&GuiSettings::cropBank, "CropBank.png"},
};

RequesterNotifier requesters;

WString AskWhereToSavePicture() {
    return AskForSavePath(
        {.title = "Select Image file", .filters = PictureSaveFilters(), .requester = "SaveBitmap"});
}

} // namespace

void InitialiseControls() {
    for (const BankRow& row : BankRows) guiSettings.*row.bank = LoadSkinBank(row.file);
    RunStyleScripts();
    SetDefaultGUI(guiSettings.toolBarBank);

    guiSettings.attended = platform::IsUserPresent();
    Notifier::Use(&requesters);
    SetPictureNameDialog(AskWhereToSavePicture);
    askForFile = AskForFile;
    SetDeferredCallBlocker(HasNotifications);
    WindowBaseObject::SetResizeHandleMaker(MakeResizeHandle);
    windowEventHooks.closePopUps = MenuObject::CloseAll;
    if (Host().IsEditor()) TextObject::SetContextMenu(OpenTextContextMenu);
    VeltroGUI::InitialiseToolTips();
}

void ShutDownControls() {
    VeltroGUI::CloseToolTips();
    CloseTextMenu();
    DvEditorWindow::Close();
    while (ClosePropertyWindow()) {
    }
    TextObject::SetContextMenu(nullptr);
    windowEventHooks.closePopUps = nullptr;
    WindowBaseObject::SetResizeHandleMaker(nullptr);
    SetDeferredCallBlocker(nullptr);
    askForFile = nullptr;
    SetPictureNameDialog(nullptr);
    Notifier::Use(nullptr);
}

} // namespace ambrel
