#pragma once

#include "engine/host/WString.h"

#include <string>
#include <vector>

namespace ambrel {

class Bitmap;

/// Returns the printers known to the desktop. The default printer is first. Shows the busy mouse pointer,
/// because this may take a moment.
std::vector<std::string> FindPrinters();

/// Returns the printer that the user chooses, or the default printer if `ask` is false. Returns an empty name
/// if there is no printer or the user cancels.
std::string ChoosePrinter(const std::vector<std::string>& printers, bool ask);

/// Prints a picture on one page. `title` is the name of the print job.
bool PrintPicture(const Bitmap& picture, const std::string& printer, const WString& title);
/// Prints the picture on the main screen. Draws it first, so that a message box that was just closed is not
/// printed.
bool PrintMainScreen(const std::string& printer, const WString& title);

} // namespace ambrel
