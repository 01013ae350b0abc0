#pragma once

#include <string>

namespace ambrel {

/// The printer to print on: the one that the user chooses, or without asking the default one. Empty when
/// there is none or he gives up.
std::string ChoosePrinter(bool ask);

/// Draws the main screen anew, without the questions that were on it, and prints it on one page.
bool PrintMainScreen(const std::string& printer);

} // namespace ambrel
