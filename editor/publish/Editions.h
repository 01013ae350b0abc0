#pragma once

#include "engine/presentation/Publish.h"

namespace ambrel {

/// An edition is a published copy of a presentation. The user's settings store from which original file each
/// copy was published. Changes to a copy are lost when the original is published again, so the editor tells
/// the author to edit the original.

/// Returns the file from which `edition` was published, or an empty name if it is not a published copy.
WString SourceOfPublishedFile(const WString& edition);
/// Stores from which file `edition` was published. If `original` is empty, `edition` no longer counts as a
/// published copy.
void SetSourceOfPublishedFile(const WString& edition, const WString& original);
/// Returns the name under which the presentation with this identity was last published as `type`. Returns an
/// empty text if it was never published as `type` or the folder no longer exists.
WString LastPublishedName(const WString& identity, PublishType type);
/// Stores the name under which the presentation was last published, as the field "Filename" of the publish
/// window shows it.
void SetLastPublishedName(const WString& identity, PublishType type, const WString& name);
/// Asks the author `question` before publishing overwrites existing files. Returns true if he agrees.
bool ConfirmOverwriting(const WString& question);
/// Tells the author that `edition` is a published copy, and where the original is. Does so only the first
/// time the copy is opened.
void ShowSourceOfPublishedCopy(const WString& edition);

} // namespace ambrel
