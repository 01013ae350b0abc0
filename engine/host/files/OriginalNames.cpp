#include "engine/host/files/OriginalNames.h"

#include "engine/host/files/Files.h"
#include "platform/files/FolderIndex.h"

#include <algorithm>
#include <array>
#include <utility>

namespace ambrel {

WString OriginalNames::ShortenedFilePath(const WString& folder, const WString& file) {
    const WString whole = WithBackslashes(AbsolutePath(file)), inside = GetRelativePath(whole, folder);
    if (inside != whole) return inside;
    const WString last = GetLastPathPart(GetPathFolder(whole)), name = GetPathFileName(whole);
    return last.IsEmpty() ? name : last + "\\" + name;
}

std::u16string OriginalNames::Key(const WString& name) {
    return platform::NameForComparison(WithBackslashes(name).ToUtf8());
}

void OriginalNames::Add(const WString& original, const WString& file) {
    const std::u16string key = Key(GetPathFileName(WithBackslashes(original)));
    const auto [first, last] = places_.equal_range(key);
    const bool isKnown = std::any_of(first, last, [&](const auto& place) {
        const Entry& entry = entries_[place.second];
        return Key(entry.original) == Key(original) && entry.file == file;
    });
    if (isKnown) return;
    places_.emplace(key, entries_.size());
    entries_.push_back({original, file});
}

void OriginalNames::Add(const OriginalNames& others) {
    for (const Entry& entry : others.entries_) Add(entry.original, entry.file);
}

void OriginalNames::AddOriginalNameFirst(const WString& original, const WString& file) {
    const OriginalNames others = std::exchange(*this, {});
    Add(original, file);
    Add(others);
}

std::vector<WString> OriginalNames::Find(const WString& name, bool inAnyFolder) const {
    if (IsEmpty()) return {};
    const std::u16string wanted = Key(name);
    enum { Same, SameFolder, OtherFolder };
    std::array<std::vector<WString>, 3> found;
    const auto [first, last] = places_.equal_range(wanted.substr(wanted.rfind(u'\\') + 1));
    for (auto place = first; place != last; ++place) {
        const Entry& entry = entries_[place->second];
        const std::u16string original = Key(entry.original);
        const bool hasFolder = original.find(u'\\') != original.npos;
        const auto likeness = original == wanted                                ? Same
                              : hasFolder && wanted.ends_with(u'\\' + original) ? SameFolder
                                                                                : OtherFolder;
        if (likeness != OtherFolder || inAnyFolder) found[likeness].push_back(entry.file);
    }
    std::vector<WString> all;
    for (const auto& files : found) all.insert(all.end(), files.begin(), files.end());
    return all;
}

} // namespace ambrel
