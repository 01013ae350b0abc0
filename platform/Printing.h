#pragma once

#include <string>
#include <vector>

namespace ambrel::platform {

/// The printers that the desktop knows, the default one first. Empty without a printing system.
std::vector<std::string> Printers();

/// Prints a picture or a document, whose pages are fitted to those of the printer, as one job. People know it
/// by its title; without one, by the file's name. False when it was not taken.
bool PrintFile(const std::string& file, const std::string& printer, const std::string& title = {});

} // namespace ambrel::platform
