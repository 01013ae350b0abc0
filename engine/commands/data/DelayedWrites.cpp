#include "engine/commands/data/DelayedWrites.h"

#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "platform/files/AppendFile.h"
#include "platform/files/NewFile.h"

#include <cerrno>
#include <sys/stat.h>

namespace ambrel {

namespace {

constexpr std::chrono::milliseconds Patience = std::chrono::seconds(2);

/// Copies a file. Does nothing if `to` already exists. Returns 0, or an error number of the system.
int CopyUnlessThere(const std::string& from, const std::string& to) {
    if (struct stat status; lstat(to.c_str(), &status) == 0) return 0;
    int error = 0;
    const auto bytes = platform::ReadFile(from, [&error](int reason) { error = reason; });
    if (!bytes) return error;
    platform::NewFile copy(to);
    copy.ShareWithFolderWriters();
    const bool isDone = copy.Write(bytes->data(), bytes->size()) && copy.CommitWithoutReplacing();
    return isDone || copy.Error() == EEXIST ? 0 : copy.Error();
}

} // namespace

DelayedWrites& DelayedWrites::Get() {
    static DelayedWrites writes;
    return writes;
}

bool DelayedWrites::Entry::IsDelayedWriteOutdated(const std::string& path) const {
    const auto held = former ? platform::ReadFile(path, platform::TreatAsEmpty) : std::nullopt;
    return held && !held->empty() && held != former;
}

int DelayedWrites::WriteEntry(const Entry& entry, const std::string& path,
                              std::chrono::milliseconds patience) {
    if (!entry.replaces) {
        const int error = entry.origin.empty() ? 0 : CopyUnlessThere(entry.origin, path);
        return error ? error : platform::AppendEntry(path, entry.bytes, entry.separator, patience);
    }
    platform::NewFile file(path);
    file.ShareWithFolderWriters();
    if (!file.Write(entry.bytes.data(), entry.bytes.size()) || !file.Commit()) return file.Error();
    lastSeen_[path] = entry.bytes;
    return 0;
}

void DelayedWrites::RemoveOutdatedDelayedWrites() {
    std::erase_if(waiting_, [](const auto& file) {
        const bool isOutdated = file.second.IsDelayedWriteOutdated(file.first);
        if (isOutdated)
            LogPrintfLn("somebody else has saved to \"%hs\" what replaces this: %hs", file.first,
                        file.second.bytes);
        return isOutdated;
    });
}

void DelayedWrites::Add(const std::string& path, const Text& text) {
    RemoveOutdatedDelayedWrites();
    Entry& all = waiting_[path];
    if (text.replaces) all = {{.replaces = true}};
    // The texts for a file have only one separator in common, which is written before the first of them.
    if (!text.separator.empty()) all.separator = text.separator;
    if (!text.origin.empty()) all.origin = text.origin;
    all.bytes += text.bytes;
}

int DelayedWrites::Write(const std::string& path) {
    const auto entry = waiting_.find(path);
    if (entry == waiting_.end()) return 0;
    const int error = WriteEntry(entry->second, path, Patience);
    if (!error)
        waiting_.erase(entry);
    else if (entry->second.replaces)
        entry->second.former = ReadFileOrLastContents(path);
    return error;
}

void DelayedWrites::RetryDelayedWrites(std::chrono::milliseconds patience) {
    RemoveOutdatedDelayedWrites();
    std::erase_if(waiting_, [&](const auto& file) {
        const bool isWritten = WriteEntry(file.second, file.first, patience) == 0;
        if (isWritten) LogPrintfLn("what waited for the file \"%hs\" is saved", file.first);
        return isWritten;
    });
}

void DelayedWrites::FlushDelayedWrites() {
    RetryDelayedWrites(Patience);
    for (const auto& [path, entry] : waiting_)
        LogPrintfLn("the file \"%hs\" could not be saved. It lacks:\n%hs", path, entry.bytes);
}

void DelayedWrites::FlushDelayedWrites(
    const std::function<WString(const WString& file, const std::string& reason)>& askWhere) {
    RemoveOutdatedDelayedWrites();
    std::erase_if(waiting_, [&](const auto& file) {
        const auto& [path, entry] = file;
        Entry added = entry;
        // If the user chooses another file, append the text there. Otherwise, the contents of that file would
        // be lost.
        added.replaces = false;
        std::string target = path;
        while (const int error = WriteEntry(target == path ? entry : added, target, Patience)) {
            const WString next = askWhere(StoredPath(target), platform::WriteErrorText(error));
            if (next.IsEmpty()) return false;
            target = NativePath(next);
        }
        LogPrintfLn("what waited for the file \"%hs\" is saved to \"%hs\"", path, target);
        return true;
    });
}

std::optional<std::string> DelayedWrites::ReadFileOrLastContents(const std::string& path) const {
    std::optional<std::string> bytes = platform::ReadFile(path, platform::TreatAsEmpty);
    if (const auto seen = lastSeen_.find(path); !bytes && seen != lastSeen_.end()) bytes = seen->second;
    return bytes;
}

std::optional<std::string> DelayedWrites::Read(const std::string& path, bool isDiskUnavailable,
                                               const platform::IfUnreadable& ifUnreadable) {
    RemoveOutdatedDelayedWrites();
    const auto entry = waiting_.find(path);
    if (entry != waiting_.end() && entry->second.replaces) return entry->second.bytes;
    std::optional<std::string> bytes = platform::ReadFile(path, ifUnreadable);
    if (bytes) return lastSeen_[path] = *bytes;
    const std::string& seen = lastSeen_[path];
    return isDiskUnavailable && !seen.empty() ? std::optional(seen) : std::nullopt;
}

} // namespace ambrel
