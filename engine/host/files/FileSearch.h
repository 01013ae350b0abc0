#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Maximum length of a file name with its folders. Files with longer names cannot be opened.
inline constexpr size_t LongestFileName = 259;

/// Searches for a media file that does not exist under its stored name, e.g. because the presentation was
/// made on another machine or its folder was moved. On success, `name` is the new name. If the file is not
/// found and `mayAsk` is true, asks the user for it. Throws veltroCancelException if the user cancels loading
/// or publishing.
bool SearchForFile(WString& name, bool mayAsk);

/// Returns the folder under which the desktop has mounted the USB stick or disc that contains `path`. Empty
/// if `path` is on another kind of disk.
WString RemovableDiskOf(const WString& path);

/// Converts the name that a file on a USB stick or disc had on another machine to its name on this machine.
/// The names differ because desktops mount sticks in a folder named after the user. `folder` must be on the
/// same stick, otherwise the result is empty.
WString PathOnRemovableDisk(const WString& name, const WString& folder);

/// True if the user has no permission to read the file or one of the folders above it.
bool IsAccessDenied(const WString& name);

/// Forgets all folders in which files were found, and all files that the last presentation needs. Must be
/// called before a presentation is loaded.
void InitDefaultSearchFolders();

/// Tells the search that the presentation needs this file. Must be called for all its files before the first
/// search. If several files have the same name, their folders help to find the right one.
void AnnounceNeededFile(const WString& name);
void ForgetNeededFiles();

/// The user's answers to questions about missing files. They apply until the presentation is completely
/// loaded or published.
struct SearchAnswers {
    bool yesToAll = false;
    bool noToAll = false;
    /// True if the button "Cancel" stops loading or publishing the presentation. Otherwise, it only skips the
    /// missing file.
    bool cancelThrows = false;
    /// True if the user has found a missing file. The presentation should then be saved, so that it contains
    /// the new location.
    bool locatedAny = false;
};
extern SearchAnswers searchAnswers;

} // namespace ambrel
