#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Tells which presentation is playing. While this object exists, actions and scripts have the permissions
/// that the user has given to this presentation. If it plays another presentation, e.g. a menu plays a
/// lesson, the lesson gets an object of its own.
class ActingPresentation {
public:
    /// `ownFolder` is where the presentation saves its files. Files that cannot be saved there go to
    /// `otherFolder`.
    ActingPresentation(const WString& file, const WString& ownFolder, const WString& otherFolder = {});
    ~ActingPresentation();
    ActingPresentation(const ActingPresentation&) = delete;
    ActingPresentation& operator=(const ActingPresentation&) = delete;

    const WString& File() const { return file_; }
    /// Returns a hash of the presentation file. Copies of the file have the same hash. If the file is
    /// changed, the hash changes when the presentation is played the next time.
    const WString& ContentsHash();
    /// True if the presentation may change the file without asking the user, because the file is in one of
    /// the presentation's own folders. Folders with all kinds of personal files, such as the desktop, do not
    /// count.
    ///
    /// If a menu plays a lesson from the menu's own folders, the lesson may also change files in these
    /// folders.
    bool MayChangeWithoutAsking(const WString& file) const;

private:
    bool IsInOwnFolders(const WString& file) const;

    const WString file_;
    const WString ownFolders_[2];
    WString contents_;
    ActingPresentation* const outer_;
};

// Actions and scripts must call these functions before they start a program or change a file. If
// HostProfile::asksForPermission is true, the user is asked. The answer applies to this presentation until
// its file changes. Each decision is written to the log.

/// True if the presentation may start a program. The question shows `commandLine` to the user.
bool MayStartProgram(const WString& commandLine);
/// True if the presentation may change the file. The user is asked separately about each hidden file, because
/// such files often configure other programs.
bool MayChangeFile(const WString& file);

} // namespace ambrel
