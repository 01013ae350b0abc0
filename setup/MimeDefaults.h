#pragma once

#include <string>
#include <vector>

namespace ambrel {

/// A file type, and the desktop entry of its default program.
struct MimeDefault {
    std::string type;
    std::string entry;
};

// These functions work on the contents of a "mimeapps.list". All other lines stay unchanged.

/// Adds default programs for file types that have no default program yet. Existing defaults stay unchanged,
/// because they may be the user's choice.
std::string AddMimeDefaults(std::string list, const std::vector<MimeDefault>& defaults);
/// Removes these desktop entries from all lines, also where the user has chosen them.
std::string RemoveEntries(const std::string& list, const std::vector<std::string>& entries);

} // namespace ambrel
