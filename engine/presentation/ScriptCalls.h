#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class VisionChapter;
class Vision;

// The texts of scripts name scenes and actors, as in "Scene"."Actor".hide(). They follow when one of them
// gets another name, before it has it.
void RenameSceneInScripts(Vision& presentation, const WString& oldName, const WString& newName);
void RenameActorInScripts(Vision& presentation, const VisionChapter& scene, const WString& oldName,
                          const WString& newName);

} // namespace ambrel
