#pragma once

#include "engine/host/WString.h"

/// A player program that carries a packed presentation at its end. Twelve bytes close the file: the length of
/// the packed part, and a tag.
namespace ambrel {

/// Whether the file is a program at all; it need not carry anything.
bool IsProgramFile(const WString& name);

/// Copies the packed presentation into a new file. Throws veltroFileException for a program that carries
/// none, or when the disk is too full.
void ExtractFromProgram(const WString& program, const WString& packed);

/// Makes a program of a player and a packed presentation, ready to run. Throws veltroFileException.
void MakeProgram(const WString& player, const WString& packed, const WString& program);

} // namespace ambrel
