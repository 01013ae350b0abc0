#pragma once

#include "engine/host/WString.h"

#include <map>
#include <set>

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
};

Folders& ProgramFolders();

/// A file that was installed with the programs: beside this one, or else where the settings say that the
/// suite is. The first of these when neither has it.
WString FindInstalled(const WString& name);

} // namespace ambrel
