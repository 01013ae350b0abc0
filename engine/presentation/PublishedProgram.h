#pragma once

#include "engine/host/WString.h"

#include <functional>

/// A player program that carries a packed presentation at its end. Twelve bytes close the file: the length of
/// the packed part, and a tag.
namespace ambrel {

class VeltroFile;

/// Whether the file is a program at all; it need not carry anything.
bool IsProgramFile(const WString& name);

/// False for a player that was built where the libraries it carries could not be had (see
/// scripts/archives.sh).
bool CarriesLibraries(const WString& player);

/// Where in the file the packed presentation begins. Throws veltroFileException for a program that carries
/// none.
uint64_t FindPackage(const WString& program);

/// False for any other file, and where there is none.
bool CarriesPackage(const WString& program);

/// Returns about how many bytes a program that carries a presentation takes in a compressed archive. Only the
/// player becomes smaller, because the packed presentation is compressed already.
int64_t SizeWhenCompressed(const WString& program);

/// Ends the name of a program where a folder has its title.
inline constexpr char BesideFolder[] = " program";

/// Writes and closes a program made of a player and a folder, which is packed into it as PackFolder does,
/// ready to run. Throws veltroFileException.
void MakeProgram(const WString& player, const WString& folder, VeltroFile& program,
                 const std::function<bool(size_t pieces)>& step);

} // namespace ambrel
