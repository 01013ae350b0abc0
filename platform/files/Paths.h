#pragma once

#include <string>
#include <string_view>

/// Converts names of files between the form stored in presentations and paths of this machine.
///
/// In stored names, backslashes separate folders (slashes are accepted, too), and letter case is ignored.
/// "c:\" stands for the user's data folder, in which the programs write their own files.
namespace ambrel::platform {

/// Converts a stored name into a path of this machine. If there is no file of exactly this name, searches for
/// it ignoring letter case. Parts that do not exist stay as written.
std::string NativePath(std::u16string_view name);
/// Converts the stored name of an existing file into its path on this machine. Returns an empty text if there
/// is no such file.
std::string ExistingPath(std::u16string_view name);
std::u16string StoredPath(std::string_view nativePath);

bool IsAbsolutePath(std::u16string_view name);
/// Appends a name to a folder. If `name` is absolute, returns it unchanged.
std::u16string JoinPath(std::u16string_view folder, std::u16string_view name);

/// Returns a standard folder of the desktop as a path without a slash at the end: the value of the
/// environment variable, or `belowHome` in the user's home directory.
std::string EnvironmentFolder(const char* variable, const char* belowHome);

// The following functions return stored names. Those of folders end with a backslash.

/// Returns the folder that "c:\" stands for in stored names. Creates it if necessary.
std::u16string DriveCFolder();
/// The user's home directory.
std::u16string HomeFolder();
/// The desktop's documents folder, or the home directory if there is none.
std::u16string DocumentsFolder();
/// The desktop's videos folder, or the documents folder if there is none.
std::u16string VideosFolder();
/// The folder for small settings files. Creates it if necessary.
std::u16string ConfigFolder();
/// A folder for temporary files that only this user can write to.
std::u16string TemporaryFolder();
/// A folder for temporary files that are too large for TemporaryFolder(), which is in memory on some systems.
/// Other users can write to it, too.
std::u16string LargeTemporaryFolder();
/// Returns `folder` if only this user can write to it. Otherwise returns a new folder inside it, created for
/// this run, so that other users cannot replace files there.
std::u16string PrivateFolder(std::u16string_view folder);
/// The folder of the running program.
std::u16string ProgramFolder();
std::u16string ProgramFile();

/// Converts the stored name of a program or plug-in, e.g. "Ambrel3d.dll" or "SoloRunner.exe", to the name of
/// its file on this machine.
std::u16string ModuleFileName(std::u16string_view name);

} // namespace ambrel::platform
