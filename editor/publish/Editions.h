#pragma once

#include "engine/presentation/Publish.h"

namespace ambrel {

/// An edition is a published copy of a presentation. The user's settings store the original file of each
/// edition. Changes to an edition are lost when the original is published again, so the editor directs the
/// author to the original.

/// Returns the file from which `edition` was published, or an empty name if it is not a published copy.
WString SourceOfPublishedFile(const WString& edition);
/// Stores from which file `edition` was published. If `original` is empty, `edition` counts as a presentation
/// of its own.
void SetSourceOfPublished(const WString& edition, const WString& original);
/// Returns the name under which the presentation with this identity was last published as `type`, or an empty
/// text if it never was or the folder no longer exists.
WString LastPublishedName(const WString& identity, PublishType type);
/// Stores the name under which the presentation was last published, as the field "Filename" of the publish
/// window shows it.
void SetLastPublishedName(const WString& identity, PublishType type, const WString& name);
/// Asks the author `question` before publishing overwrites existing files. Returns true if he agrees.
bool ConfirmOverwriting(const WString& question);
/// Tells the author that `edition` is a published copy, and where the original is. Does so only the first
/// time the copy is opened.
void ShowOriginalOfEdition(const WString& edition);

} // namespace ambrel
