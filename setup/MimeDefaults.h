#pragma once

#include <string>
#include <vector>

namespace ambrel {

/// A file type, and the desktop entry that opens it by itself.
struct MimeDefault {
    std::string type;
    std::string entry;
};

// These take and give the text of a "mimeapps.list". Everything else in it stays as it is.

/// A type that has a default keeps it: the user may have chosen it.
std::string AddDefaults(std::string list, const std::vector<MimeDefault>& defaults);
/// What opens the type by such a list, or can open it by a desktop's own summary; the first choice first.
std::vector<std::string> EntriesOf(const std::string& list, const std::string& type);
/// Removes these desktop entries from all lines, also where the user has chosen them.
std::string RemoveEntries(const std::string& list, const std::vector<std::string>& entries);

} // namespace ambrel
