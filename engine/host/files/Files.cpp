#include "engine/host/files/Files.h"

#include "engine/host/UniqueName.h"
#include "engine/host/files/BackgroundUnpacking.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"

#include "platform/Unicode.h"
#include "platform/files/NewFile.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <set>
#include <sys/stat.h>
#include <unistd.h>

namespace ambrel {

namespace {

namespace fs = std::filesystem;

std::vector<std::string> temporaryNames;

/// Compares a file name with a pattern that contains "*" and "?". "*.*" matches all names, also without a
/// dot.
bool Matches(std::u16string_view name, std::u16string_view pattern) {
    if (pattern == u"*.*") return true;
    size_t at = 0, star = pattern.npos, retry = 0;
    for (size_t i = 0; i < name.size();) {
        if (at < pattern.size() && pattern[at] == u'*') {
            star = at++;
            retry = i;
        } else if (at < pattern.size() &&
                   (pattern[at] == u'?' || platform::FoldCase(pattern[at]) == platform::FoldCase(name[i]))) {
            ++at;
            ++i;
        } else if (star != pattern.npos) {
            at = star + 1;
            i = ++retry;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(u'*', at) == pattern.npos;
}

WString Folded(WString name) {
    for (size_t i = 0; i < name.Length(); ++i) name.SetAt(i, platform::FoldCase(name[i]));
    return name;
}

WString NumberedName(const WString& stem, uint64_t number, const WString& extension) {
    return stem + WString(static_cast<int64_t>(number)) + extension;
}

bool MakeFolder(std::string& name) {
    return mkdtemp(name.data()) != nullptr;
}

/// Creates a temporary file or folder by calling `make`. Tries one folder of `folders` after the other until
/// this succeeds.
WString MakeTemporary(std::initializer_list<WString> folders, const char* ending,
                      bool (*make)(std::string& name)) {
    for (const WString& folder : folders) {
        std::string name = NativePath(folder) + "amb" + std::to_string(getpid()) + ending;
        if (!make(name)) continue;
        temporaryNames.push_back(name);
        return platform::StoredPath(name);
    }
    return {};
}

WString MakeTemporary(const char* ending, bool (*make)(std::string& name)) {
    return MakeTemporary({GetTempFolder(), platform::TemporaryFolder(), "c:\\"}, ending, make);
}

/// Reports that a folder cannot be read. A missing folder is no error: it counts as empty.
void Report(const std::error_code& error, const IfUnreadable& ifUnreadable) {
    const bool isThere = error != std::errc::no_such_file_or_directory && error != std::errc::not_a_directory;
    if (error && isThere) ifUnreadable(error.value());
}

/// True for the user's data folder and all folders that contain it. They must never be deleted.
bool IsPrecious(const fs::path& folder) {
    std::error_code error;
    const fs::path whole = fs::weakly_canonical(folder, error) / "";
    const fs::path user = fs::weakly_canonical(NativePath(platform::DriveCFolder()), error) / "";
    return error || user.string().starts_with(whole.string());
}

} // namespace

WString AbsolutePath(const WString& path) {
    const WString whole = platform::JoinPath(CurrentFolder().View(), path.View());
    if (!HasDotDotPart(whole)) return whole;
    const fs::path native = NativePath(whole), plain = native.lexically_normal();
    std::error_code error;
    // If a part of the path is a link, the path may lead to another folder once ".." is removed. In this
    // case, return the path with "..".
    const bool isSame = fs::equivalent(native.parent_path(), plain.parent_path(), error);
    return isSame ? StoredPath(plain) : whole;
}

std::string ResolvedPath(const WString& path) {
    std::error_code error;
    const fs::path native = NativePath(RemoveTrailingSeparators(AbsolutePath(path)));
    const fs::path resolved = fs::weakly_canonical(native, error);
    return error ? native : resolved;
}

bool IsWithinFolder(const std::string& path, const std::string& folder) {
    const fs::path outer = folder, inner = path;
    return std::ranges::mismatch(outer, inner).in1 == outer.end();
}

IfUnreadable UnreadableFileThrower(const WString& path) {
    return [path](int error) {
        throw veltroFileException(PathForDisplay(path).ToUtf8() +
                                  "\ncannot be read: " + platform::ErrorText(error));
    };
}

bool FileExists(const WString& path) {
    if (path.IsEmpty()) return false;
    const std::string native = platform::ExistingPath(path.View());
    struct stat status;
    return !native.empty() && stat(native.c_str(), &status) == 0 && !S_ISDIR(status.st_mode) &&
           access(native.c_str(), R_OK) == 0;
}

bool DirExists(const WString& path) {
    std::error_code ignored;
    return !path.IsEmpty() && fs::is_directory(NativePath(path), ignored);
}

bool IsNameFree(const WString& path) {
    struct stat status;
    return lstat(NativePath(path).c_str(), &status) != 0;
}

int64_t GetFileSize64(const WString& path) {
    struct stat status;
    return stat(NativePath(path).c_str(), &status) == 0 && !S_ISDIR(status.st_mode) ? status.st_size : -1;
}

bool CreateFolderPath(const WString& path) {
    std::error_code ignored;
    fs::create_directories(NativePath(path), ignored);
    return DirExists(path);
}

bool RenameFile(const WString& from, const WString& to) {
    const std::string source = NativePath(from), target = NativePath(to);
    std::error_code error;
    if (source != target && fs::exists(fs::symlink_status(target, error))) return false;
    fs::rename(source, target, error);
    if (error != std::errc::cross_device_link) return !error;
    return CopyFileOverwrite(from, to) && DeleteFileForced(from);
}

bool CopyFileOverwrite(const WString& from, const WString& to, std::string* reason) {
    const auto fail = [&](const std::string& text) {
        LogPrintfLn("\"%s\" could not be copied to \"%s\": %hs", PathForDisplay(from), PathForDisplay(to),
                    text);
        if (reason) *reason = text;
        return false;
    };
    BackgroundUnpacking::WaitUntilUnpacked(NativePath(from));
    const int source = open(NativePath(from).c_str(), O_RDONLY | O_CLOEXEC);
    if (source < 0) return fail(platform::ErrorText(errno));
    // If the target is new, it gets the permissions of the source; otherwise, it keeps its own.
    const bool isNew = IsNameFree(to);
    platform::NewFile target(NativePath(to));
    std::vector<char> buffer(1 << 20);
    ssize_t count = 0;
    while (!target.Error() && (count = read(source, buffer.data(), buffer.size())) > 0)
        target.Write(buffer.data(), count);
    const int readError = count < 0 ? errno : 0;
    struct stat status;
    if (isNew && fstat(source, &status) == 0) fchmod(target.FileDescriptor(), status.st_mode & 0777);
    close(source);
    if (readError) return fail(platform::ErrorText(readError));
    return target.Commit() || fail(target.FailureReason());
}

bool DeleteFileForced(const WString& path) {
    return !path.IsEmpty() && unlink(NativePath(path).c_str()) == 0;
}

void DeleteFolderTree(const WString& path) {
    const std::string native = NativePath(RemoveTrailingSeparators(path));
    std::error_code error;
    if (native.empty() || !fs::is_directory(fs::symlink_status(native, error)) || IsPrecious(native)) return;
    fs::remove_all(native, error);
}

WString CurrentFolder() {
    std::error_code error;
    return platform::StoredPath(fs::current_path(error).string());
}

bool SetCurrentFolder(const WString& path) {
    return chdir(NativePath(path).c_str()) != 0;
}

std::vector<FolderEntry> ListFolderEntries(const WString& pattern, const IfUnreadable& ifUnreadable) {
    const WString wildcard = GetPathFileName(pattern);
    const std::string folder = NativePath(GetPathFolder(pattern));
    std::vector<std::pair<WString, FolderEntry>> found;
    std::error_code error;
    for (fs::directory_iterator entry(folder.empty() ? "." : folder, error), end; !error && entry != end;
         entry.increment(error)) {
        const WString name = platform::StoredPath(entry->path().filename().string());
        if (!Matches(name.View(), wildcard.View())) continue;
        std::error_code ignored;
        const bool isFolder = entry->is_directory(ignored);
        const uintmax_t size = isFolder ? 0 : entry->file_size(ignored);
        found.push_back({Folded(name), {name, size == static_cast<uintmax_t>(-1) ? 0 : size, isFolder}});
    }
    Report(error, ifUnreadable);
    std::ranges::sort(found, [](const auto& a, const auto& b) {
        return std::tie(a.first, a.second.name) < std::tie(b.first, b.second.name);
    });
    std::vector<FolderEntry> entries;
    for (auto& [key, entry] : found) entries.push_back(std::move(entry));
    return entries;
}

namespace {

/// Collects the files of a folder and its subfolders.
class FolderTree {
public:
    FolderTree(const IfUnreadable& ifUnreadable, bool recurse)
        : ifUnreadable_(ifUnreadable), recurse_(recurse) {}

    /// Adds the files of `folder`. Subfolders that are links are only added to `links`.
    void Add(const WString& folder) {
        const IfUnreadable skip = [&](int reason) {
            skipped.push_back(folder);
            ifUnreadable_(reason);
        };
        std::error_code error;
        const fs::path whole = fs::canonical(NativePath(folder), error);
        Report(error, skip);
        if (error) return;
        if (!seen_.insert(whole).second) return skipped.push_back(folder);
        for (const FolderEntry& entry : ListFolderEntries(folder + "*.*", skip)) {
            const WString path = folder + entry.name;
            if (!entry.isFolder)
                files.push_back({path, entry.size});
            else if (recurse_ && fs::is_symlink(NativePath(path), error))
                links.push_back(path + "\\");
            else if (recurse_)
                Add(path + "\\");
        }
    }

    std::vector<FolderEntry> files;
    std::vector<WString> links;
    std::vector<WString> skipped;

private:
    const IfUnreadable& ifUnreadable_;
    const bool recurse_;
    std::set<fs::path> seen_;
};

/// True if a link leads to a folder that contains the link itself.
bool IsCircular(const WString& link) {
    return IsWithinFolder(ResolvedPath(GetPathFolder(RemoveTrailingSeparators(link))), ResolvedPath(link));
}

} // namespace

std::vector<FolderEntry> FilesInFolderTree(const WString& folder, const IfUnreadable& ifUnreadable,
                                           bool recurse, std::vector<WString>* skipped) {
    FolderTree tree(ifUnreadable, recurse);
    tree.Add(folder);
    // Follow the links last. A file that can be reached with and without a link is then listed by its path
    // without the link.
    for (size_t i = 0; i < tree.links.size(); ++i) {
        const WString link = tree.links[i];
        IsCircular(link) ? tree.skipped.push_back(link) : tree.Add(link);
    }
    if (skipped) *skipped = std::move(tree.skipped);
    return std::move(tree.files);
}

WString MakeUniqueFileName(const WString& base, const WString& extension, const WString& folder) {
    if (!DirExists(folder)) return {};
    const WString suffix = "." + extension;
    WString place = folder;
    place.AddBackslash();
    WString name = base.IsEmpty() ? "000" + suffix : base;
    if (!name.HasExtension(extension.Lowered())) name += suffix;
    const WString first = place + GetPathFileName(name);
    WString free = first;
    for (uint64_t n = 1; !IsNameFree(free); ++n)
        free = NumberedName(GetPathWithoutExtension(first), n, suffix);
    return free;
}

WString MakeFreeNumberedName(const WString& name) {
    const WString extension = GetPathExtension(name);
    WString stem = GetPathWithoutExtension(name);
    uint64_t number = 0;
    if (EndsWithDate(stem.View())) {
        stem += u'_';
    } else {
        const WString digits = GetTrailingDigits(stem);
        stem.Erase(stem.Length() - digits.Length());
        number = static_cast<uint64_t>(digits.ToInt());
    }
    WString free = name;
    while (!IsNameFree(free)) free = NumberedName(stem, ++number, extension);
    return free;
}

WString GetTempFolder() {
    WString folder;
    if (Host().usesTempFolderSetting && OpenRegistryRoot(0, MakerKey) &&
        GetRegistryValue("TempFolder", folder) && !folder.IsEmpty()) {
        folder.AddBackslash();
        return platform::PrivateFolder(folder.View());
    }
    return platform::TemporaryFolder();
}

WString MakeTempFileName() {
    return MakeTemporary("-XXXXXX.tmp", [](std::string& name) {
        const int file = mkostemps(name.data(), 4, O_CLOEXEC);
        return file >= 0 && close(file) == 0;
    });
}

WString MakeTempFolder() {
    return MakeTemporary("-tmp-XXXXXX", MakeFolder);
}

WString MakeTempFolder(const WString& within) {
    return MakeTemporary({within}, "-tmp-XXXXXX", MakeFolder);
}

void DeleteTempFiles() {
    std::error_code error;
    for (const fs::path name : temporaryNames) {
        const std::string stem = name.stem().string();
        std::vector<fs::path> found;
        for (fs::directory_iterator entry(name.parent_path(), error), end; !error && entry != end;
             entry.increment(error))
            if (entry->path().filename().string().starts_with(stem)) found.push_back(entry->path());
        for (const fs::path& path : found) fs::remove_all(path, error);
    }
    temporaryNames.clear();
}

/// True if the process that created this temporary file or folder has ended. The name contains the process
/// number.
static bool IsAbandoned(const FolderEntry& entry) {
    const pid_t owner = entry.name.Substring(3).ToInt();
    return owner > 0 && kill(owner, 0) != 0 && errno == ESRCH;
}

void DeleteAbandonedTempFolders(const WString& within) {
    for (const FolderEntry& entry : ListFolderEntries(within + "amb*-tmp-*", TreatAsEmpty))
        if (entry.isFolder && IsAbandoned(entry)) DeleteFolderTree(within + entry.name);
}

void DeleteAbandonedTempFiles() {
    const WString folder = GetTempFolder();
    for (const FolderEntry& entry : ListFolderEntries(folder + "amb*-??????.tmp*", TreatAsEmpty))
        if (!entry.isFolder && IsAbandoned(entry)) DeleteFileForced(folder + entry.name);
}

/// Characters of the Windows encoding from 0x80 to 0x9F. All other characters have the same code as in
/// Unicode.
constexpr char16_t WindowsSigns[] = u"\u20AC\u0081\u201A\u0192\u201E\u2026\u2020\u2021\u02C6\u2030\u0160"
                                    u"\u2039\u0152\u008D\u017D\u008F\u0090\u2018\u2019\u201C\u201D\u2022"
                                    u"\u2013\u2014\u02DC\u2122\u0161\u203A\u0153\u009D\u017E\u0178";

WString DecodeText(std::string_view bytes) {
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    if (bytes.starts_with(mark)) bytes.remove_prefix(mark.size());
    if (platform::IsUtf8(bytes)) return platform::ToUtf16(bytes);
    WString text;
    for (const char byte : bytes) {
        const auto code = static_cast<unsigned char>(byte);
        text << (code >= 0x80 && code < 0xA0 ? WindowsSigns[code - 0x80] : char16_t(code));
    }
    return text;
}

} // namespace ambrel
