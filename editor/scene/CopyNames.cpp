#include "editor/scene/CopyNames.h"

#include "editor/Editor.h"
#include "editor/scene/UndoHistory.h"
#include "engine/presentation/PlaySession.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

ScriptTexts ScriptsOf(const ScriptCache& scripts, const WString& owner) {
    const WString beginning = owner + u".";
    ScriptTexts own;
    for (const auto& [name, text] : scripts)
        if (name.StartsWith(beginning.View())) own[name] = text;
    return own;
}

void CopyNames::AddActor(const WString& scene, const WString& name, const WString& newScene,
                         const WString& newName) {
    names_.push_back({Names::Actor, name, newName});
    AddOwner(ScriptName({scene, name}), ScriptName({newScene, newName}));
    calls_.emplace_back(ScriptName({name}) + u".", ScriptName({newName}) + u".");
}

void CopyNames::AddScene(const WString& name, const WString& newName) {
    names_.push_back({Names::Scene, name, newName});
    AddOwner(ScriptName({name}), ScriptName({newName}));
}

void CopyNames::AddOwner(const WString& owner, const WString& newOwner) {
    owners_.emplace_back(owner, newOwner);
    calls_.emplace_back(owner + u".", newOwner + u".");
    for (const auto& [name, text] : scripts_)
        if (name.StartsWith((owner + u".").View()))
            names_.push_back({Names::Script, name, newOwner + name.Substring(owner.Length())});
}

template <class Copy>
void CopyNames::RenameWith(Copy& copy, const WString& newName) const {
    // By way of names that nobody has.
    const auto between = [](size_t index) { return u"\x01" + WString(static_cast<int>(index)); };
    for (size_t i = 0; i < names_.size(); ++i)
        copy.VisitNames(Renaming{names_[i].what, names_[i].from, between(i)});
    copy.SetName(newName);
    for (size_t i = 0; i < names_.size(); ++i)
        copy.VisitNames(Renaming{names_[i].what, between(i), names_[i].to});
}

void CopyNames::Rename(Actor& copy, const WString& newName) const {
    RenameWith(copy, newName);
}

void CopyNames::Rename(VisionChapter& copy, const WString& newName) const {
    RenameWith(copy, newName);
}

WString CopyNames::Renamed(const WString& body) const {
    WString text;
    for (size_t at = 0; at < body.Length();) {
        const std::u16string_view rest = body.View().substr(at);
        // Behind a full stop a name is the second one of another call.
        const bool begins = rest.front() == u'"' && (at == 0 || body[at - 1] != u'.');
        const auto call = std::ranges::find_if(
            calls_, [&](const auto& each) { return begins && rest.starts_with(each.first.View()); });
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
        for (const auto& [what, from, to] : names_)
            if (what == Names::Script)
                scripts.Set(to, ScriptText::Store(to, Renamed(ScriptText::Read(scripts_.at(from)).body)));
    });
}

} // namespace ambrel
