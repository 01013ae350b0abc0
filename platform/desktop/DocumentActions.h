#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ambrel::platform {

/// Opens a document, folder, program or address with the user's desktop. `action` is "open", "edit",
/// "explore", "print" or "properties". `parameters` are passed to programs. Returns false if `target` does
/// not exist or the desktop's command cannot be started, but true if there is no program for the document.
bool RunDocumentAction(std::string_view action, const std::string& target, const std::string& parameters);
/// True if RunDocumentAction would run code from `target`: a program, or a file that desktops execute instead
/// of showing it.
bool WouldRunProgram(std::string_view action, const std::string& target);

/// Completes a web or mail address: adds "https://", "http://" or "mailto:" if necessary, and encodes blanks.
/// Returns an empty text if `text` is not an address.
std::string ToUrl(const std::string& text);

/// Splits a command line at its blanks. Text in double quotes stays in one piece.
std::vector<std::string> SplitParameters(std::string_view text);

} // namespace ambrel::platform
