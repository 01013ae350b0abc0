#pragma once

#include "platform/Geometry.h"

#include <string>
#include <vector>

namespace ambrel::platform {

/// Returns the names of the installed printers, the default printer first. Empty if there is no printing
/// system.
std::vector<std::string> Printers();

/// Prints a picture or document, scaled to the paper size. `title` is shown in the printer's queue; by
/// default, the file name. Returns false if the printing system refuses the job.
///
/// `page` is the size of the picture or of the document's pages in any unit. If the printer saves PDF files,
/// their pages get the same proportions. By default, they get those of the paper, and wide pictures are
/// turned.
bool PrintFile(const std::string& file, const std::string& printer, const std::string& title = {},
               Size page = {});

} // namespace ambrel::platform
