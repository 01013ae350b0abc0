#pragma once

#include "engine/host/WString.h"

#include <unordered_map>

namespace ambrel {

class Vision;

// What belongs to a presentation that has been saved under another name, maybe in another folder.

/// What commands and scripts name without a whole path lies beside the presentation, and must also lie beside
/// a copy elsewhere. Documents that came from other places, as with their scenes, go there for the day on
/// which these are out of reach. Files that are there already stay. Where they are others, the copy has its
/// own under the new names that this answers.
std::unordered_map<WString, WString> TakeFilesAlong(const Vision& presentation, const WString& copy);
/// Pictures, sounds and films may be large, and are found where they are, but not on another machine.
void TellOfMediaLeftBehind(const Vision& presentation, const WString& copy);

} // namespace ambrel
