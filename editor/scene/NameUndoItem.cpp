#include "editor/scene/NameUndoItem.h"

#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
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

} // namespace

NameUndoItem::NameUndoItem(Editor& editor, Subject subject, WString oldName, WString newName, WString text)
    : UndoItem(DescriptionOf(subject, oldName, newName)), editor_(editor), subject_(subject),
      oldName_(std::move(oldName)), newName_(std::move(newName)), text_(std::move(text)) {}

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

} // namespace ambrel
