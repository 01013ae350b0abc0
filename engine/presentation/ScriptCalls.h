#pragma once

#include "engine/commands/script/ScriptNames.h"

#include <map>

namespace ambrel {

class VisionChapter;
class Vision;

/// The scene to whose events the script of that name belongs; null for any other script.
const VisionChapter* FindOwner(const Vision& presentation, const WString& script);

/// As VisitScriptNames, for a script as the presentation stores it.
WString VisitScript(const Vision& presentation, const WString& name, const WString& stored,
                    const ScriptNameVisitor& visit);

// The texts of scripts name scenes and actors, as in "Scene"."Actor".hide(). They follow when some scenes, or
// an actor, get other names.
void RenameScenesInScripts(Vision& presentation, const std::map<WString, WString>& newNames);
/// See Vision::RenameActor.
std::vector<WString> RenameActorInScripts(Vision& presentation, const VisionChapter& scene,
                                          const WString& oldName, const WString& newName);

} // namespace ambrel
