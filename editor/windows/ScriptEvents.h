#pragma once

#include "editor/windows/Windows.h"

#include <span>
#include <vector>

namespace ambrel {

/// Value of ScriptEvent::scene for events that belong to the whole presentation instead of a scene.
inline constexpr char16_t PresentationScripts[] = u"Presentation";

/// Returns the events of actors for which the author can write a script. If `ofActor` is false, returns the
/// events of scenes and presentations instead.
std::vector<WString> ScriptEventNames(bool ofActor);
/// Returns the variants of an event, e.g. the mouse buttons or the control points of the actor's path.
/// `pathPoints` is the number of control points. Returns an empty list if there are no variants.
std::vector<WString> ScriptEventVariants(const WString& event, int pathPoints);

/// Returns the name of an event's script, e.g. "Lake"."Balloon"."Mouse"."Enter".
WString NameOfScript(const ScriptEvent& event);
/// Returns the event that runs a script with this name. If no event runs the script, because only commands
/// call it, the member `scene` of the result is empty.
ScriptEvent EventOfScript(const WString& name);

} // namespace ambrel
