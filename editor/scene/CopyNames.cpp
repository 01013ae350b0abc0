#include "editor/scene/CopyNames.h"

#include "editor/Editor.h"
#include "editor/scene/UndoHistory.h"
#include "engine/presentation/PlaySession.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Calls visit(name, text) for all scripts of an owner.
template <class Scripts, class Visit>
void ForScriptsOf(const Scripts& scripts, const WString& owner, Visit&& visit) {
    const WString beginning = owner + u".";
    for (auto script = scripts.lower_bound(beginning);
         script != scripts.end() && script->first.StartsWith(beginning.View()); ++script)
        visit(script->first, script->second);
}

} // namespace

ScriptTexts ScriptsOf(const ScriptCache& scripts, const WString& owner) {
    ScriptTexts own;
    ForScriptsOf(scripts, owner, [&own](const WString& name, const WString& text) { own[name] = text; });
    return own;
}

void CopyNames::AddActor(const WString& scene, const WString& name, const WString& newScene,
                         const WString& newName) {
    names_.try_emplace({Names::Actor, name}, newName);
    AddOwner(ScriptName({scene, name}), ScriptName({newScene, newName}));
    calls_.try_emplace(ScriptName({name}) + u".", ScriptName({newName}) + u".");
}

void CopyNames::AddScene(const WString& name, const WString& newName) {
    names_.try_emplace({Names::Scene, name}, newName);
    AddOwner(ScriptName({name}), ScriptName({newName}));
}

void CopyNames::AddOwner(const WString& owner, const WString& newOwner) {
    owners_.emplace_back(owner, newOwner);
    calls_.try_emplace(owner + u".", newOwner + u".");
    ForScriptsOf(scripts_, owner, [&](const WString& name, const WString&) {
        names_.try_emplace({Names::Script, name}, newOwner + name.Substring(owner.Length()));
    });
}

void CopyNames::Change(Names what, WString& name) const {
    const auto found = names_.find({what, name});
    if (found != names_.end()) name = found->second;
}

void CopyNames::ChangeIn(Actor& copy) const {
    copy.VisitNames([this](Names what, WString& name) { Change(what, name); });
}

void CopyNames::ChangeIn(VisionChapter& copy) const {
    copy.VisitNames([this](Names what, WString& name) { Change(what, name); });
}

WString CopyNames::Renamed(const WString& body) const {
    constexpr std::u16string_view End = u"\".";
    WString text;
    for (size_t at = 0; at < body.Length();) {
        const std::u16string_view rest = body.View().substr(at);
        auto call = calls_.end();
        // Behind a full stop a name is the second one of another call.
        const bool begins = rest.front() == u'"' && (at == 0 || body[at - 1] != u'.');
        const size_t one = begins ? rest.find(End, 1) : rest.npos;
        if (one != rest.npos) {
            const size_t next = one + End.size();
            const size_t two = rest.substr(next).starts_with(u'"') ? rest.find(End, next + 1) : rest.npos;
            if (two != rest.npos) call = calls_.find(rest.substr(0, two + End.size()));
            if (call == calls_.end()) call = calls_.find(rest.substr(0, next));
        }
        text += call == calls_.end() ? body.Substring(at, 1) : call->second;
        at += call == calls_.end() ? 1 : call->first.Length();
    }
    return text;
}

void CopyNames::AddScripts(Editor& editor) const {
    if (scripts_.empty() && std::ranges::none_of(owners_, [&editor](const auto& owner) {
            return editor.presentation->scripts.HasScriptsOf(owner.second);
        }))
        return;
    editor.undo->Change("Undo Change Scripts", [&] {
        ScriptCache& scripts = editor.presentation->scripts;
        for (const auto& [owner, newOwner] : owners_) scripts.RemoveScriptsOf(newOwner);
        for (const auto& names : owners_) {
            ForScriptsOf(scripts_, names.first, [&](const WString& name, const WString& text) {
                const WString to = names.second + name.Substring(names.first.Length());
                scripts.Set(to, ScriptText::Store(to, Renamed(ScriptText::Read(text).body)));
            });
        }
    });
}

} // namespace ambrel
