#pragma once

#include "engine/host/WString.h"
#include "engine/host/settings/Settings.h"

#include <vector>

namespace ambrel {

/// Options from the command line and the preference file that concern the start and error messages.
struct StartOptions {
    /// True if the log begins with information about the computer and ends with a summary.
    bool logHeaders = true;
    bool debugKeys = true;

    bool hardwareWizard = false;
    bool showVersion = false; ///< shows the version and quits
    WString answer;           ///< text that the program prints before it quits, e.g. for --help
    WString preferenceFile;
    WString runPath;
    WString fileToOpen;
    std::vector<WString> moreFiles; ///< files and folders that follow `fileToOpen` on the command line
};
StartOptions& Options();

/// Reads the command line. The first word that is not an option is the name of the file to open. The names of
/// more files may follow. If a name contains blanks but was not quoted, its words are joined again.
void ProcessCommandLine(const std::vector<WString>& words);
void ProcessCommandLine(int count, char** arguments);

/// Reads the preference file. If it does not exist, creates it with commented default values.
void LoadPreferences(Settings& preferences, const WString& fileName);
/// Applies the settings in the section [Debug].
void ReadDebugSettings(const Settings& preferences);

} // namespace ambrel
