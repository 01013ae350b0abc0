#include "editor/scene/CopyNames.h"

#include "editor/Editor.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/presentation/StoredScriptNames.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>

namespace ambrel {

ScriptTexts ScriptsOf(const ScriptCache& scripts, const WString& owner) {
    const WString beginning = owner + u".";
    ScriptTexts own;
    for (auto script = scripts.lower_bound(beginning);
         script != scripts.end() && script->first.StartsWith(beginning.View()); ++script)
        own.insert(*script);
    return own;
}

void CopyNames::AddActor(const WString& name, const WString& newName) {
    actors_.try_emplace(name, newName);
    const WString owner = ScriptName({scene_, name}) + u".", newOwner = ScriptName({newScene_, newName});
    for (const auto& [script, text] : scripts_)
        if (script.StartsWith(owner.View()))
            events_.try_emplace(script, newOwner + u"." + script.Substring(owner.Length()));
}

void CopyNames::RenameCopiedActor(Actor& copy) const {
    copy.VisitReferencedNames([this](Names what, WString& name) {
        if (what != Names::Actor && what != Names::Script) return;
        const auto& names = what == Names::Actor ? actors_ : events_;
        if (const auto found = names.find(name); found != names.end()) name = found->second;
    });
}

void CopyNames::CopyRenamedScripts(Editor& editor) const {
    ScriptCache& scripts = editor.presentation->scripts;
    const auto owner = [this](const auto& names) { return ScriptName({newScene_, names.second}); };
    if (events_.empty() &&
        std::ranges::none_of(actors_, [&](const auto& names) { return scripts.HasScriptsOf(owner(names)); }))
        return;
    const auto rename = [this](NameInScript& name) {
        const bool isHere = name.scene.IsEmpty() || name.scene == scene_;
        const auto copy = actors_.find(name.name);
        if (name.what != NameInScript::Of::Actor || !isHere || copy == actors_.end()) return;
        name.name = copy->second;
        if (!name.scene.IsEmpty()) name.scene = newScene_;
    };
    editor.undo->Change("Undo Change Scripts", [&] {
        for (const auto& names : actors_) scripts.RemoveScriptsOf(owner(names));
        for (const auto& [from, to] : events_) {
            const WString text = VisitStoredScriptNames(*editor.presentation, to, scripts_.at(from), rename);
            scripts.Set(to, ScriptText::Store(to, ScriptText::Read(text).body));
        }
    });
}

} // namespace ambrel
