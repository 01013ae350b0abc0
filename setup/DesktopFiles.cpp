#include "setup/DesktopFiles.h"

#include "engine/host/files/VeltroFile.h"
#include "platform/Processes.h"
#include "platform/files/NewFile.h"
#include "platform/files/Paths.h"
#include "platform/files/ReadFile.h"
#include "setup/MimeDefaults.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <filesystem>
#include <stdexcept>

namespace ambrel {

namespace {

namespace fs = std::filesystem;

struct Program {
    const char* name; ///< name of the program file; the desktop uses it to find the icon for a window
    const char* title;
    const char* comment;
    const char* categories;
    uint16_t icon; ///< number of the icon among the data built into the program
    bool plays;
};
constexpr Program Programs[] = {
    {"AmbrelMedia", "Ambrel Media", "Make interactive multimedia presentations", "Office;Presentation;", 1,
     false},
    {"AmbrelPlayer", "Ambrel Player", "Play multimedia presentations, films and music", "AudioVideo;Player;",
     2, true},
};

constexpr char FileTypes[] = R"(<?xml version="1.0" encoding="UTF-8"?>
<mime-info xmlns="http://www.freedesktop.org/standards/shared-mime-info">
  <mime-type type="application/x-ambrel-presentation">
    <comment>Ambrel presentation</comment>
    <icon name="AmbrelMedia"/>
    <glob pattern="*.vzn"/>
  </mime-type>
  <mime-type type="application/x-ambrel-package">
    <comment>Published Ambrel presentation</comment>
    <icon name="AmbrelPlayer"/>
    <glob pattern="*.vzp"/>
  </mime-type>
  <mime-type type="application/x-ambrel-playlist">
    <comment>Ambrel play list</comment>
    <icon name="AmbrelPlayer"/>
    <glob pattern="*.vzu"/>
  </mime-type>
</mime-info>
)";

/// Returns the default program for each file type. A double click on a presentation plays it; the editor is
/// only the second choice.
const std::vector<MimeDefault>& Defaults() {
    static const std::vector<MimeDefault> defaults = {
        {"application/x-ambrel-presentation", "AmbrelPlayer.desktop"},
        {"application/x-ambrel-package", "AmbrelPlayer.desktop"},
        {"application/x-ambrel-playlist", "AmbrelPlayer.desktop"},
    };
    return defaults;
}

/// Encodes a text as a value of a desktop entry.
std::string Value(const std::string& text) {
    std::string value;
    for (const char c : text) {
        if (c == '\\')
            value += "\\\\";
        else if (c == '\n')
            value += "\\n";
        else
            value += c;
    }
    return value;
}

/// Encodes a text as an argument in the Exec line of a desktop entry, where "%" starts a placeholder. Adds
/// quotes only if necessary, because some desktops do not understand them.
std::string Word(const std::string& text) {
    const auto isPlain = [](unsigned char c) { return std::isalnum(c) || std::strchr("/._-+", c); };
    if (std::ranges::all_of(text, isPlain)) return text;
    std::string word = "\"";
    for (const char c : text) {
        if (std::strchr("\"`$\\", c)) word += '\\';
        if (c == '%') word += '%';
        word += c;
    }
    return word + '"';
}

std::string EntryOf(const Program& program, const std::string& suite) {
    const std::string file = suite + program.name;
    // A desktop entry contains "%%" for a percent sign in a file path. Desktops would search for a program
    // with "%%" in its name, and refuse the entry because there is none. So start this program with "env",
    // which they find.
    const char* const start = file.find('%') == std::string::npos ? "\nExec=" : "\nExec=env ";
    const char* const files =
        program.plays ? " %F" : " %f"; // players accept several files, the editor only one
    // TryExec hides the entry after the suite was deleted. If the path needs quotes, leave it out: XFCE
    // expects the quotes there, too, but GNOME and KDE do not.
    const std::string condition = Word(file) == file ? "\nTryExec=" + file : "";
    // Do not add types of films, music or pictures: the player would become the default program for them on
    // some desktops.
    const char* const types = program.plays ? "application/x-ambrel-playlist;\n" : "\n";
    return std::string("[Desktop Entry]\nType=Application\nVersion=1.0\nName=") + program.title +
           "\nComment=" + program.comment + "\nIcon=" + program.name + start + Value(Word(file) + files) +
           condition + "\nTerminal=false\nCategories=" + program.categories +
           "\nMimeType=application/x-ambrel-presentation;application/x-ambrel-package;" + types;
}

[[noreturn]] void Fail(const std::string& file, int error) {
    throw std::runtime_error(file + " cannot be written: " + std::strerror(error));
}

/// Returns the contents of a file. A missing file counts as empty. Throws if the file cannot be read, so that
/// the caller does not overwrite unknown contents.
std::string Read(const std::string& file) {
    const auto fail = [&file](int error) {
        throw std::runtime_error(file + " cannot be read: " + std::strerror(error));
    };
    return platform::ReadFile(file, fail).value_or(std::string());
}

/// Writes the file only if its contents differ.
void Write(const std::string& file, const std::string& text) {
    std::error_code error;
    if (Read(file) == text) return;
    fs::create_directories(fs::path(file).parent_path(), error);
    if (error) Fail(file, error.value());
    platform::NewFile out(file);
    if (out.FileDescriptor() < 0 || !out.Write(text.data(), text.size()) || !out.Commit())
        Fail(file, out.Error());
}

void Delete(const std::string& file) {
    std::error_code error;
    fs::remove(file, error);
    if (error) Fail(file, error.value());
}

/// Runs a program of the desktop that updates the cache for the files in `folder`. If the program is not
/// installed, there is no such cache.
void Summarise(const char* program, const std::string& folder) {
    if (!fs::exists(folder)) return;
    platform::RunProgram({program, folder}, [] { return true; });
}

void Summarise(const DesktopFolders& folders) {
    Summarise("update-mime-database", folders.data + "/mime");
    Summarise("update-desktop-database", folders.data + "/applications");
}

std::string EntryFile(const DesktopFolders& folders, const Program& program) {
    return folders.data + "/applications/" + program.name + ".desktop";
}
std::string IconFile(const DesktopFolders& folders, const Program& program) {
    return folders.data + "/icons/hicolor/scalable/apps/" + program.name + ".svg";
}
std::string TypesFile(const DesktopFolders& folders) {
    return folders.data + "/mime/packages/ambrel.xml";
}

} // namespace

