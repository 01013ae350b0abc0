#pragma once

#include "editor/scene/UndoHistory.h"

#include <map>
#include <optional>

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
    void RenameReferences(const Renaming& renaming) override;
    void RenameCalls(const CallRenaming& renaming) override;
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

/// Scripts of the presentation come, go, or get other texts. It makes the change itself, too.
class ScriptsUndoItem : public UndoItem {
public:
    /// A name without a text stands for no script.
    using Texts = std::map<WString, std::optional<WString>>;
    ScriptsUndoItem(Editor& editor, Texts texts)
        : UndoItem("Undo Change Scripts"), editor_(editor), texts_(std::move(texts)) {}
    bool PerformUndo() override { return Swap(); }
    bool PerformRedo() override { return Swap(); }
    void RenameReferences(const Renaming& renaming) override;
    void RenameCalls(const CallRenaming& renaming) override;
    size_t MemoryUsage() const override;

private:
    bool Swap();

    Editor& editor_;
    Texts texts_;
};

} // namespace ambrel
