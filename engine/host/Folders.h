#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Where the running program finds its things. Filled by its start-up; all end in a backslash.
struct Folders {
    WString runPath;       ///< of the program; the program file's own folder at first
    WString installFolder; ///< empty until it is known
    WString pluginFolder;  ///< "PlugIns" beside the program at first
    WString preferenceFile;
    /// Of the presentation that was loaded last; media names without a folder are looked for there.
    WString presentationFolder;
};

Folders& ProgramFolders();

} // namespace ambrel
