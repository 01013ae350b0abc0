#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// The next numbered form of a name: Actor, Actor01, Actor02; and IMG_1402_01 of IMG_1402. Callers repeat it
/// while the name is in use.
void MakeUniqueName(WString& name);
/// Returns the name from which MakeUniqueName made this one: Actor of Actor02, IMG_1402 of IMG_1402_01.
/// Returns other names unchanged.
WString NameBeforeNumber(const WString& name);

/// What new actors may be called: markup and scripts put their names between double quotes.
WString MakeActorName(WString text);

/// A letter, then letters, digits and "_".
bool IsValidVariableName(const WString& name);
WString MakeValidVariableName(const WString& text);

} // namespace ambrel
