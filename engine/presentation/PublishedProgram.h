#pragma once

#include "engine/host/WString.h"

#include <functional>

/// A published program consists of a player and a packed presentation at the end of the file. The last twelve
/// bytes are the length of the packed presentation and a tag.
namespace ambrel {

class VeltroFile;

/// True if the file is a program, with or without a presentation in it.
bool IsProgramFile(const WString& name);

/// True if the player contains the libraries that it needs. False if it was built without them (see
/// scripts/archives.sh) and uses those of the computer on which it runs.
bool ContainsLibraries(const WString& player);

/// Returns the offset of the packed presentation in the program file. Throws veltroFileException if there is
/// none.
uint64_t FindPackageOffset(const WString& program);

/// True if the file exists and is a program that contains a packed presentation.
bool ContainsPackage(const WString& program);

/// Returns the approximate size in bytes that a published program has in a compressed archive. Only the
/// player becomes smaller, because the packed presentation is compressed already.
int64_t EstimateCompressedSize(const WString& program);

/// Appended to the name of a published program if a folder already has that name.
inline constexpr char BesideFolder[] = " program";

/// Writes an executable program that consists of `player` and the packed `folder`, and closes the file.
/// Throws veltroFileException.
void MakeProgram(const WString& player, const WString& folder, VeltroFile& program,
                 const std::function<bool(size_t pieces)>& step);

} // namespace ambrel
