#pragma once

#include "engine/host/WString.h"

#include <set>

namespace ambrel {

class ScriptCache;

// A script may use functions and variables that another one defines. These take part in a joined work, too.

inline constexpr std::u16string_view ScriptsOfPresentation = u"\"Presentation\".";

/// Adds the names of all scripts that define what these use, and so on. Those of other scenes stay there.
void AddNeededScripts(const ScriptCache& scripts, std::set<WString>& names);

/// Leaves out the events of the presentation that define nothing for the `users`.
void DropUnneededEvents(ScriptCache& scripts, std::set<WString> users);

/// Puts the script of an event of the presentation behind the one that is there, if any. Where both define a
/// name differently it stays out, and the author is told what is missing.
void JoinEventScript(ScriptCache& scripts, const WString& name, const WString& stored);

} // namespace ambrel
