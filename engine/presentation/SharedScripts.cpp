/*
 * Keeps the scripts that others depend on when scripts are selected, removed or merged.
 * Dependencies are found by comparing the global names that one script uses with those that
 * another defines. RemoveUnneededEventScripts() relies on AddNeededScripts() for this, while
 * AppendEventScript() compares definitions to decide whether two scripts can be joined.
 */
#include "engine/presentation/SharedScripts.h"

#include "engine/commands/script/ScriptCache.h"
#include "engine/commands/script/ScriptScanner.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/host/NameList.h"
#include "engine/host/log/Notifier.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr std::u16string_view Blanks = u" \t\r\n";

WString BodyOf(const WString& stored) {
    return ScriptText::Read(stored).body.Trimmed(Blanks);
}

std::u16string WithoutBlanks(std::u16string_view text) {
    std::u16string letters(text);
    std::erase_if(letters, [](char16_t unit) { return Blanks.find(unit) != Blanks.npos; });
    return letters;
}

} // namespace

void AddNeededScripts(const ScriptCache& scripts, std::set<WString>& names) {
    struct Script {
        WString body;
        GlobalNames shared;
    };
    std::map<WString, Script> others;
    std::set<WString> used, known;
    const auto use = [&](const WString& body) {
        for (const std::u16string_view name : FindGlobalNames(body.View()).used) used.insert(name);
        for (const std::u16string_view name : FindFunctionNames(body.View())) known.insert(name);
    };
    for (const auto& [name, text] : scripts) {
        WString body = ScriptText::Read(text).body;
        if (names.contains(name)) {
            use(body);
        } else if (!name.StartsWith(u"\"") || name.StartsWith(ScriptsOfPresentation)) {
            Script& other = others[name];
            other.body = std::move(body);
            // Scan the body in the map, not the local one, which has been moved from.
            other.shared = FindGlobalNames(other.body.View());
        }
    }
    const auto isNeeded = [&](const auto& other) {
        return std::ranges::any_of(other.second.shared.defined, [&](const auto& defined) {
            return used.contains(defined.first) && !known.contains(defined.first);
        });
    };
    // Add one script at a time and search again from the start, because its body can use further
    // names or declare functions that make another candidate unnecessary. Each round erases a
    // candidate, so the loop ends.
    for (auto next = others.begin();
         (next = std::find_if(others.begin(), others.end(), isNeeded)) != others.end(); others.erase(next)) {
        names.insert(next->first);
        use(next->second.body);
    }
}

void RemoveUnneededEventScripts(ScriptCache& scripts, std::set<WString> users) {
    AddNeededScripts(scripts, users);
    std::vector<WString> unneeded;
    for (const auto& [name, text] : scripts)
        if (name.StartsWith(ScriptsOfPresentation) && !users.contains(name)) unneeded.push_back(name);
    // Remove only after the loop above, which must not iterate over a container that changes.
    for (const WString& name : unneeded) scripts.Remove(name);
}

void AppendEventScript(ScriptCache& scripts, const WString& name, const WString& stored) {
    const WString* present = scripts.Find(name);
    const WString own = present ? BodyOf(*present) : WString(), joined = BodyOf(stored);
    if (own.IsEmpty()) return scripts.Set(name, stored);
    // Do nothing if the existing script already contains the new one, because it was pasted before.
    if (joined.IsEmpty() || (u"\n" + own + u"\n").Find((u"\n" + joined + u"\n").View()) != WString::npos)
        return;
    const GlobalNames ownNames = FindGlobalNames(own.View()), joinedNames = FindGlobalNames(joined.View());
    std::vector<WString> missing;
    bool isClear = true;
    for (const auto& [defined, statement] : joinedNames.defined) {
        const auto same = ownNames.defined.find(defined);
        const bool isThere = same != ownNames.defined.end() && !same->second.empty();
        // Definitions that differ only in blanks count as equal, e.g. "x = 1" and "x=1".
        if (statement.empty() || (isThere && WithoutBlanks(same->second) == WithoutBlanks(statement)))
            continue;
        // A name that the existing script lacks can simply be appended. Only a different
        // definition of the same name prevents joining.
        isClear &= !isThere;
        missing.emplace_back(defined);
    }
    // True if the new script begins with the whole existing script. It then replaces the existing script.
    const bool isCopy = (joined + u"\n").StartsWith((own + u"\n").View());
    // If the existing script is "a=1" and the new one "a=1", "b=2" on two lines, the new one is
    // stored alone, so "a=1" is not repeated.
    if (isClear) return scripts.Set(name, ScriptText::Store(name, isCopy ? joined : own + u"\n\n" + joined));
    // On a conflict, the stored script stays unchanged and the user is told. The call runs later,
    // so it captures copies instead of references.
    QueueDeferredCall([name, missing] {
        const WString heading = "The new scenes do not find these names, because your script\n" + name +
                                "\ndefines some of them differently.\nAdd them there under unused names:\n";
        Notifier::Current().Tell("Missing in Script", ListNames(heading, missing, UnchangedName));
    });
}

} // namespace ambrel
