#pragma once

namespace ambrel {

/// What differs between the programs of the suite. The engine is built once and asks this record.
struct HostProfile {
    enum class Kind { Editor, FullPlayer, SmallPlayer, SoloPlayer };
    enum class Need { None, Optional, Required };

    Kind kind;
    const char* name;        ///< of the program file, and of the lock that tells a second instance
    const char* versionText; ///< what the option "version" shows
    const char* logFile;     ///< stored name; a relative one lies in the user's data folder

    Need pictureFilters;
    Need renderer3D;

    /// Before "X", "Y", "Width", "Height" and "Maximised" in the remembered settings; null: not remembered.
    const char* windowSettings;
    bool keepsStatus; ///< "Running" and "Finished" in the remembered settings
    bool usesSkins;   ///< banks and style scripts of a skin folder besides the built-in ones
    bool asksForMissingFiles;
    bool usesTempFolderSetting;
    /// Before it plays a presentation whose password only protects it from being edited.
    bool asksPublishPassword;
    bool writesHardwareReport;
    /// Before a presentation starts a program or changes files that are not its own. People open what
    /// strangers have sent them with such a program.
    bool asksForPermission;

    /// Players draw while they are inactive, fit their window to the presentation, keep equal scene names
    /// and let effects work on the whole screen; the editor does the opposite of each.
    bool IsEditor() const { return kind == Kind::Editor; }
};

extern const HostProfile EditorProfile;
extern const HostProfile FullPlayerProfile;
extern const HostProfile SmallPlayerProfile;
extern const HostProfile SoloPlayerProfile;

/// The profile of the running program; the editor's until SetHostProfile was called.
const HostProfile& Host();
void SetHostProfile(const HostProfile& profile);

} // namespace ambrel
