#pragma once

#include "editor/windows/Windows.h"

#include <span>
#include <vector>

namespace ambrel {

/// Stands in ScriptEvent::scene for the presentation as a whole.
inline constexpr char16_t PresentationScripts[] = u"Presentation";

/// The events for which a presentation, a scene or an actor has a script.
std::vector<WString> ScriptEventNames(bool ofActor);
/// What the event tells apart, such as the buttons of the mouse; `pathPoints` is how many points of its path
/// an actor passes. Empty for events of one kind.
std::vector<WString> ScriptPointNames(const WString& event, int pathPoints);

/// Under which the script of an event is stored and run, such as "Lake"."Balloon"."Mouse"."Enter".
WString NameOfScript(const ScriptEvent& event);
/// The event that runs the script of that name. A script that only commands run has an empty scene.
ScriptEvent EventOfScript(const WString& name);

} // namespace ambrel
