#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ambrel::platform {

/// Does with a document, folder, program or address what the user's desktop does when asked for "open",
/// "edit", "explore", "print" or "properties". A program is started with the parameters. False when nothing
/// took it.
bool ActOnDocument(std::string_view action, const std::string& target, const std::string& parameters);
/// Whether that starts a program of its own choice: the target itself, or something that desktops run instead
/// of showing it.
bool StartsProgram(std::string_view action, const std::string& target);

/// The address of a page or of somebody's mail, with the scheme that people leave out and without the blanks
/// that no program takes. Empty for other texts.
std::string AddressOf(const std::string& text);

/// Splits at blanks; a part in double quotes stays whole.
std::vector<std::string> SplitParameters(std::string_view text);

} // namespace ambrel::platform
