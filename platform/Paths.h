#pragma once

#include <string>
#include <string_view>

/// How the names that the suite stores become files of this machine, and back. Nothing else looks at
/// separators, drives or letter case.
///
/// A stored name separates with backslashes (slashes are accepted) and ignores letter case. "c:\" is the
/// user's data folder: what a program writes for itself goes there, for its own folder may be read-only.
namespace ambrel::platform {

/// The file of this machine that a stored name means. Where no file has the name as it is written, each
/// part of it is looked for without regard to letter case; what does not exist stays as written.
std::string NativePath(std::u16string_view name);
/// The same; empty when there is no such file.
std::string ExistingPath(std::u16string_view name);
std::u16string StoredPath(std::string_view nativePath);

bool IsAbsolutePath(std::u16string_view name);
/// An absolute name comes back as it is.
std::u16string JoinPath(std::u16string_view folder, std::u16string_view name);

/// A folder that all programs of the desktop share, as a name of this machine without a slash at its end:
/// what the variable says, or its usual place in the user's home.
std::string EnvironmentFolder(const char* variable, const char* belowHome);

// Folders, as stored names that end in a backslash.

/// Where "c:\" lies; made when it is missing.
std::u16string UserFolder();
/// Where people keep their own files.
std::u16string HomeFolder();
/// Where the desktop has them keep what they write; their home where it has no such place.
std::u16string DocumentsFolder();
/// The same for films; that of their documents where it has none.
std::u16string VideosFolder();
/// Where small settings lie; made when it is missing.
std::u16string ConfigFolder();
/// Nobody else can write to it.
std::u16string TemporaryFolder();
/// The folder itself, or one in it, made for this run, when others can write to it too. Names in it may be
/// guessed, and files removed and made anew, without anybody putting his own in their place.
std::u16string PrivateFolder(std::u16string_view folder);
/// Where the running program lies.
std::u16string ProgramFolder();
std::u16string ProgramFile();

/// Programs and plug-ins are stored under names such as "Ambrel3d.dll" and "SoloRunner.exe"; this gives the
/// name that the module has on this machine.
std::u16string ModuleFileName(std::u16string_view name);

} // namespace ambrel::platform
