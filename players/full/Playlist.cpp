#include "players/full/Playlist.h"

#include "engine/host/NameSortKey.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/WholeFile.h"
#include "engine/host/log/Log.h"
#include "platform/files/Paths.h"
#include "players/full/PlayFiles.h"

#include <algorithm>

namespace ambrel {

bool Playlist::ReadFile(const WString& file) {
    const auto bytes = ReadWholeFile(file);
    if (!bytes) return false;
    const WString text = DecodeText({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
    const WString folder = GetPathFolder(file);

    constexpr char16_t Quote = u'"';
    bool isFirst = true;
    for (size_t start = 0; start < text.Length();) {
        const size_t end = std::min(text.Find(u'\n', start), text.Length());
        WString line = text.Substring(start, end - start);
        start = end + 1;
        if (line.EndsWith(u"\r")) line.Erase(line.Length() - 1);
        if (isFirst) {
            repeat = line.Find(u"Repeat") != WString::npos;
            random = line.Find(u"Random") != WString::npos;
            isFirst = false;
        } else if (line.StartsWith({&Quote, 1})) {
            const auto pathUpTo = [&](size_t quote) {
                return WithBackslashes(
                    platform::JoinPath(folder.View(), line.Substring(1, quote - 1).View()));
            };
            const size_t next = line.Find(Quote, 1), last = line.FindLast(Quote);
            // Find the quote at the end of the file name. The name itself may contain quotes, so first try
            // the last quote in the line.
            const size_t end = last > next && FileExists(pathUpTo(last)) ? last : next;
            if (end > 1 && line.Length() > 1) entries_.push_back(pathUpTo(end));
        }
    }
    LogPrintfLn("random is %d, repeat is %d", random, repeat);
    return true;
}

void Playlist::ScanFolder(const WString& folder, bool recurse) {
    std::vector<FolderEntry> files = FilesInFolderTree(folder, TreatAsEmpty, recurse);
    std::ranges::sort(
        files, {}, [](const FolderEntry& file) { return NameSortKey(GetPathWithoutExtension(file.name)); });
    for (const FolderEntry& file : files) {
        const bool isHidden = file.name.Find(u"\\.", folder.Length() - 1) != WString::npos;
        if (!isHidden && IsFolderPlayable(file.name)) Add(file.name);
    }
}

std::optional<WString> Playlist::Next() {
    const size_t count = entries_.size();
    if (count == 0) return std::nullopt;
    size_t next = playing_ ? *playing_ + 1 : 0;
    if (random && !playing_)
        next = chance_() % count;
    else if (random && count > 1)
        next += chance_() % (count - 1); // Choose any file except the present one.
    else if (next >= count && !repeat && !random)
        return std::nullopt;
    if (playing_) before_.push_back(*playing_);
    if (before_.size() > MostBefore) before_.pop_front();
    return Play(next % count);
}

std::optional<WString> Playlist::Previous() {
    if (entries_.empty()) return std::nullopt;
    size_t previous = playing_.value_or(0);
    if (!random && previous > 0) --previous;
    if (!before_.empty()) {
        if (random) previous = before_.back();
        before_.pop_back();
    }
    return Play(previous);
}

bool Playlist::HasNextEntry() const {
    const size_t next = playing_ ? *playing_ + 1 : 0;
    return next < entries_.size() || ((random || repeat) && entries_.size() > 1);
}

bool Playlist::HasEntriesBesides(const std::set<WString>& entries) const {
    return std::ranges::any_of(entries_, [&](const WString& entry) { return !entries.contains(entry); });
}

bool PlaylistStack::HasEntriesBesides(const std::set<WString>& entries) const {
    return std::ranges::any_of(lists_, [&](const Playlist& list) { return list.HasEntriesBesides(entries); });
}

void PlaylistStack::Push(Playlist list) {
    // A playlist inside another one must not be repeated. Otherwise, the outer one would never continue.
    if (!lists_.empty()) list.random = list.repeat = false;
    lists_.push_back(std::move(list));
}

std::optional<WString> PlaylistStack::Next() {
    while (!lists_.empty()) {
        if (const auto entry = lists_.back().Next()) return entry;
        if (lists_.size() == 1) break;
        lists_.pop_back();
    }
    return std::nullopt;
}

std::optional<WString> PlaylistStack::Previous() {
    return lists_.empty() ? std::nullopt : lists_.back().Previous();
}

} // namespace ambrel
