#include "editor/scene/NameUndoItem.h"

#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "engine/presentation/ScriptCalls.h"
#include "engine/presentation/Vision.h"

#include <utility>

namespace ambrel {

namespace {

WString DescriptionOf(NameUndoItem::Subject subject, const WString& oldName, const WString& newName) {
    const char* change = oldName.IsEmpty()   ? "Undo Add "
                         : newName.IsEmpty() ? "Undo Delete "
                                             : "Undo Rename ";
    return WString(change) + (subject == NameUndoItem::Variable ? "Variable" : "Script");
}

/// The script itself, or all of a scene or an actor.
WString RenamedScript(const WString& name, const Renaming& renaming) {
    const bool isOwners = renaming.from.StartsWith(u"\"") && name.StartsWith((renaming.from + u".").View());
    return name == renaming.from || isOwners ? renaming.to + name.Substring(renaming.from.Length()) : name;
}

/// Its text names it, too.
WString TextUnderName(const WString& text, const WString& name) {
    return text.IsEmpty() ? text : ScriptText::Store(name, ScriptText::Read(text).body);
}

} // namespace

NameUndoItem::NameUndoItem(Editor& editor, Subject subject, WString oldName, WString newName, WString text)
    : UndoItem(DescriptionOf(subject, oldName, newName)), editor_(editor), subject_(subject),
      oldName_(std::move(oldName)), newName_(std::move(newName)), text_(std::move(text)) {}

void NameUndoItem::RenameReferences(const Renaming& renaming) {
    if (renaming.what != (subject_ == Variable ? Names::Variable : Names::Script)) return;
    for (WString* name : {&oldName_, &newName_}) {
        if (subject_ == Variable) {
            if (*name == renaming.from) *name = renaming.to;
            continue;
        }
        const WString present = RenamedScript(*name, renaming);
        if (present != *name) text_ = TextUnderName(text_, present);
        *name = present;
    }
}

void NameUndoItem::RenameCalls(const CallRenaming& renaming) {
    if (subject_ == Script) renaming.Apply(oldName_.IsEmpty() ? newName_ : oldName_, text_);
}

bool NameUndoItem::Change(const WString& from, const WString& to) {
    if (!(subject_ == Variable ? ChangeVariable(from, to) : ChangeScript(from, to))) return false;
    editor_.bars->commands->FillCommandList();
    return true;
}

bool NameUndoItem::ChangeVariable(const WString& from, const WString& to) {
    Variables& variables = editor_.presentation->variables;
    if (!to.IsEmpty() && variables.FindVariableByName(to)) return false;
    if (from.IsEmpty()) {
        ambrel::Variable variable(to);
        variable.SetInitialValue(text_);
        variables.AddVariable(std::move(variable), false);
        return true;
    }
    const int index = variables.IndexOf(from);
    if (index < 0 || variables[index].IsBuiltIn()) return false;
    if (to.IsEmpty()) {
        text_ = variables[index].InitialValue();
        variables.DeleteVariable(index);
    } else {
        variables.RenameVariable(index, to);
        editor_.presentation->RenameVariable(from, to);
    }
    return true;
}

bool NameUndoItem::ChangeScript(const WString& from, const WString& to) {
    ScriptCache& scripts = editor_.presentation->scripts;
    if (!to.IsEmpty() && scripts.Find(to)) return false;
    if (from.IsEmpty()) {
        scripts.Set(to, text_);
        return true;
    }
    const WString* text = scripts.Find(from);
    if (!text) return false;
    if (to.IsEmpty()) {
        text_ = *text;
        scripts.Remove(from);
    } else {
        editor_.presentation->RenameScripts(from, to);
    }
    return true;
}

// --- ScriptsUndoItem ---

bool ScriptsUndoItem::Swap() {
    ScriptCache& scripts = editor_.presentation->scripts;
    bool changed = false;
    for (auto& [name, text] : texts_) {
        const WString* found = scripts.Find(name);
        std::optional<WString> present = found ? std::optional(*found) : std::nullopt;
        if (present == text) continue;
        changed = true;
        text ? scripts.Set(name, *text) : scripts.Remove(name);
        text = std::move(present);
    }
    if (changed) editor_.bars->commands->FillCommandList();
    return changed;
}

void ScriptsUndoItem::RenameReferences(const Renaming& renaming) {
    if (renaming.what != Names::Script) return;
    Texts texts;
    for (auto& [name, text] : texts_) {
        const WString present = RenamedScript(name, renaming);
        if (text && present != name) text = TextUnderName(*text, present);
        texts[present] = std::move(text);
    }
    texts_ = std::move(texts);
}

void ScriptsUndoItem::RenameCalls(const CallRenaming& renaming) {
    for (auto& [name, text] : texts_)
        if (text) renaming.Apply(name, *text);
}

size_t ScriptsUndoItem::MemoryUsage() const {
    size_t length = 0;
    for (const auto& [name, text] : texts_) length += text ? text->Length() : 0;
    return length * sizeof(char16_t);
}

} // namespace ambrel
