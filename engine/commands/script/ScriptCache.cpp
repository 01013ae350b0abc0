#include "engine/commands/script/ScriptCache.h"

#include "engine/commands/script/ScriptHost.h"
#include "engine/commands/script/ScriptInterpreter.h"
#include "engine/commands/script/ScriptScanner.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <utility>

namespace ambrel {

ScriptText ScriptText::Read(const WString& stored) {
    const WString text = StripFormatCodes(stored);
    const size_t header = std::min(text.View().find_first_of(ScriptMarker), text.Length());
    size_t start = std::min(FindHeaderEnd(text.View(), header) + 1, text.Length());
    if (start < text.Length() && text[start] == u'\n') ++start;
    const std::u16string_view before = text.View().substr(0, start);
    return {text.Substring(start), static_cast<int>(std::ranges::count(before, u'\n'))};
}

WString ScriptText::Store(const WString& name, const WString& body) {
    const WString owner = name.StartsWith(u"\"") ? name : u"\"Global\".\"" + name + u"\"";
    return u"|C101010" + WString(ScriptMarker) + u" " + PlainTextToMarkup(owner) + u"\n\n" +
           PlainTextToMarkup(body);
}

bool ScriptHasContent(const WString& text) {
    return text.View().find_first_of(ScriptMarker) != std::u16string_view::npos;
}

const WString* ScriptCache::Find(const WString& name) const {
    const auto found = scripts_.find(name);
    return found == scripts_.end() ? nullptr : &found->second;
}

bool ScriptCache::HasScriptsOf(const WString& owner) const {
    const auto first = scripts_.lower_bound(owner + u".");
    return first != scripts_.end() && first->first.StartsWith((owner + u".").View());
}

void ScriptCache::RemoveScriptsOf(const WString& owner) {
    const WString beginning = owner + u".";
    const auto first = scripts_.lower_bound(beginning);
    auto end = first;
    while (end != scripts_.end() && end->first.StartsWith(beginning.View())) ++end;
    scripts_.erase(first, end);
}

std::map<WString, WString> ScriptCache::Rename(const std::map<WString, WString>& names) {
    std::map<WString, WString> renamed, bodies;
    for (const auto& [oldName, newName] : names) {
        // If `oldName` begins with a quote, it is the name of a scene or an actor. The names of its scripts
        // begin with this text, and must change, too.
        const WString ofOwner = oldName.StartsWith(u"\"") ? oldName + u"." : oldName;
        for (auto script = scripts_.lower_bound(oldName); script != scripts_.end();) {
            const WString& name = script->first;
            if (!name.StartsWith(oldName.View())) break;
            if (name != oldName && (ofOwner == oldName || !name.StartsWith(ofOwner.View()))) {
                ++script;
                continue;
            }
            renamed[name] = newName + name.Substring(oldName.Length());
            bodies[name] = ScriptText::Read(script->second).body;
            script = scripts_.erase(script);
        }
    }
    for (const auto& [from, to] : renamed) scripts_[to] = ScriptText::Store(to, bodies[from]);
    return renamed;
}

bool ScriptCache::RunScript(const WString& name, WString& value, bool skipsOutsideEffects, bool* isNumber) {
    const CallTrace trace("ScriptCache::RunScript()", this);
    const WString* text = Find(name);
    if (!text || text->IsEmpty()) return false;
    const int hiddenLines = ScriptText::Read(*text).headerLines;
    ScriptInterpreter script(&world_, name, StripFormatCodes(*text), hiddenLines);
    script.skipsOutsideEffects = skipsOutsideEffects;
    const bool hasRun = script.Run(value);
    if (isNumber) *isNumber = script.IsLastValueNumber();
    return hasRun;
}

bool ScriptCache::LoadScriptFile(const WString& path, WString& name) {
    const CallTrace trace("ScriptCache::LoadScriptFile()", this);
    std::optional<WString> text = ReadTextFileToString(path);
    if (!text) {
        LogPrintfLn("failed to load script %s", PathOrNameForDisplay(path));
        return false;
    }
    const WString base = GetPathWithoutExtension(GetPathFileName(path));
    name = base;
    for (int i = 0; scripts_.contains(name); i++) name = base + WString(i);

    if (!text->StartsWith(ScriptMarker))
        text->Insert(0, (u"ABFunction \"Global\".\"" + name + u"\"\n").View());
    text->ReplaceAll(u"|", u"||"); // "|" begins a formatting code, so it must be doubled in normal text.
    scripts_[name] = *text;
    return true;
}

} // namespace ambrel
