#pragma once

#include "engine/host/WString.h"

#include <set>

namespace ambrel {

class Editor;
class Vision;

/// What the author decides when scenes of another work have joined his: `first` is the index of the first of
/// them.

/// Whether his actors that stay on in all later scenes do so in these, too.
void AskWhatStaysOn(Editor& editor, int first, int count);

/// After scenes or actors were pasted from another work: says which of their links lead to scenes of this
/// one, since these only happen to have the same names. `pasted` holds the scenes before they join.
void TellOfNewTargets(const Editor& editor, const Vision& pasted);

/// The files that his actions and scripts name before another work joins.
std::set<WString> NamedFiles(const Editor& editor);
/// Documents that the other work reads lie beside his, too, from now on: who shares that folder may not get
/// at them elsewhere. His own stay where he reads them, since others may keep them up to date.
void BringDocuments(Editor& editor, const std::set<WString>& his);

} // namespace ambrel
