#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/publish/Editions.h"
#include "editor/scene/ShortName.h"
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

/// Short, but with the folder that tells the file from the others of its name.
WString MenuText(const WString& file, const std::vector<WString>& others) {
    constexpr int shownLength = 30;
    WString ending = "\\" + GetPathFileName(file), part;
    const auto isShared = [&] {
        return std::ranges::count_if(others,
                                     [&](const WString& other) { return other.EndsWith(ending.View()); }) > 1;
    };
    int folders = 0;
    for (WString folder = GetPathFolder(file); isShared(); folder = GetParentFolder(folder), ++folders) {
        part = GetLastPathPart(folder);
        if (part.IsEmpty()) break;
        ending = "\\" + part + ending;
    }
    if (part.IsEmpty()) return ShownPath(file, shownLength);
    return ".../" + part + (folders > 1 ? "/.../" : "/") + GetPathFileName(file);
}

/// A menu as wide as the longest name would hide everything.
WString Fitting(const WString& text) {
    constexpr size_t mostLetters = 60;
    WString fitting;
    ShowShortened(text, [&](const WString& tried) {
        fitting = tried;
        return tried.Length() <= mostLetters;
    });
    return fitting;
}

} // namespace

void FileCommands::AddRecentFile(const WString& name) {
    if (!OriginalOf(name).IsEmpty()) return; // who takes it for the original loses his work
    std::erase_if(recentFiles_,
                  [lowered = name.Lowered()](const WString& file) { return file.Lowered() == lowered; });
    recentFiles_.push_front(name);
    if (recentFiles_.size() > MostFiles) recentFiles_.pop_back();
    ShowRecentFiles();
    SaveRecentFileList();
}

void FileCommands::ShowRecentFiles() {
    MenuObject& menu = editor_.titleBar->FileMenu();
    for (int i = 0; i < MostShown; ++i) menu.RemoveItem(IdOf(i));
    menu.RemoveItem(static_cast<int>(MenuCommand::RecentFilesEnd));
    shownFiles_.clear();
    // One on a memory stick comes back with it.
    const size_t most = std::clamp(editor_.prefs.numberRecentFiles, 0, MostShown);
    for (const WString& file : recentFiles_)
        if (shownFiles_.size() < most && FileExists(file)) shownFiles_.push_back(file);
    for (int index = 0; const WString& file : shownFiles_) {
        menu.AddBeforeItem(static_cast<int>(MenuCommand::Preferences),
                           {.id = IdOf(index++),
                            .text = MarkupOfPlainText(Fitting(MenuText(file, shownFiles_))),
                            .icon = {guiSettings.menuItemBank, picture::MenuItemBank::RecentFile},
                            .toolTip = MarkupOfPlainText(ShownPath(file))});
    }
    if (!shownFiles_.empty())
        menu.AddBeforeItem(
            static_cast<int>(MenuCommand::Preferences),
            {.kind = MenuEntry::Separator, .id = static_cast<int>(MenuCommand::RecentFilesEnd)});
}

void FileCommands::ReadRecentFileList() {
    if (!OpenRegistryRoot(0, MakerKey)) return;
    recentFiles_.clear();
    // Numbers may be missing, but not more than the menu can show.
    for (int number = 0, missing = 0; missing < MostShown && recentFiles_.size() < MostFiles; ++number) {
        WString name;
        const bool isThere = GetRegistrySectionValue(Section, "Recent" + WString(number), name);
        missing = isThere ? 0 : missing + 1;
        if (isThere && !name.IsEmpty()) recentFiles_.push_back(name);
    }
    ShowRecentFiles();
}

void FileCommands::SaveRecentFileList() const {
    std::map<WString, WString> names;
    for (size_t i = 0; i < recentFiles_.size(); ++i)
        names["Recent" + WString(static_cast<int>(i))] = recentFiles_[i];
    if (MakeRegistryRoot(MakerKey)) SetRegistrySection(Section, names);
}

} // namespace ambrel
