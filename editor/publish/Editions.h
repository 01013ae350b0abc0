#pragma once

#include "engine/presentation/Publish.h"

namespace ambrel {

/// Published copies of the author's presentations. His settings know from which file each was made: work on a
/// copy is lost with the next edition, so the editor leads him to the original.

/// Empty for a file that is no such copy.
WString OriginalOf(const WString& edition);
/// With an empty original, the file is a presentation of its own.
void SetOriginal(const WString& edition, const WString& original);
/// Returns the name under which the presentation with this identity was last published as `type`, or an empty
/// text if it never was or the folder no longer exists.
WString LastEdition(const WString& identity, PublishType type);
/// Stores this name as the field "Filename" of the publish window shows it.
void SetLastEdition(const WString& identity, PublishType type, const WString& name);
/// Asks before an edition replaces files of somebody else.
bool MayOverwrite(const WString& question);
/// Says so, the first time that an edition is opened.
void TellOfOriginal(const WString& edition);

} // namespace ambrel
