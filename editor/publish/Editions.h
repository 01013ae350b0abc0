#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Published copies of the author's presentations. His settings know from which file each was made: work on a
/// copy is lost with the next edition, so the editor leads him to the original.

/// Empty for a file that is no such copy.
WString OriginalOf(const WString& edition);
/// With an empty original, the file is a presentation of its own.
void SetOriginal(const WString& edition, const WString& original);
/// Asks before an edition replaces files of somebody else.
bool MayOverwrite(const WString& question);
/// Says so, the first time that an edition is opened.
void TellOfOriginal(const WString& edition);

} // namespace ambrel
