#pragma once

#include "engine/commands/script/ScriptNames.h"

#include <map>

namespace ambrel {

class VisionChapter;
class Vision;

/// Returns the scene to which a script for an event belongs, e.g. the scene Menu for "Menu"."Birth". Returns
/// null for other scripts.
const VisionChapter* FindSceneOfScript(const Vision& presentation, const WString& script);

/// Like VisitScriptNames(), but for a script as it is stored, i.e. with its header and markup.
WString VisitStoredScriptNames(const Vision& presentation, const WString& name, const WString& stored,
                               const ScriptNameVisitor& visit);

// Functions that update names in scripts after scenes or an actor were renamed, e.g. in
// "Scene"."Actor".hide().
void RenameScenesInScripts(Vision& presentation, const std::map<WString, WString>& newNames);
/// Updates the name of an actor in all scripts. See Vision::RenameActor().
std::vector<WString> RenameActorInScripts(Vision& presentation, const VisionChapter& scene,
                                          const WString& oldName, const WString& newName);

} // namespace ambrel
