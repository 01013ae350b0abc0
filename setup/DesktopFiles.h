#pragma once

#include <string>

namespace ambrel {

/// Folders in which the desktop searches for programs, icons and file types: for one user or for all.
struct DesktopFolders {
    std::string data;
    std::string defaults; ///< file that assigns programs to file types

    static DesktopFolders FoldersOfUser();
    static DesktopFolders FoldersOfAllUsers();
};

// AddToDesktop and RemoveFromDesktop throw std::runtime_error with the name of the file that could not be
// read or written.

/// Adds the programs to the desktop's menu and assigns their file types. `suite` is the folder of the
/// programs.
void AddToDesktop(const DesktopFolders& folders, const std::string& suite);
void RemoveFromDesktop(const DesktopFolders& folders);

} // namespace ambrel
