#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// The presentation whose actions and scripts run as long as this lives. One that plays inside another has
/// one of its own.
class ActingPresentation {
public:
    /// It keeps its files in `ownFolder`, and what that does not take in the other one.
    ActingPresentation(const WString& file, const WString& ownFolder, const WString& otherFolder = {});
    ~ActingPresentation();
    ActingPresentation(const ActingPresentation&) = delete;
    ActingPresentation& operator=(const ActingPresentation&) = delete;

    const WString& File() const { return file_; }
    /// The same for each copy of the file, and another one once it was changed.
    const WString& Contents();
    /// True if the presentation may change the file without a question. It must lie in one of its own
    /// folders, or in those of the presentation that plays this one if this one lies there, too, as a lesson
    /// below its menu. Folders that hold a person's files of all kinds, such as the desktop, belong to no
    /// presentation.
    bool Owns(const WString& file) const;

private:
    bool IsInOwnFolders(const WString& file) const;

    const WString file_;
    const WString ownFolders_[2];
    WString contents_;
    ActingPresentation* const outer_;
};

// Whatever actions and scripts do to the machine passes here first, and is written into the log. Where the
// program's profile says so, the user is asked, once for each presentation; his answer holds as long as the
// file does not change.

/// The command line of the program, as the user should see it.
bool MayStartProgram(const WString& commandLine);
/// Hidden files, which tell other programs what to do, are asked about one by one.
bool MayChangeFile(const WString& file);

} // namespace ambrel
