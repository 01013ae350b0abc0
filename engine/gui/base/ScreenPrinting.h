#pragma once

#include <string>
#include <vector>

namespace ambrel {

/// The printers that the desktop knows, the default one first. The pointer says that this may take a moment.
std::vector<std::string> FindPrinters();

/// The printer to print on: the one that the user chooses, or without asking the default one. Empty when
/// there is none or he gives up.
std::string ChoosePrinter(const std::vector<std::string>& printers, bool ask);

/// Draws the main screen anew, without the questions that were on it, and prints it on one page.
bool PrintMainScreen(const std::string& printer);

} // namespace ambrel
