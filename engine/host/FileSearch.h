#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Letters of a file's name with all its folders. No file opens by more.
inline constexpr size_t LongestFileName = 259;

/// Finds a media file whose stored name comes from another machine, or whose folder has moved, and puts the
/// name that opens into `name`. When nothing finds it and mayAsk is set, the user can look for it; giving up
/// may throw a veltroCancelException.
bool SearchForFile(WString& name, bool mayAsk);

/// The folder in which a desktop shows the stick or disc that holds this one; empty for all others.
WString StickOf(const WString& path);

/// What a file is called that lies on the same stick or disc as this folder, but was named on another
/// machine: desktops show those below the name of whoever has plugged them in. Empty for all others.
WString NameOnSameStick(const WString& name, const WString& folder);

/// Whether the rights of the file, or of a folder on the way to it, keep this user out.
bool IsForbidden(const WString& name);

/// Forgets the folders that the user found files in, and what was wanted. Each load of a presentation starts
/// with it.
void InitDefaultSearchFolders();

/// Tells of a file that the presentation wants, before any of them is searched for: where several have the
/// same name, it takes their folders to tell which of them was found.
void ExpectFile(const WString& name);
void ForgetExpectedFiles();

/// What the user answered for all files of one load.
struct SearchAnswers {
    bool yesToAll = false;
    bool noToAll = false;
    /// Whether "Cancel" ends the load.
    bool cancelThrows = false;
    /// Whether the user has found any, whose new places are worth saving.
    bool locatedAny = false;
};
extern SearchAnswers searchAnswers;

} // namespace ambrel
