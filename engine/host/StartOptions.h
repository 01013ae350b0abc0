#pragma once

#include "engine/host/Settings.h"
#include "engine/host/WString.h"

namespace ambrel {

/// What the command line and the preference file say about diagnostics and start-up.
struct StartOptions {
    bool report = true;
    bool logHeaders = true; ///< the machine at the start of the log, a summary at its end
    bool debugKeys = true;
    bool exitOnAbort = false;
    bool assertOnAbort = false;
    bool profile = false;
    int profileSort = 0; ///< 1 percent, 2 count, 3 average; 0x80 for ascending
    int largeAllocation = 0;

    bool hardwareWizard = false;
    bool showVersion = false;
    WString preferenceFile;
    WString runPath;
    WString fileToOpen;
};
StartOptions& Options();

/// Reads the words of a command line; the first that is no option is the file to open, up to the end of the
/// line unless it is quoted. A caller that finds showVersion set tells the version and ends.
void ProcessCommandLine(const WString& commandLine);

/// Reads the preference file, or writes a commented one with the defaults.
void LoadPreferences(Settings& preferences, const WString& fileName);
/// Takes over what the section [Debug] says.
void ReadDebugSettings(const Settings& preferences);

/// In MHz; takes some 10 milliseconds the first time.
int MeasureCPUSpeed();
/// Writes the version and the machine to the log.
void LogSystemHeaders();

} // namespace ambrel
