#pragma once

#include "engine/host/WString.h"

#include <set>

namespace ambrel {

class Editor;
class Vision;

/// Questions and messages for the author after scenes of another presentation were inserted into the open
/// one. `first` is the index of the first inserted scene.

/// Some actors of earlier scenes may stay visible in all later scenes. Asks the author whether they should
/// also stay visible in the inserted scenes.
void AskAboutPersistentActors(Editor& editor, int first, int count);

/// After scenes or actors were pasted from another presentation: lists those of their links that now open
/// scenes of the open presentation, because these scenes have the same names by chance. `pasted` holds the
/// scenes before they were inserted.
void ShowRedirectedLinks(const Editor& editor, const Vision& pasted);

/// Returns all files that actions and scripts of the open presentation name. Must be called before scenes of
/// another presentation are inserted.
std::set<WString> FilesUsedByActions(const Editor& editor);
/// Copies the documents that inserted scenes read into the folder of the open presentation, because other
/// users of that folder may not have access to the original place. Files in `his`, which FilesUsedByActions()
/// has returned, are not copied, because other people may keep them up to date.
void CopyInsertedSceneDocuments(Editor& editor, const std::set<WString>& his);

} // namespace ambrel
