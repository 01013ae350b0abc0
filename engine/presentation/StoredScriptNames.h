#pragma once

#include "engine/commands/script/ScriptNames.h"

#include <map>

namespace ambrel {

class VisionChapter;
class Vision;

/// Returns the scene to which an event script belongs, e.g. the scene Menu for the script "Menu"."Birth".
/// Returns null for other scripts.
const VisionChapter* FindSceneOfScript(const Vision& presentation, const WString& script);

/// Calls `visit` for each name of a scene, actor or file in a script, and returns the script with the names
/// that `visit` has changed. `stored` is the script as the presentation file contains it.
WString VisitStoredScriptNames(const Vision& presentation, const WString& name, const WString& stored,
                               const ScriptNameVisitor& visit);

/// Updates the names of scenes in all scripts, e.g. in "Scene"."Actor".hide(). `newNames` maps old names to
/// new ones.
void RenameScenesInScripts(Vision& presentation, const std::map<WString, WString>& newNames);
/// Updates the name of an actor in all scripts. Returns the scripts that were not changed, because they may
/// mean an actor with the same name in another scene.
std::vector<WString> RenameActorInScripts(Vision& presentation, const VisionChapter& scene,
                                          const WString& oldName, const WString& newName);

} // namespace ambrel