DesktopFolders DesktopFolders::FoldersOfUser() {
    return {platform::EnvironmentFolder("XDG_DATA_HOME", "/.local/share"),
            platform::EnvironmentFolder("XDG_CONFIG_HOME", "/.config") + "/mimeapps.list"};
}

DesktopFolders DesktopFolders::FoldersOfAllUsers() {
    return {"/usr/local/share", "/usr/local/share/applications/mimeapps.list"};
}

void AddToDesktop(const DesktopFolders& folders, const std::string& suite) {
    const std::string defaults = Read(folders.defaults);
    for (const Program& program : Programs) {
        const auto icon = OpenFileByName("::RESOURCE:" + WString(program.icon), VeltroFile::Reading);
        const std::vector<uint8_t> picture = icon->ReadBlock(icon->RemainingBytes());
        Write(IconFile(folders, program), {picture.begin(), picture.end()});
        Write(EntryFile(folders, program), EntryOf(program, suite));
    }
    Write(TypesFile(folders), FileTypes);
    Write(folders.defaults, AddMimeDefaults(defaults, Defaults()));
    Summarise(folders);
}

void RemoveFromDesktop(const DesktopFolders& folders) {
    const std::string before = Read(folders.defaults);
    std::vector<std::string> entries;
    for (const Program& program : Programs) {
        entries.push_back(program.name + std::string(".desktop"));
        Delete(EntryFile(folders, program));
        Delete(IconFile(folders, program));
    }
    Delete(TypesFile(folders));
    const std::string after = RemoveEntries(before, entries);
    if (after.empty() && !before.empty())
        Delete(folders.defaults);
    else if (after != before)
        Write(folders.defaults, after);
    Summarise(folders);
}

} // namespace ambrel
