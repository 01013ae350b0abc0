#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/host/Files.h"
#include "engine/host/Registry.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr size_t MostFiles = 512;
constexpr int MostShown = 32;
constexpr char Section[] = "Recent Files";

int IdOf(int index) {
    return static_cast<int>(MenuCommand::FirstRecentFile) + index;
}

} // namespace

void FileCommands::AddRecentFile(const WString& name) {
    std::erase_if(recentFiles_,
                  [lowered = name.Lowered()](const WString& file) { return file.Lowered() == lowered; });
    recentFiles_.push_front(name);
    if (recentFiles_.size() > MostFiles) recentFiles_.pop_back();
    ShowRecentFiles();
    SaveRecentFileList();
}

void FileCommands::ShowRecentFiles() {
    constexpr int shownLength = 30;
    MenuObject& menu = editor_.titleBar->FileMenu();
    for (int i = 0; i < MostShown; ++i) menu.RemoveItem(IdOf(i));
    const int count =
        std::min({editor_.prefs.numberRecentFiles, MostShown, static_cast<int>(recentFiles_.size())});
    for (int i = 0; i < count; ++i)
        menu.AddBeforeItem(static_cast<int>(MenuCommand::RecentFilesEnd),
                           {.id = IdOf(i),
                            .text = MarkupOfPlainText(ShownPath(recentFiles_[i], shownLength)),
                            .icon = {guiSettings.menuItemBank, picture::MenuItemBank::RecentFile},
                            .toolTip = MarkupOfPlainText(ShownPath(recentFiles_[i]))});
}

void FileCommands::ReadRecentFileList() {
    if (!OpenRegistryRoot(0, MakerKey)) return;
    recentFiles_.clear();
    WString name;
    while (recentFiles_.size() < MostFiles &&
           GetRegistrySectionValue(Section, "Recent" + WString(static_cast<int>(recentFiles_.size())), name))
        recentFiles_.push_back(name);
    ShowRecentFiles();
}

void FileCommands::SaveRecentFileList() const {
    if (!MakeRegistryRoot(MakerKey)) return;
    DeleteRegistrySection(Section);
    for (size_t i = 0; i < recentFiles_.size(); ++i)
        SetRegistrySectionValue(Section, "Recent" + WString(static_cast<int>(i)), recentFiles_[i]);
}

} // namespace ambrel
