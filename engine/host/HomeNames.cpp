#include "engine/host/HomeNames.h"

#include "engine/host/Files.h"
#include "platform/FolderIndex.h"

#include <algorithm>
#include <array>
#include <utility>

namespace ambrel {

WString HomeNames::SeenFrom(const WString& folder, const WString& file) {
    const WString whole = WithBackslashes(WholePath(file)), inside = GetRelativePath(whole, folder);
    if (inside != whole) return inside;
    const WString last = GetLastPathPart(GetPathFolder(whole)), name = GetPathFileName(whole);
    return last.IsEmpty() ? name : last + "\\" + name;
}

std::u16string HomeNames::Key(const WString& name) {
    return platform::FoldedName(WithBackslashes(name).ToUtf8());
}

void HomeNames::Add(const WString& home, const WString& file) {
    const std::u16string key = Key(GetPathFileName(WithBackslashes(home)));
    const auto [first, last] = places_.equal_range(key);
    const bool isKnown = std::any_of(first, last, [&](const auto& place) {
        const Entry& entry = entries_[place.second];
        return Key(entry.home) == Key(home) && entry.file == file;
    });
    if (isKnown) return;
    places_.emplace(key, entries_.size());
    entries_.push_back({home, file});
}

void HomeNames::Add(const HomeNames& others) {
    for (const Entry& entry : others.entries_) Add(entry.home, entry.file);
}

void HomeNames::Prefer(const WString& home, const WString& file) {
    const HomeNames others = std::exchange(*this, {});
    Add(home, file);
    Add(others);
}

std::vector<WString> HomeNames::Find(const WString& name, bool inAnyFolder) const {
    if (IsEmpty()) return {};
    const std::u16string wanted = Key(name);
    enum { Same, SameFolder, OtherFolder };
    std::array<std::vector<WString>, 3> found;
    const auto [first, last] = places_.equal_range(wanted.substr(wanted.rfind(u'\\') + 1));
    for (auto place = first; place != last; ++place) {
        const Entry& entry = entries_[place->second];
        const std::u16string home = Key(entry.home);
        const bool hasFolder = home.find(u'\\') != home.npos;
        const auto likeness = home == wanted                                ? Same
                              : hasFolder && wanted.ends_with(u'\\' + home) ? SameFolder
                                                                            : OtherFolder;
        if (likeness != OtherFolder || inAnyFolder) found[likeness].push_back(entry.file);
    }
    std::vector<WString> all;
    for (const auto& files : found) all.insert(all.end(), files.begin(), files.end());
    return all;
}

} // namespace ambrel
