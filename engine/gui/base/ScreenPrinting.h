#pragma once

#include "engine/host/WString.h"

#include <string>
#include <vector>

namespace ambrel {

class Bitmap;

/// The printers that the desktop knows, the default one first. The pointer says that this may take a moment.
std::vector<std::string> FindPrinters();

/// The printer to print on: the one that the user chooses, or without asking the default one. Empty when
/// there is none or he gives up.
std::string ChoosePrinter(const std::vector<std::string>& printers, bool ask);

/// Prints it on one page. The job has the title.
bool PrintPicture(const Bitmap& picture, const std::string& printer, const WString& title);
/// The same with the main screen, drawn anew without the questions that were on it.
bool PrintMainScreen(const std::string& printer, const WString& title);

} // namespace ambrel
