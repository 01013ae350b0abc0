#pragma once

#include "engine/host/OriginalNames.h"
#include "engine/host/WString.h"

#include <map>
#include <set>
#include <vector>

namespace ambrel {

/// Where the running program finds its things. Filled by its start-up; all end in a backslash.
struct Folders {
    WString runPath;      ///< of the program; the program file's own folder at first
    WString pluginFolder; ///< "PlugIns" beside the program at first
    WString preferenceFile;
    /// Of the presentation that was loaded or saved last; media names without a folder are looked for there.
    WString presentationFolder;
    /// The files that it wants, by their names without folders.
    std::map<WString, std::set<WString>> presentationFiles{};
    /// Where these lie, in the order in which it names them.
    std::vector<WString> filesFolders{};
    /// The names that its files had before it was published or copied.
    OriginalNames originalNames{};
    /// Where missing files are looked for: the program's own folders, and those that the user has shown.
    std::vector<WString> searchFolders{};
};

Folders& ProgramFolders();

/// A file that was installed with the programs: beside this one, or else where the settings say that the
/// suite is. The first of these when neither has it.
WString FindInstalled(const WString& name);

} // namespace ambrel
