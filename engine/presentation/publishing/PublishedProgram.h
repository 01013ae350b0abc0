#pragma once

#include "engine/host/WString.h"

#include <functional>

/// A published program consists of a player and a packed presentation at the end of the file. The last twelve
/// bytes are the length of the packed presentation and a tag.
namespace ambrel {

class VeltroFile;

/// True if the file is a program, with or without a presentation in it.
bool IsProgramFile(const WString& name);

/// True if the player contains all libraries that it needs. False if it uses the libraries of the computer on
/// which it runs.
bool ContainsLibraries(const WString& player);

/// Returns the position in the program file at which the packed presentation begins. Throws
/// veltroFileException if the program contains none.
uint64_t FindPackageOffset(const WString& program);

/// True if the file exists and is a program that contains a packed presentation.
bool ContainsPackage(const WString& program);

/// Returns the approximate size in bytes of a published program in a compressed archive. Only the player
/// becomes smaller, because the presentation is already compressed.
int64_t EstimateCompressedSize(const WString& program);

/// Added to the name of a published program if a folder with the same name exists.
inline constexpr char BesideFolder[] = " program";

/// Writes a program that consists of the program file `player` and the packed files in `folder`, and closes
/// the file. Throws veltroFileException if this fails.
void MakeProgram(const WString& player, const WString& folder, VeltroFile& program,
                 const std::function<bool(size_t pieces)>& step);

} // namespace ambrel
