#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// True if the name ends with a date or time, e.g. IMG_1402 or Report 2025. Such a number must not be increased
/// to get an unused name, because the next number may belong to another photograph or year.
bool EndsWithDate(std::u16string_view name);
/// Adds a number to a name or increases its number: Actor, Actor01, Actor02; or IMG_1402, IMG_1402_01.
/// Callers repeat this until the name is free.
void MakeUniqueName(WString& name);
/// Removes the number that MakeUniqueName has added: returns Actor for Actor02, and IMG_1402 for IMG_1402_01.
/// Returns other names unchanged.
WString NameWithoutNumber(const WString& name);

/// Turns a text into a valid name for an actor, without double quotes. Markup and scripts write the names of
/// actors between double quotes.
WString MakeActorName(WString text);

/// True if the name is a letter followed by letters, digits or "_".
bool IsValidVariableName(const WString& name);
WString MakeValidVariableName(const WString& text);

} // namespace ambrel
