#pragma once

#include "engine/host/WString.h"

#include <set>

namespace ambrel {

class Editor;
class Vision;

/// Questions and messages for the author after scenes of another presentation were inserted into the open
/// one. `first` is the index of the first inserted scene.

/// Actors can stay visible in all later scenes. If earlier scenes contain such actors, asks the author
/// whether they should also be visible in the inserted scenes.
void AskAboutPersistentActors(Editor& editor, int first, int count);

/// Must be called after scenes or actors from another presentation were pasted. Their links may name scenes
/// that were not pasted. If the open presentation happens to have scenes with these names, the links now open
/// them. Shows a list of these links. `pasted` contains the scenes before they were inserted.
void ShowRedirectedLinks(const Editor& editor, const Vision& pasted);

/// Returns the names of all files that actions and scripts of the open presentation use. Must be called
/// before scenes of another presentation are inserted.
std::set<WString> FilesUsedByActions(const Editor& editor);
/// Copies the documents that inserted scenes read, e.g. text files, into the folder of the open presentation.
/// Skips the files in `his`, because the presentation already used them before. `his` is the result of
/// FilesUsedByActions().
void CopyInsertedSceneDocuments(Editor& editor, const std::set<WString>& his);

} // namespace ambrel
