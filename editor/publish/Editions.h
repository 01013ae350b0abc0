#pragma once

#include "engine/presentation/publishing/Publish.h"

namespace ambrel {

class Editor;

// Functions for published copies of presentations. Such a copy is called an edition. If the author edits it,
// his changes are lost when he publishes the original again. So the editor remembers from which file a copy
// was published, and tells the author to edit that file.

/// If the file `edition` is a published copy, returns the file from which it was published. Otherwise,
/// returns an empty name.
WString SourceOfPublishedFile(const WString& edition);
/// Remembers that `edition` was published from the file `original`. If `original` is empty, `edition` counts
/// as an ordinary file from then on.
void SetSourceOfPublishedFile(const WString& edition, const WString& original);
/// Returns the file name under which the open presentation was last published in the format `type`. Returns
/// an empty text if there is no such file name, or if its folder no longer exists. A moved or renamed
/// presentation keeps the file name, but a copy made with the file manager does not get that of the original.
WString LastPublishedName(const Editor& editor, PublishType type);
/// Remembers the file name under which the open presentation was published. It is suggested in the publish
/// window the next time.
void SetLastPublishedName(const Editor& editor, PublishType type, const WString& name);
/// Asks the author `question` before publishing overwrites existing files. Returns true if he agrees.
bool ConfirmOverwriting(const WString& question);
/// Tells the author that `edition` is a published copy, and where the original is. Does so only the first
/// time the copy is opened.
void ShowSourceOfPublishedCopy(const WString& edition);

} // namespace ambrel
