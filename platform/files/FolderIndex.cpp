#include "platform/files/FolderIndex.h"

#include "platform/Unicode.h"
#include "platform/files/NewFile.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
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
    std::string key;    ///< device and inode of the folder
    timespec changed{}; ///< modification time of the folder when it was read; 0 if it must be read again
    bool isListed = false;
    std::unordered_map<std::u16string, std::vector<std::string>> names;
};

/// True if the folder was last changed more than a second ago, so that its listing can be cached. Otherwise,
/// another change may follow within the same clock tick. The folder's time would stay the same, and the
/// change would not be noticed.
bool IsListingReliable(const timespec& changed) {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return now.tv_sec > changed.tv_sec + 1;
}

std::string KeyOf(const struct stat& status) {
    return std::to_string(status.st_dev) + ':' + std::to_string(status.st_ino);
}

Index ReadFolder(const std::string& folder, const struct stat& status) {
    Index index;
    index.key = KeyOf(status);
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::string name = entry->path().filename().string();
        index.names[NameForComparison(name)].push_back(std::move(name));
    }
    index.isListed = !error;
    // Do not cache a folder that could not be read. It may be readable the next time.
    if (index.isListed && IsListingReliable(status.st_mtim)) index.changed = status.st_mtim;
    for (auto& [folded, names] : index.names) std::ranges::sort(names);
    return index;
}

std::mutex mutex;
std::unordered_map<std::string, std::shared_ptr<Index>> folders;
/// Cached listing of each folder, used while a FolderSnapshot exists. Null if the folder does not exist.
std::unordered_map<std::string, std::shared_ptr<Index>> snapshot;
std::atomic<int> snapshots = 0;

} // namespace

std::u16string NameForComparison(std::string_view nativeName) {
    std::u16string units;
    for (char16_t unit : ToUtf16(nativeName)) {
        unit = unit == backslashInName ? u'\\' : unit == colonInName ? u':' : FoldCase(unit);
        const char16_t joined = units.empty() || unit < 0x300 ? u'\0' : CombineWithAccent(units.back(), unit);
        if (joined) units.pop_back();
        units += joined ? joined : unit;
    }
    return units;
}

std::optional<std::vector<std::string>> FindEntries(const std::string& folder, const std::string& name) {
    constexpr size_t mostFolders = 200;
    const std::lock_guard lock(mutex);
    const auto entriesIn = [&](const Index* index) -> std::optional<std::vector<std::string>> {
        if (!index) return std::vector<std::string>();
        if (!index->isListed) return std::nullopt;
        const auto found = index->names.find(NameForComparison(name));
        return found == index->names.end() ? std::vector<std::string>() : found->second;
    };
    if (const auto seen = snapshot.find(folder); seen != snapshot.end()) return entriesIn(seen->second.get());

    struct stat status;
    std::shared_ptr<Index> index;
    if (stat(folder.c_str(), &status) == 0) {
        if (folders.size() >= mostFolders) folders.clear();
        std::shared_ptr<Index>& known = folders[KeyOf(status)];
        if (!known || known->changed.tv_sec == 0 || known->changed.tv_sec != status.st_mtim.tv_sec ||
            known->changed.tv_nsec != status.st_mtim.tv_nsec)
            known = std::make_shared<Index>(ReadFolder(folder, status));
        index = known;
    } else if (IsDiskUnavailable(errno)) {
        return std::nullopt; // do not cache this result: the disk may respond again in a moment
    }
    if (snapshots > 0) snapshot[folder] = index;
    return entriesIn(index.get());
}

FolderSnapshot::FolderSnapshot() {
    ++snapshots;
    DiscardCachedListings();
}

FolderSnapshot::~FolderSnapshot() {
    --snapshots;
    DiscardCachedListings();
}

bool FolderSnapshot::IsSnapshotActive() {
    return snapshots > 0;
}

void FolderSnapshot::DiscardCachedListings() {
    const std::lock_guard lock(mutex);
    snapshot.clear();
}

void FolderSnapshot::Add(const std::string& path) {
    if (!IsSnapshotActive()) return;
    const std::lock_guard lock(mutex);
    // The cache also remembers which folders do not exist. Remove these entries, because the folders may
    // exist now.
    std::erase_if(snapshot, [](const auto& seen) { return !seen.second; });
    // Add the new file to the cached listing of its folder. If the folder is new as well, add that to the
    // listing of its parent folder, and so on.
    bool isKnown = false;
    for (fs::path part = path; !isKnown && part.has_relative_path(); part = part.parent_path()) {
        struct stat status;
        const std::string name = part.filename().string(), folder = part.parent_path().string();
        if (stat(folder.empty() ? "." : folder.c_str(), &status) != 0) return;
        const std::string key = KeyOf(status);
        for (const auto& [seenAs, index] : snapshot) {
            if (index->key != key) continue;
            std::vector<std::string>& entries = index->names[NameForComparison(name)];
            isKnown = std::ranges::find(entries, name) != entries.end();
            if (!isKnown) entries.insert(std::ranges::upper_bound(entries, name), name);
        }
    }
}

} // namespace ambrel::platform
