#pragma once

#include "engine/host/WString.h"

#include "platform/ReadFile.h"

#include <cstdint>
#include <vector>

/// Files and folders by name. All names are stored names: backslashes, any letter case, "c:\" for the
/// user's data folder.
namespace ambrel {

// Parts of a name. Folders keep their last separator; what is missing is empty.
WString RemoveTrailingSeparators(const WString& path);
WString GetPathFolder(const WString& path);
WString GetPathFileName(const WString& path);
/// With its dot.
WString GetPathExtension(const WString& path);
WString GetPathWithoutExtension(const WString& path);
WString GetLastPathPart(const WString& path);
WString GetParentFolder(const WString& path);
WString GetTrailingDigits(const WString& text);
/// The part of an absolute path behind a folder that contains it.
WString GetRelativePath(const WString& path, const WString& base);
bool IsAbsolutePath(const WString& path);
/// From the root of the disk, without steps back on the way.
WString WholePath(const WString& path);
/// Whether a part of the path is "..", which leads out of the folder before it.
bool HasStepsBack(const WString& path);
/// Names are often copied together with the quotes around them.
WString WithoutQuotes(const WString& name);
/// A text as the name of a file that stays in its folder, on every machine to which it may be taken.
WString AsFileName(WString text);
/// The file of this machine, for libraries that open files themselves.
std::string NativePath(const WString& path);
/// The absolute path on this machine with all links resolved. The file need not exist.
std::string TruePath(const WString& path);
/// The stored name of such a file, for names that come from libraries or the desktop.
WString StoredPath(const std::string& nativePath);
/// A path as it is stored, and as people here write it.
WString WithBackslashes(WString path);
WString WithSlashes(WString path);
/// The file's name on this machine, with slashes. A limit leaves folders out where the name is longer.
WString ShownPath(const WString& path, int32_t mostLetters = 0);
/// The same for a file that may be missing. A name with a drive stays as it is: the place may be one on the
/// machine where the presentation was made.
WString ShownFileName(const WString& name);

// What becomes of something that is there but cannot be read at this moment.
using platform::GoOnWithNothing;
using platform::IfUnreadable;
/// For whoever writes or deletes afterwards: throws a veltroFileException that names the file or folder.
IfUnreadable ThrowUnreadable(const WString& path);

/// Whether the file opens for reading.
bool FileExists(const WString& path);
bool DirExists(const WString& path);
/// Whether nothing at all has the name, in any letter case: who may not read a file must not replace it
/// either.
bool IsNameFree(const WString& path);
/// -1 when there is no such file.
int64_t GetFileSize64(const WString& path);
/// Makes every folder that is missing on the way.
bool CreateFolderPath(const WString& path);
/// Replaces nothing.
bool RenameFile(const WString& from, const WString& to);
/// The target is replaced by a whole copy or stays as it was.
bool CopyFileOverwrite(const WString& from, const WString& to, std::string* reason = nullptr);
/// Read-only files too.
bool DeleteFileForced(const WString& path);
/// Everything in a folder, and the folder. Links are removed, never followed; a drive, the root and an
/// empty name are refused.
void DeleteFolderTree(const WString& path);

WString CurrentFolder();
/// True when it failed.
bool SetCurrentFolder(const WString& path);

struct FolderEntry {
    WString name;
    uint64_t size = 0;
    bool isFolder = false;
};
/// The entries that match a folder and a wildcard such as "c:\pictures\*.png", in the order of their names.
std::vector<FolderEntry> FolderScan(const WString& pattern, const IfUnreadable& ifUnreadable);
/// The files in a folder that ends in a backslash, with their paths, and those in the folders below it. One
/// that a link leads back into is taken once.
std::vector<FolderEntry> FilesBelow(const WString& folder, const IfUnreadable& ifUnreadable,
                                    bool recurse = true);

/// A name in the folder that is free, or an empty one when there is no such folder. `extension` has no dot.
WString MakeUniqueFileName(const WString& base, const WString& extension, const WString& folder);
/// The name itself, or the first free one with its number counted up.
WString MakeFreeNumberedName(const WString& name);

WString GetTempFolder();
/// Makes an empty file. Names made from it may stand beside it.
WString MakeTempFileName();
/// Makes an empty folder that only this user can enter. Empty when there is no room for one.
WString MakeTempFolder();
/// The same in a folder that ends in a backslash; the system's error number tells why there is none.
WString MakeTempFolder(const WString& within);
/// Removes all that this process left under such names.
void DeleteTempFiles();
/// Removes folders of that kind whose process has ended without doing so.
void DeleteAbandonedTempFolders(const WString& within);
/// The same for files, and in the folder for temporary files alone: elsewhere, names like theirs may be
/// others'.
void DeleteAbandonedTempFiles();

/// UTF-8 text; a file that is not is taken as older 8-bit text.
WString DecodeText(std::string_view bytes);

} // namespace ambrel
