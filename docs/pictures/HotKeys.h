#pragma once

#include <filesystem>

namespace ambrel {

/// Writes the help page that lists the editor's keyboard shortcuts.
void WriteHotKeys(const std::filesystem::path& file);

} // namespace ambrel
