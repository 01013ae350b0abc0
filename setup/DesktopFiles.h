#pragma once

#include <string>

namespace ambrel {

/// Where the desktop looks for programs, icons and file types: for one user, or for all.
struct DesktopFolders {
    std::string data;
    std::string defaults; ///< the file that says which program opens which type

    static DesktopFolders OfUser();
    static DesktopFolders OfAllUsers();
};

// Both throw std::runtime_error, whose text names the file that could not be read or written.

/// `suite` is the folder of the programs.
void AddToDesktop(const DesktopFolders& folders, const std::string& suite);
void RemoveFromDesktop(const DesktopFolders& folders);

} // namespace ambrel
