#pragma once

#include "engine/host/WString.h"

#include <set>

namespace ambrel {

class ScriptCache;

// Scripts may use functions and variables that are defined in other scripts. When scenes are copied to
// another presentation, these other scripts must be copied, too.

inline constexpr std::u16string_view ScriptsOfPresentation = u"\"Presentation\".";

/// The scripts in `names` may use functions and variables that other scripts define. Adds the names of these
/// other scripts. Ignores scripts of other scenes.
void AddNeededScripts(const ScriptCache& scripts, std::set<WString>& names);

/// Removes all event scripts of the presentation. Only those stay that define functions or variables for the
/// scripts in `users`.
void RemoveUnneededEventScripts(ScriptCache& scripts, std::set<WString> users);

/// Appends an event script of another presentation to the script that exists for the same event. If both
/// define e.g. the same function differently, the script is not added, and a message tells the author what is
/// missing.
void AppendEventScript(ScriptCache& scripts, const WString& name, const WString& stored);

} // namespace ambrel
