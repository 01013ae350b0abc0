#pragma once

#include "engine/host/WString.h"
#include "engine/host/files/OriginalNames.h"

#include <map>
#include <set>
#include <vector>

namespace ambrel {

/// Folders and files of the running program. Set when the program starts. All folders end in a backslash.
struct Folders {
    /// Folder in which the programs of the suite are installed. At the start, this is the folder of the
    /// running program.
    WString runPath;
    /// Folder of the plug-ins. At the start, this is the folder "PlugIns" beside the running program.
    WString pluginFolder;
    WString preferenceFile;
    /// Folder of the presentation that was loaded or saved last. Media files without a folder in their name
    /// are searched there.
    WString presentationFolder;
    /// All files that the presentation uses, by name. The key is the file name without its folder. The value
    /// contains the complete paths of all files with that name.
    std::map<WString, std::set<WString>> presentationFiles{};
    /// Folders that contain files of the presentation, in the order in which the presentation names the
    /// files.
    std::vector<WString> filesFolders{};
    /// Names that files of the presentation had before it was published or copied.
    OriginalNames originalNames{};
    /// Folders in which missing files are searched: those of the program, and those where the user has found
    /// files.
    std::vector<WString> searchFolders{};
};

Folders& ProgramFolders();

/// Returns the path of a file that was installed with the programs. Searches the folder of the running
/// program, then the installation folder from the settings. If the file is missing, returns the path that it
/// should have in the folder of the running program.
WString FindInstalledFile(const WString& name);

} // namespace ambrel
