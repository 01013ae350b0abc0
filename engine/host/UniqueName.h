#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// True if the name ends with a number that may be a date or time, or the number of a photograph, e.g.
/// "Report 2025" or IMG_1402. To make such a name unique, a second number is added. The next number, e.g.
/// 2026, would have another meaning.
bool EndsWithDate(std::u16string_view name);
/// Adds a number to a name or increases its number: Actor, Actor01, Actor02; or IMG_1402, IMG_1402_01.
/// Callers repeat this until the name is free.
void MakeUniqueName(WString& name);
/// Removes the number that MakeUniqueName has added: returns Actor for Actor02, and IMG_1402 for IMG_1402_01.
/// Returns other names unchanged.
WString NameWithoutNumber(const WString& name);

/// Turns a text into a valid name for an actor or a scene: replaces double quotes by single ones, because
/// scripts write these names between double quotes.
WString MakeNameForScripts(WString text);

/// True if the name is a letter followed by letters, digits or "_".
bool IsValidVariableName(const WString& name);
WString MakeValidVariableName(const WString& text);

} // namespace ambrel
