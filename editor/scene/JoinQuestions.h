#pragma once

#include "engine/host/WString.h"

#include <set>

namespace ambrel {

class Editor;
class Vision;

/// Questions and messages for the author after scenes of another presentation were inserted into the open
/// one. `first` is the index of the first inserted scene.

/// Asks the author whether actors from earlier scenes should also be visible in the inserted scenes. Only
/// asks if there are actors that stay visible in all later scenes.
void AskAboutPersistentActors(Editor& editor, int first, int count);

/// Must be called after scenes or actors from another presentation were pasted. Their links may name a scene
/// that was not pasted, while the open presentation contains another scene with this name. Shows a list of
/// these links, because they now open the wrong scene. `pasted` contains the scenes before they were
/// inserted.
void ShowRedirectedLinks(const Editor& editor, const Vision& pasted);

/// Returns the names of all files that actions and scripts of the open presentation use. Must be called
/// before scenes of another presentation are inserted.
std::set<WString> FilesUsedByActions(const Editor& editor);
/// Copies the documents that inserted scenes read, e.g. text files, into the folder of the open presentation.
/// Skips the files in `his`, because the presentation already used them before. `his` is the result of
/// FilesUsedByActions().
void CopyInsertedSceneDocuments(Editor& editor, const std::set<WString>& his);

} // namespace ambrel
