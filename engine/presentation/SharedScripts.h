#pragma once

#include "engine/host/WString.h"

#include <set>

namespace ambrel {

class ScriptCache;

// Scripts may use functions and variables that are defined in other scripts. When scenes are copied to
// another presentation, these other scripts must be copied, too.

inline constexpr std::u16string_view ScriptsOfPresentation = u"\"Presentation\".";

/// Adds to `names` all scripts that define functions or variables for the scripts in `names`. Event scripts
/// of scenes and actors are never added.
void AddNeededScripts(const ScriptCache& scripts, std::set<WString>& names);

/// Removes event scripts of the presentation, e.g. "Presentation"."Birth". Does not remove those that define
/// functions or variables for the scripts in `users`.
void RemoveUnneededEventScripts(ScriptCache& scripts, std::set<WString> users);

/// Appends an event script of another presentation to the script that exists for the same event. If both
/// define e.g. the same function differently, the script is not added, and a message tells the author what is
/// missing.
void AppendEventScript(ScriptCache& scripts, const WString& name, const WString& stored);

} // namespace ambrel
