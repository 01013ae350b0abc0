#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Tells which presentation's actions and scripts are running, as long as this object exists. If the
/// presentation plays another presentation, a second object is created for that time.
class ActingPresentation {
public:
    /// `ownFolder` is where the presentation saves its files. Files that cannot be saved there go to
    /// `otherFolder`.
    ActingPresentation(const WString& file, const WString& ownFolder, const WString& otherFolder = {});
    ~ActingPresentation();
    ActingPresentation(const ActingPresentation&) = delete;
    ActingPresentation& operator=(const ActingPresentation&) = delete;

    const WString& File() const { return file_; }
    /// Returns a hash of the presentation file. It is the same for all copies of the file, and different
    /// after a change.
    const WString& ContentsHash();
    /// True if the presentation may change the file without asking the user. This applies to files in the
    /// presentation's own folders. If the presentation was started by another presentation from whose folders
    /// it comes, e.g. by a menu, the folders of the menu count, too. Folders for all kinds of personal files,
    /// such as the desktop, belong to no presentation.
    bool MayChangeWithoutAsking(const WString& file) const;

private:
    bool IsInOwnFolders(const WString& file) const;

    const WString file_;
    const WString ownFolders_[2];
    WString contents_;
    ActingPresentation* const outer_;
};

// Before actions and scripts start programs or change files, they must call these functions, which also write
// to the log. If the program's settings require it, the user is asked once for each presentation. His answer
// applies until the presentation file changes.

/// True if the presentation may start a program. The question shows `commandLine` to the user.
bool MayStartProgram(const WString& commandLine);
/// True if the presentation may change the file. The user is asked separately about each hidden file, because
/// such files often configure other programs.
bool MayChangeFile(const WString& file);

} // namespace ambrel
