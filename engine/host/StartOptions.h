#pragma once

#include "engine/host/Settings.h"
#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// What the command line and the preference file say about diagnostics and start-up.
struct StartOptions {
    bool logHeaders = true; ///< the machine at the start of the log, a summary at its end
    bool debugKeys = true;

    bool hardwareWizard = false;
    bool showVersion = false; ///< the program tells its version and ends
    WString answer;           ///< for who asks on a terminal: the program prints it and ends
    WString preferenceFile;
    WString runPath;
    WString fileToOpen;
};
StartOptions& Options();

/// Reads the words behind the program's name. The first that is no option is the file to open; a name with
/// blanks that nobody quoted is put together again.
void ProcessCommandLine(const std::vector<WString>& words);
void ProcessCommandLine(int count, char** arguments);

/// Reads the preference file, or fills it with commented defaults and writes it.
void LoadPreferences(Settings& preferences, const WString& fileName);
/// Takes over what the section [Debug] says.
void ReadDebugSettings(const Settings& preferences);

} // namespace ambrel
