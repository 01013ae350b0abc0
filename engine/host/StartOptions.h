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
    std::vector<WString> moreFiles; ///< existing files and folders named after it
};
StartOptions& Options();

/// Reads the words after the program's name. The first word that is no option is the file to open, and more
/// files may follow. A single name with blanks but without quotes is put together again.
void ProcessCommandLine(const std::vector<WString>& words);
void ProcessCommandLine(int count, char** arguments);

/// Reads the preference file, or fills it with commented defaults and writes it.
void LoadPreferences(Settings& preferences, const WString& fileName);
/// Takes over what the section [Debug] says.
void ReadDebugSettings(const Settings& preferences);

} // namespace ambrel
