#pragma once

#include <filesystem>

namespace ambrel {

/// Lists the keys that the editor obeys, as tables for the help pages.
void WriteHotKeys(const std::filesystem::path& file);

} // namespace ambrel
