#pragma once

#include "engine/host/WString.h"

#include <map>
#include <string>
#include <vector>

namespace ambrel {

/// Finds files by the names that they had before a presentation was published or copied. Publishing renames
/// some files, but scripts may go on using the original names, because they compose them at run time.
class OriginalNames {
public:
    struct Entry {
        WString original; ///< name before publishing, in the form that ShortenedFilePath() returns
        WString file;     ///< name that the file has now
    };

    /// Returns the path of `file` relative to `folder`. If the file is not in this folder, returns only the
    /// name of its own folder and its file name, e.g. "music\song.ogg".
    static WString ShortenedFilePath(const WString& folder, const WString& file);
    /// Returns the form in which names are compared: with backslashes, ignoring case.
    static std::u16string Key(const WString& name);

    void Add(const WString& original, const WString& file);
    void Add(const OriginalNames& others);
    /// Adds a name at the start of the list. If a script uses only a file name without its folder and several
    /// files match, the first one in the list is used.
    void AddOriginalNameFirst(const WString& original, const WString& file);
    bool IsEmpty() const { return entries_.empty(); }
    const std::vector<Entry>& Entries() const { return entries_; }
    /// Returns the files whose original name may be `name`, the most similar one first. If `inAnyFolder` is
    /// true, the original folder may differ.
    std::vector<WString> Find(const WString& name, bool inAnyFolder) const;

private:
    std::vector<Entry> entries_;
    std::multimap<std::u16string, size_t> places_; ///< indices in `entries_`, by file name
};

} // namespace ambrel
