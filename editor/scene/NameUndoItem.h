#pragma once

#include "editor/scene/UndoHistory.h"

namespace ambrel {

/// A variable or a script of the presentation comes, goes or gets another name. It makes the change itself:
/// `undo->Perform(...)`.
class NameUndoItem : public UndoItem {
public:
    enum Subject { Variable, Script };

    /// Without an old name the thing is new, without a new one it is deleted.
    NameUndoItem(Editor& editor, Subject subject, WString oldName, WString newName, WString text = {});
    bool PerformUndo() override { return Change(newName_, oldName_); }
    bool PerformRedo() override { return Change(oldName_, newName_); }
    size_t MemoryUsage() const override { return text_.Length() * sizeof(char16_t); }

private:
    bool Change(const WString& from, const WString& to);
    bool ChangeVariable(const WString& from, const WString& to);
    bool ChangeScript(const WString& from, const WString& to);

    Editor& editor_;
    Subject subject_;
    WString oldName_;
    WString newName_;
    WString text_; ///< the script, or the variable's first value, while it is not there
};

} // namespace ambrel
