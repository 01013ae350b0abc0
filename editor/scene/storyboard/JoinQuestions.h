#pragma once

#include "engine/host/WString.h"

#include <set>

namespace ambrel {

class Editor;
class Vision;

/// Functions for adding scenes of another presentation to the open one. `first` is the index of the first
/// added scene.

/// Some actors stay visible in all later scenes. If there are any, asks the author whether they must also be
/// visible in the added scenes.
void AskAboutPersistentActors(Editor& editor, int first, int count);

/// Shows the author which pasted actions now jump to a different scene. This happens if the original scene is
/// not pasted, but the open presentation has a scene with the same name. Must be called before the scenes or
/// actors are pasted.
void ShowRedirectedLinks(const Editor& editor, const Vision& pasted);

/// Returns the names of all files that actions and scripts of the open presentation use. Must be called
/// before scenes are added.
std::set<WString> FilesUsedByActions(const Editor& editor);
/// Copies documents that the added scenes need, e.g. text files, into the folder of the open presentation.
/// `his` is the result of FilesUsedByActions(). These files are not copied, because the presentation already
/// had them.
void CopyInsertedSceneDocuments(Editor& editor, const std::set<WString>& his);

} // namespace ambrel
