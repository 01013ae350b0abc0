#pragma once

#include <filesystem>

namespace ambrel {

/// Writes tables of the editor's keyboard shortcuts for the help pages.
void WriteHotKeys(const std::filesystem::path& file);

} // namespace ambrel
