#pragma once

#include "engine/host/WString.h"

#include "platform/files/ReadFile.h"

#include <cstdint>
#include <vector>

/// Functions for files and folders. They take names in the stored form: with backslashes, in any letter case,
/// and "c:\" for the user's data folder.
namespace ambrel {

// The following functions return a part of a path, or an empty text if the path does not contain this part.
// Folders are returned with a backslash at the end.
WString RemoveTrailingSeparators(const WString& path);
WString GetPathFolder(const WString& path);
WString GetPathFileName(const WString& path);
/// Returns the extension with its dot.
WString GetPathExtension(const WString& path);
WString GetPathWithoutExtension(const WString& path);
WString GetLastPathPart(const WString& path);
WString GetParentFolder(const WString& path);
WString GetTrailingDigits(const WString& text);
/// Returns an absolute path without its beginning `base`, i.e. relative to that folder.
WString GetRelativePath(const WString& path, const WString& base);
bool IsAbsolutePath(const WString& path);
/// Returns the absolute path, without ".." if possible.
WString AbsolutePath(const WString& path);
/// True if a part of the path is "..", which means the parent folder.
bool HasDotDotPart(const WString& path);
/// Removes quotes around a file name, because names are often copied together with their quotes.
WString WithoutQuotes(const WString& name);
/// Turns a text into a valid file name for all systems, by replacing characters such as slashes.
WString ToValidFileName(WString text);
/// Returns the path on this machine, for libraries that open files themselves.
std::string NativePath(const WString& path);
/// Returns the absolute path on this machine with all links resolved. The file need not exist.
std::string ResolvedPath(const WString& path);
/// True if `path` is the folder itself or inside it. Both must be paths returned by ResolvedPath.
bool IsWithinFolder(const std::string& path, const std::string& folder);
/// Returns the stored form of a native path, e.g. of a path from a library or the desktop.
WString StoredPath(const std::string& nativePath);
/// Convert a path between its stored form with backslashes and the form with slashes that users know.
WString WithBackslashes(WString path);
WString WithSlashes(WString path);
/// Returns the path on this machine with slashes, to be shown to the user. If it is longer than
/// `mostLetters`, leaves out some of its folders.
WString PathForDisplay(const WString& path, int32_t mostLetters = 0);
/// Returns the name of a file that may be missing, to be shown to the user. A name with a drive letter
/// usually stays unchanged, because it may belong to the machine where the presentation was made. All other
/// names are converted to paths of this machine.
WString PathOrNameForDisplay(const WString& name);

// IfUnreadable is the type of functions that are called if a file or folder exists but cannot be read. Pass
// TreatAsEmpty to treat such a file or folder as empty.
using platform::IfUnreadable;
using platform::TreatAsEmpty;
/// Returns a function for the parameter `ifUnreadable` of other functions. It throws a veltroFileException
/// with the name of the file or folder. Pass it if you write or delete files afterwards. Otherwise, an
/// unreadable folder would seem to be empty, and its contents could be lost.
IfUnreadable UnreadableFileThrower(const WString& path);

/// True if the file exists and can be read.
bool FileExists(const WString& path);
bool DirExists(const WString& path);
/// True if no file or folder has this name, in any letter case. Returns false for a file that exists but
/// cannot be read, because it must not be replaced.
bool IsNameFree(const WString& path);
/// Returns -1 if there is no such file.
int64_t GetFileSize64(const WString& path);
/// Creates a folder and all missing folders above it.
bool CreateFolderPath(const WString& path);
/// Renames or moves a file. Fails if the target exists.
bool RenameFile(const WString& from, const WString& to);
/// Copies a file and replaces the target. If copying fails, the target stays unchanged.
bool CopyFileOverwrite(const WString& from, const WString& to, std::string* reason = nullptr);
/// Deletes a file, even if it is read-only.
bool DeleteFileForced(const WString& path);
/// Deletes a folder with all its contents. Links are deleted, but not the files to which they lead. Does
/// nothing for the user's data folder and the folders above it.
void DeleteFolderTree(const WString& path);

WString CurrentFolder();
/// Changes the current folder of the program. Returns false if this succeeded, and true if it failed.
bool SetCurrentFolder(const WString& path);

struct FolderEntry {
    WString name;
    uint64_t size = 0;
    bool isFolder = false;
};
/// Returns the files and folders that match a pattern such as "c:\pictures\*.png", sorted by name.
std::vector<FolderEntry> ListFolderEntries(const WString& pattern, const IfUnreadable& ifUnreadable);
/// Returns all files in a folder and its subfolders, with their paths. `folder` must end in a backslash.
/// Links to other folders are followed, but each folder is listed only once. `skipped` receives the paths of
/// links and subfolders that were left out, e.g. because they cannot be read.
std::vector<FolderEntry> FilesInFolderTree(const WString& folder, const IfUnreadable& ifUnreadable,
                                           bool recurse = true, std::vector<WString>* skipped = nullptr);

/// Returns a name for a new file in `folder`, or an empty name if the folder does not exist. `extension` has
/// no dot.
WString MakeUniqueFileName(const WString& base, const WString& extension, const WString& folder);
/// Returns `name`, or if a file has that name, the name with the next free number.
WString MakeFreeNumberedName(const WString& name);

WString GetTempFolder();
/// Creates an empty temporary file and returns its name. The caller can create more temporary files by
/// appending something to this name. DeleteTempFiles deletes them, too.
WString MakeTempFileName();
/// Creates an empty temporary folder that only this user can access. Returns an empty name if that fails.
WString MakeTempFolder();
/// Creates a temporary folder in the folder `within`, which must end in a backslash. If that fails, returns
/// an empty name, and errno contains the reason.
WString MakeTempFolder(const WString& within);
/// Deletes all temporary files and folders that this process has created.
void DeleteTempFiles();
/// Deletes temporary folders in `within` whose process has ended without deleting them.
void DeleteAbandonedTempFolders(const WString& within);
/// Deletes temporary files whose process has ended without deleting them. Only searches the usual folder for
/// temporary files. In other folders, a file with a similar name may belong to the user.
void DeleteAbandonedTempFiles();

/// Converts the contents of a text file from UTF-8, or from an older 8-bit encoding if they are not valid
/// UTF-8.
WString DecodeText(std::string_view bytes);

} // namespace ambrel
