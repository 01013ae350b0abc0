#pragma once

#include <filesystem>

namespace ambrel {

/// Writes a file with tables of the editor's keyboard shortcuts. The help page uihotkeys.md includes this
/// file.
void WriteHotKeys(const std::filesystem::path& file);

} // namespace ambrel
