#pragma once

#include <string>
#include <vector>

namespace ambrel::platform {

/// The printers that the desktop knows, the default one first. Empty without a printing system.
std::vector<std::string> Printers();

/// Prints a picture or a document, fitted to one page of the printer. False when it was not taken.
bool PrintFile(const std::string& file, const std::string& printer);

} // namespace ambrel::platform
