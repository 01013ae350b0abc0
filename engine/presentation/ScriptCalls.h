#pragma once

#include "engine/commands/script/ScriptNames.h"

#include <map>

namespace ambrel {

class VisionChapter;
class Vision;

/// Returns the scene to which an event script belongs. Returns null for other scripts.
const VisionChapter* FindSceneOfScript(const Vision& presentation, const WString& script);

/// Calls VisitScriptNames() for a script in the form in which it is stored.
WString VisitStoredScriptNames(const Vision& presentation, const WString& name, const WString& stored,
                               const ScriptNameVisitor& visit);

// Functions that update names in scripts after scenes or an actor were renamed, e.g. in
// "Scene"."Actor".hide().
void RenameScenesInScripts(Vision& presentation, const std::map<WString, WString>& newNames);
/// Updates the name of an actor in all scripts. See Vision::RenameActor().
std::vector<WString> RenameActorInScripts(Vision& presentation, const VisionChapter& scene,
                                          const WString& oldName, const WString& newName);

} // namespace ambrel
