#pragma once

#include <optional>
#include <string>
#include <vector>

namespace ambrel::platform {

// Characters that separate in stored names but may stand in a name on this machine. Their look-alikes keep
// such a name in one piece, and readable.
constexpr char16_t backslashInName = u'\u2216';
constexpr char16_t colonInName = u'\u2236';

/// A name as it is compared: in lower case, with the characters that separate in stored names back in their
/// place, and with letters and their marks in one piece. Some machines and archives take those apart.
std::u16string FoldedName(std::string_view nativeName);

/// The entries of a folder whose names are compared as equal to this one, in the order of their names; none
/// for a folder that may be entered but not listed, or whose disk does not answer. Folders are remembered
/// until they change, since a missing file is looked for in many places.
std::optional<std::vector<std::string>> FindEntries(const std::string& folder, const std::string& name);

/// While one lives, folders count as unchanged: whoever looks for hundreds of files on a slow network, or
/// makes them, reads each folder once.
class FolderSnapshot {
public:
    FolderSnapshot();
    ~FolderSnapshot();
    FolderSnapshot(const FolderSnapshot&) = delete;
    FolderSnapshot& operator=(const FolderSnapshot&) = delete;

    static bool IsTaken();
    /// Something may have changed since.
    static void Renew();
    /// Only this file has come since, and perhaps its folder.
    static void Add(const std::string& path);
};

} // namespace ambrel::platform
