#pragma once

#include <optional>
#include <string>
#include <vector>

namespace ambrel::platform {

// In file names stored in presentations, backslashes and colons separate the parts of a path. If the name of
// a file on Linux itself contains such a character, the following, similar-looking character is stored
// instead.
constexpr char16_t backslashInName = u'\u2216';
constexpr char16_t colonInName = u'\u2236';

/// Converts a file name for comparison: lower case, with real backslashes and colons, and with letters and
/// their accents combined into one character. Some systems and archives store accents separately.
std::u16string NameForComparison(std::string_view nativeName);

/// Returns the sorted names of all entries in `folder` that are equal to `name` when both are converted by
/// NameForComparison, e.g. "Cat.png" and "cat.png". Returns nothing if the folder cannot be listed. Listings
/// are cached until the folder changes.
std::optional<std::vector<std::string>> FindEntries(const std::string& folder, const std::string& name);

/// During the lifetime of this object, cached folder listings are not checked for changes. Used while
/// hundreds of files are searched for or created, e.g. on a slow network disk.
class FolderSnapshot {
public:
    FolderSnapshot();
    ~FolderSnapshot();
    FolderSnapshot(const FolderSnapshot&) = delete;
    FolderSnapshot& operator=(const FolderSnapshot&) = delete;

    static bool IsSnapshotActive();
    /// Makes FindEntries check each folder for changes once more.
    static void DiscardCachedListings();
    /// Adds a file that was just created to the cached listings, and its folder if that is new.
    static void Add(const std::string& path);
};

} // namespace ambrel::platform
