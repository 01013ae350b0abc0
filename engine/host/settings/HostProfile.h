#pragma once

namespace ambrel {

/// The differences between the editor and the players. All of them use the same engine, which reads its
/// settings from this structure.
struct HostProfile {
    enum class Kind { Editor, FullPlayer, SmallPlayer, SoloPlayer };
    enum class Need { None, Optional, Required };

    Kind kind;
    /// Name of the program file. The locks that running editors hold are named after it, too.
    const char* name;
    /// Text shown by the option "version".
    const char* versionText;
    /// Name of the log file. A relative name is in the user's data folder.
    const char* logFile;

    Need pictureFilters;
    Need renderer3D;

    /// Start of the names under which the window's position is saved, e.g. "Window" for "WindowX" and
    /// "WindowY". Null if the position is not saved.
    const char* windowSettings;
    /// True if the program writes "Running" to the settings when it starts, and "Finished" when it ends.
    bool keepsStatus;
    /// True if the program uses the picture banks and style scripts of a skin folder in addition to the
    /// built-in ones.
    bool usesSkins;
    bool asksForMissingFiles;
    bool usesTempFolderSetting;
    /// True if the program asks for the password when it opens a published presentation, even if the password
    /// only protects against editing, not against playing.
    bool asksPublishPassword;
    bool writesHardwareReport;
    /// True if the program asks the user before a presentation starts another program or changes files
    /// outside its folder. This protects users who open presentations from strangers.
    bool asksForPermission;

    /// True for the editor, false for the players. Unlike the editor, players fit their window to the
    /// presentation and continue to draw while another program is active.
    bool IsEditor() const { return kind == Kind::Editor; }
};

extern const HostProfile EditorProfile;
extern const HostProfile FullPlayerProfile;
extern const HostProfile SmallPlayerProfile;
extern const HostProfile SoloPlayerProfile;

/// Returns the profile of the running program. It is the editor's until SetHostProfile is called.
const HostProfile& Host();
void SetHostProfile(const HostProfile& profile);

} // namespace ambrel
