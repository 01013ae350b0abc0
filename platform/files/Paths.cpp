#include "platform/files/Paths.h"

#include "platform/Unicode.h"
#include "platform/files/FolderIndex.h"
#include "platform/files/SharedFolders.h"

#include <algorithm>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>
#include <vector>

namespace ambrel::platform {

namespace {

namespace fs = std::filesystem;

bool IsSeparator(char16_t unit) {
    return unit == u'\\' || unit == u'/';
}

bool HasDrive(std::u16string_view name) {
    return name.size() > 1 && name[1] == u':' && FoldCase(name[0]) >= u'a' && FoldCase(name[0]) <= u'z';
}

bool Exists(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0;
}

/// Returns the entries of the folder that match `name`, ignoring letter case. An exact match comes first.
std::vector<std::string> Candidates(const std::string& folder, const std::string& name) {
    if (name == "." || name == "..") return {name};
    auto found = FindEntries(folder.empty() ? "." : folder, name);
    if (!found) return Exists(folder + name) ? std::vector{name} : std::vector<std::string>();
    const auto exact = std::ranges::find(*found, name);
    if (exact != found->end()) std::rotate(found->begin(), exact, exact + 1);
    return std::move(*found);
}

/// Corrects the letter case of the part of the path that begins at `start`. If several folders differ only in
/// letter case, each is tried. Returns true if the complete path exists.
bool Complete(std::string& path, size_t start) {
    start = std::min(path.find_first_not_of('/', start), path.size());
    if (start == path.size() || (!FolderSnapshot::IsSnapshotActive() && Exists(path))) return true;
    const size_t end = std::min(path.find('/', start), path.size());
    std::string closest = path;
    bool first = true;
    for (const std::string& entry : Candidates(path.substr(0, start), path.substr(start, end - start))) {
        std::string attempt = path;
        attempt.replace(start, end - start, entry);
        const bool whole = Complete(attempt, start + entry.size());
        if (whole || std::exchange(first, false)) closest = std::move(attempt);
        if (whole) return path = closest, true;
    }
    path = std::move(closest);
    return false;
}

std::string NativeHomeFolder() {
    const char* home = std::getenv("HOME");
    if (home && *home == '/') return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : "/tmp";
}

/// Creates a folder for files of this program suite if necessary, and returns it with a slash at the end.
/// Only the user may read it, because it contains private data, e.g. rescue copies of unsaved work.
std::string MadeFolder(std::string folder) {
    struct stat status;
    if (stat(folder.c_str(), &status) != 0) {
        std::error_code ignored;
        fs::create_directories(fs::path(folder).parent_path(), ignored);
        mkdir(folder.c_str(), 0700);
    } else if (status.st_uid == getuid() && (status.st_mode & 0077) != 0) {
        // Older versions let everyone read the folder. Correct the permissions, but only once, because the
        // user may change them later. The file ".closed" marks a folder whose permissions were corrected.
        const int mark = open((folder + "/.closed").c_str(), O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        if (mark >= 0) {
            close(mark);
            chmod(folder.c_str(), 0700);
        }
    }
    return folder + '/';
}

/// True if only this user can add or remove files in the folder.
bool IsPrivate(const struct stat& status) {
    return status.st_uid == getuid() && (status.st_mode & 0022) == 0;
}

/// Private folders that this process has created inside folders to which other users can write. They are
/// deleted when the process ends.
class PrivateFolders {
public:
    ~PrivateFolders() {
        std::error_code ignored;
        if (owner_ != getpid()) return;
        for (const auto& [shared, own] : made_) fs::remove_all(own, ignored);
    }
    /// Returns a private folder inside the folder `shared`. Empty if no folder can be created.
    std::string In(const std::string& shared) {
        const std::lock_guard lock(mutex_);
        std::string& own = made_[shared];
        std::string name = shared + "/ambrel-XXXXXX";
        if (own.empty() && mkdtemp(name.data())) own = name;
        return own;
    }

private:
    std::mutex mutex_;
    pid_t owner_ = getpid();
    std::map<std::string, std::string> made_;
};

std::string NativeUserFolder() {
    return MadeFolder(EnvironmentFolder("XDG_DATA_HOME", "/.local/share") + "/ambrel");
}

} // namespace

std::string EnvironmentFolder(const char* variable, const char* belowHome) {
    const char* folder = std::getenv(variable);
    return folder && *folder == '/' ? folder : NativeHomeFolder() + belowHome;
}

namespace {

/// Converts a stored name into a path of this machine, without searching for files whose names differ in
/// letter case.
std::string WrittenPath(std::u16string_view name) {
    std::string path;
    if (HasDrive(name)) {
        path = NativeUserFolder();
        // "c:" stands for the user's data folder. Every other drive has a subfolder there, so that files with
        // the same name on two drives do not replace each other.
        if (FoldCase(name[0]) != u'c') path += {static_cast<char>(FoldCase(name[0])), ':', '/'};
        name.remove_prefix(2);
        while (!name.empty() && IsSeparator(name[0])) name.remove_prefix(1);
    }
    std::u16string units(name);
    for (char16_t& unit : units) {
        if (IsSeparator(unit))
            unit = u'/';
        else if (unit == backslashInName)
            unit = u'\\';
        else if (unit == colonInName)
            unit = u':';
    }
    return path + ToUtf8(units);
}

} // namespace

std::string NativePath(std::u16string_view name) {
    std::string path = WrittenPath(name);
    Complete(path, 0);
    return path;
}

std::string ExistingPath(std::u16string_view name) {
    std::string path = WrittenPath(name);
    return Complete(path, 0) ? path : std::string();
}

std::u16string StoredPath(std::string_view nativePath) {
    std::u16string units = ToUtf16(nativePath);
    for (char16_t& unit : units) {
        if (unit == u'\\')
            unit = backslashInName;
        else if (unit == u':')
            unit = colonInName;
        else if (unit == u'/')
            unit = u'\\';
    }
    return units;
}

bool IsAbsolutePath(std::u16string_view name) {
    return HasDrive(name) || (!name.empty() && IsSeparator(name[0]));
}

std::u16string JoinPath(std::u16string_view folder, std::u16string_view name) {
    if (folder.empty() || IsAbsolutePath(name)) return std::u16string(name);
    std::u16string path(folder);
    if (!IsSeparator(path.back())) path += u'\\';
    return path += name;
}

std::u16string DriveCFolder() {
    return StoredPath(NativeUserFolder());
}

std::u16string HomeFolder() {
    return StoredPath(NativeHomeFolder() + '/');
}

/// Returns one of the folders that the desktop defines, such as "DOCUMENTS". Empty if it is not defined.
static std::u16string DesktopFolder(const std::string& kind) {
    std::ifstream places(EnvironmentFolder("XDG_CONFIG_HOME", "/.config") + "/user-dirs.dirs");
    const std::string start = "XDG_" + kind + "_DIR=\"";
    constexpr std::string_view Home = "$HOME";
    for (std::string line; std::getline(places, line);) {
        if (!line.starts_with(start) || line.back() != '"') continue;
        std::string folder = line.substr(start.size(), line.size() - start.size() - 1);
        if (folder.starts_with(Home)) folder.replace(0, Home.size(), NativeHomeFolder());
        std::error_code error;
        if (fs::is_directory(folder, error)) return StoredPath(folder + '/');
    }
    return {};
}

std::u16string DocumentsFolder() {
    const std::u16string folder = DesktopFolder("DOCUMENTS");
    return folder.empty() ? HomeFolder() : folder;
}

std::u16string VideosFolder() {
    const std::u16string folder = DesktopFolder("VIDEOS");
    return folder.empty() ? DocumentsFolder() : folder;
}

std::vector<std::string> SharedFolders() {
    const std::string home = NativeHomeFolder();
    std::error_code error;
    std::vector<std::string> folders{home, home + "/Desktop", home + "/Downloads",
                                     fs::temp_directory_path(error).string()};
    for (const char* kind : {"DESKTOP", "DOWNLOAD"}) {
        const std::u16string folder = DesktopFolder(kind);
        if (!folder.empty()) folders.push_back(NativePath(folder));
    }
    return folders;
}

std::u16string ConfigFolder() {
    return StoredPath(MadeFolder(EnvironmentFolder("XDG_CONFIG_HOME", "/.config") + "/ambrel"));
}

std::u16string TemporaryFolder() {
    std::error_code error;
    const fs::path system = fs::temp_directory_path(error);
    const std::string shared = error ? "/tmp" : system.string();
    const std::string own = shared + "/ambrel-" + std::to_string(getuid());
    mkdir(own.c_str(), 0700);
    struct stat status;
    const bool isOwn = lstat(own.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && IsPrivate(status);
    return isOwn ? StoredPath(own + '/') : PrivateFolder(StoredPath(shared + '/'));
}

std::u16string LargeTemporaryFolder() {
    return StoredPath("/var/tmp/");
}

std::u16string PrivateFolder(std::u16string_view folder) {
    std::string native = NativePath(folder);
    while (native.size() > 1 && native.back() == '/') native.pop_back();
    struct stat status;
    if (stat(native.c_str(), &status) != 0 || IsPrivate(status)) return std::u16string(folder);
    static PrivateFolders folders;
    const std::string own = folders.In(native);
    return own.empty() ? std::u16string(folder) : StoredPath(own + '/');
}

std::u16string ProgramFile() {
    std::error_code error;
    return StoredPath(fs::read_symlink("/proc/self/exe", error).string());
}

std::u16string ProgramFolder() {
    const std::u16string file = ProgramFile();
    return file.substr(0, file.rfind(u'\\') + 1);
}

std::u16string ModuleFileName(std::u16string_view name) {
    const size_t dot = name.rfind(u'.');
    if (dot == name.npos) return std::u16string(name);
    std::u16string suffix(name.substr(dot));
    for (char16_t& unit : suffix) unit = FoldCase(unit);
    std::u16string stem(name.substr(0, dot));
    if (suffix == u".dll") return stem + u".so";
    return suffix == u".exe" ? stem : std::u16string(name);
}

} // namespace ambrel::platform
