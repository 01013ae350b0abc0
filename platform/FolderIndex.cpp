#include "platform/FolderIndex.h"

#include "platform/Unicode.h"

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <mutex>
#include <sys/stat.h>
#include <unordered_map>

namespace ambrel::platform {

namespace {

namespace fs = std::filesystem;

struct Index {
    timespec changed{}; ///< of the folder when it was read; zero when it may have changed since
    std::unordered_map<std::u16string, std::vector<std::string>> names;
};

/// A change within the same tick of the file system's clock would not show in the folder's time.
bool IsSettled(const timespec& changed) {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return now.tv_sec > changed.tv_sec + 1;
}

Index ReadFolder(const std::string& folder, const timespec& changed) {
    Index index;
    if (IsSettled(changed)) index.changed = changed;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::string name = entry->path().filename().string();
        index.names[FoldedName(name)].push_back(std::move(name));
    }
    for (auto& [folded, names] : index.names) std::ranges::sort(names);
    return index;
}

} // namespace

std::u16string FoldedName(std::string_view nativeName) {
    std::u16string units = ToUtf16(nativeName);
    for (char16_t& unit : units)
        unit = unit == backslashInName ? u'\\' : unit == colonInName ? u':' : FoldCase(unit);
    return units;
}

std::vector<std::string> FindEntries(const std::string& folder, const std::string& name) {
    constexpr size_t mostFolders = 200;
    static std::mutex mutex;
    static std::unordered_map<std::string, Index> folders;

    struct stat status;
    if (stat(folder.c_str(), &status) != 0) return {};
    const std::string key = std::to_string(status.st_dev) + ':' + std::to_string(status.st_ino);
    const std::lock_guard lock(mutex);
    if (folders.size() >= mostFolders) folders.clear();
    Index& index = folders[key];
    if (index.changed.tv_sec == 0 || index.changed.tv_sec != status.st_mtim.tv_sec ||
        index.changed.tv_nsec != status.st_mtim.tv_nsec)
        index = ReadFolder(folder, status.st_mtim);
    const auto found = index.names.find(FoldedName(name));
    return found == index.names.end() ? std::vector<std::string>() : found->second;
}

} // namespace ambrel::platform
