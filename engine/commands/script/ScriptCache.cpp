#include "engine/commands/script/ScriptCache.h"

#include "engine/commands/script/ScriptHost.h"
#include "engine/commands/script/ScriptInterpreter.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"

namespace ambrel {

bool ScriptHasContent(const WString& text) {
    return text.View().find_first_of(ScriptMarker) != std::u16string_view::npos;
}

const WString* ScriptCache::Find(const WString& name) const {
    const auto found = scripts_.find(name);
    return found == scripts_.end() ? nullptr : &found->second;
}

bool ScriptCache::RunScript(const WString& name, WString& value) {
    const CallTrace trace("ScriptCache::RunScript()", this);
    const WString* text = Find(name);
    if (!text || text->IsEmpty()) return false;
    return ScriptInterpreter(&world_, name, StripFormatCodes(*text)).Run(value);
}

bool ScriptCache::LoadScriptFile(const WString& path, WString& name) {
    const CallTrace trace("ScriptCache::LoadScriptFile()", this);
    std::optional<WString> text = ReadTextFileToString(path);
    if (!text) {
        LogPrintfLn("failed to load script %s", path);
        return false;
    }
    const WString base = GetPathWithoutExtension(GetPathFileName(path));
    name = base;
    for (int i = 0; scripts_.contains(name); i++) name = base + WString(i);

    if (!text->StartsWith(ScriptMarker))
        text->Insert(0, (u"ABFunction \"Global\".\"" + name + u"\"\n").View());
    text->ReplaceAll(u"|", u"||"); // a bar begins a code in stored texts
    scripts_[name] = *text;
    return true;
}

} // namespace ambrel
