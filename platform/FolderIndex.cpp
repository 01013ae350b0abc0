#include "platform/FolderIndex.h"

#include "platform/Unicode.h"

#include <algorithm>
#include <atomic>
#include <ctime>
#include <filesystem>
#include <memory>
#include <mutex>
#include <sys/stat.h>
#include <unordered_map>

namespace ambrel::platform {

namespace {

namespace fs = std::filesystem;

struct Index {
    timespec changed{}; ///< of the folder when it was read; zero when it may have changed since
    bool isListed = false;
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
    fs::directory_iterator entry(folder, error);
    index.isListed = !error;
    for (const fs::directory_iterator end; !error && entry != end; entry.increment(error)) {
        std::string name = entry->path().filename().string();
        index.names[FoldedName(name)].push_back(std::move(name));
    }
    for (auto& [folded, names] : index.names) std::ranges::sort(names);
    return index;
}

std::atomic<int> snapshots = 0;
std::atomic<int> currentSnapshot = 0;

} // namespace

std::u16string FoldedName(std::string_view nativeName) {
    std::u16string units = ToUtf16(nativeName);
    for (char16_t& unit : units)
        unit = unit == backslashInName ? u'\\' : unit == colonInName ? u':' : FoldCase(unit);
    return units;
}

std::optional<std::vector<std::string>> FindEntries(const std::string& folder, const std::string& name) {
    constexpr size_t mostFolders = 200;
    static std::mutex mutex;
    static std::unordered_map<std::string, std::shared_ptr<Index>> folders;
    static std::unordered_map<std::string, std::shared_ptr<const Index>> snapshot; ///< null for none
    static int snapshotNumber = 0;

    const std::lock_guard lock(mutex);
    if (snapshotNumber != currentSnapshot) snapshot.clear();
    snapshotNumber = currentSnapshot;
    const auto entriesIn = [&](const Index* index) -> std::optional<std::vector<std::string>> {
        if (!index) return std::vector<std::string>();
        if (!index->isListed) return std::nullopt;
        const auto found = index->names.find(FoldedName(name));
        return found == index->names.end() ? std::vector<std::string>() : found->second;
    };
    if (const auto seen = snapshot.find(folder); seen != snapshot.end()) return entriesIn(seen->second.get());

    struct stat status;
    std::shared_ptr<Index> index;
    if (stat(folder.c_str(), &status) == 0) {
        if (folders.size() >= mostFolders) folders.clear();
        const std::string key = std::to_string(status.st_dev) + ':' + std::to_string(status.st_ino);
        std::shared_ptr<Index>& known = folders[key];
        if (!known || known->changed.tv_sec == 0 || known->changed.tv_sec != status.st_mtim.tv_sec ||
            known->changed.tv_nsec != status.st_mtim.tv_nsec)
            known = std::make_shared<Index>(ReadFolder(folder, status.st_mtim));
        index = known;
    }
    if (FolderSnapshot::IsTaken()) snapshot[folder] = index;
    return entriesIn(index.get());
}

FolderSnapshot::FolderSnapshot() {
    ++snapshots;
    Renew();
}

FolderSnapshot::~FolderSnapshot() {
    --snapshots;
    Renew();
}

bool FolderSnapshot::IsTaken() {
    return snapshots > 0;
}

void FolderSnapshot::Renew() {
    ++currentSnapshot;
}

} // namespace ambrel::platform
