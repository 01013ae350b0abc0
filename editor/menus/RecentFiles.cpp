#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/publish/Editions.h"
#include "editor/scene/storyboard/ShortName.h"
#include "editor/shell/CrashFile.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/host/files/Files.h"
#include "engine/host/settings/Registry.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr size_t MostFiles = 512;
constexpr int MostShown = 32;
constexpr char Section[] = "Recent Files";

int IdOf(int index) {
    return static_cast<int>(MenuCommand::FirstRecentFile) + index;
}

/// Returns a short text for a recently used file in the menu. It contains the folder if several files have
/// the same name.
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
    if (part.IsEmpty()) return PathForDisplay(file, shownLength);
    return ".../" + part + (folders > 1 ? "/.../" : "/") + GetPathFileName(file);
}

/// Shortens a file name, because long names would make the menu too wide.
WString Fitting(const WString& text) {
    constexpr size_t mostLetters = 60;
    WString fitting;
    ShowShortenedName(text, [&](const WString& tried) {
        fitting = tried;
        return tried.Length() <= mostLetters;
    });
    return fitting;
}

WString KeyOf(int number) {
    return "Recent" + WString(number);
}

std::deque<WString> FilesIn(const std::map<WString, WString>& section) {
    std::deque<WString> files;
    // The files are stored as numbered entries. Some numbers may be missing, so only stop after several
    // missing ones.
    for (int number = 0, missing = 0; missing < MostShown && files.size() < MostFiles; ++number) {
        const auto file = section.find(KeyOf(number));
        missing = file == section.end() ? missing + 1 : 0;
        if (missing == 0 && !file->second.IsEmpty()) files.push_back(file->second);
    }
    return files;
}

void Remove(std::deque<WString>& files, const WString& name) {
    std::erase_if(files,
                  [lowered = name.Lowered()](const WString& file) { return file.Lowered() == lowered; });
}

void PutFirst(std::deque<WString>& files, const WString& name) {
    Remove(files, name);
    files.push_front(name);
    if (files.size() > MostFiles) files.pop_back();
}

} // namespace

void FileCommands::AddRecentFile(const WString& name) {
    // Published copies do not belong in this list. An author would mistake a copy for the original. His
    // changes to the copy would be lost when he publishes the original again.
    if (!SourceOfPublishedFile(name).IsEmpty()) return;
    ChangeRecentFiles([&name](std::deque<WString>& files) { PutFirst(files, name); });
}

void FileCommands::RemoveRecentFile(const WString& name) {
    ChangeRecentFiles([&name](std::deque<WString>& files) { Remove(files, name); });
}

void FileCommands::ChangeRecentFiles(const std::function<void(std::deque<WString>&)>& change) {
    change(recentFiles_);
    if (MakeRegistryRoot(MakerKey)) {
        // Read the stored list again before changing it. Another editor may have changed it, or it could not
        // be read before.
        ChangeRegistrySection(Section, [&](std::map<WString, WString>& section) {
            recentFiles_ = FilesIn(section);
            change(recentFiles_);
            section.clear();
            for (const WString& file : recentFiles_) section[KeyOf(static_cast<int>(section.size()))] = file;
        });
    }
    ShowRecentFiles();
}

void FileCommands::ShowRecentFiles() {
    MenuObject& menu = editor_.titleBar->FileMenu();
    for (int i = 0; i < MostShown; ++i) menu.RemoveItem(IdOf(i));
    menu.RemoveItem(static_cast<int>(MenuCommand::RecentFilesEnd));
    shownFiles_.clear();
    // Adds the existing files to the menu. Missing files stay in the stored list, because they may be on a
    // memory stick that is inserted again later.
    const auto show = [this](bool isRescued, int most) {
        for (const WString& file : recentFiles_)
            if (int(shownFiles_.size()) < std::min(most, MostShown) &&
                CrashFile::IsPreservedCrashFile(file) == isRescued && FileExists(file))
                shownFiles_.push_back(file);
    };
    show(true, MostShown);
    show(false, int(shownFiles_.size()) + editor_.prefs.numberRecentFiles);
    for (int index = 0; const WString& file : shownFiles_) {
        menu.AddBeforeItem(static_cast<int>(MenuCommand::Preferences),
                           {.id = IdOf(index++),
                            .text = PlainTextToMarkup(Fitting(MenuText(file, shownFiles_))),
                            .icon = {guiSettings.menuItemBank, picture::MenuItemBank::RecentFile},
                            .toolTip = PlainTextToMarkup(PathForDisplay(file))});
    }
    if (!shownFiles_.empty())
        menu.AddBeforeItem(
            static_cast<int>(MenuCommand::Preferences),
            {.kind = MenuEntry::Separator, .id = static_cast<int>(MenuCommand::RecentFilesEnd)});
}

void FileCommands::ReadRecentFileList() {
    if (!OpenRegistryRoot(0, MakerKey)) return;
    recentFiles_ = FilesIn(GetRegistrySection(Section));
    ShowRecentFiles();
}

} // namespace ambrel
