#pragma once

#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <functional>

namespace ambrel {

class Editor;
class Variable;

/// A window with the variables of the presentation. The author can select, add, rename and delete them.
class VariableWindow : public WindowObject {
public:
    using Answer = std::function<void(const WString& name)>;

    explicit VariableWindow(Editor& editor) : editor_(editor) {}
    ~VariableWindow() override { Uninitialise(); }
    bool Init();
    /// Opens the window. `answer` is called with the selected variable when the author clicks on Ok. Built-in
    /// variables are read-only. New variables get the value `firstValue`.
    void Choose(Answer answer, bool withBuiltIns, const WString& firstValue = {});
    /// Updates the list of variables.
    void UpdateVariableList();

    void Show() override;
    void Hide() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    class NameField;

    const Variable* Selected() const;
    void Select(const WString& name);
    /// Updates the name field and the Delete button. They are disabled for built-in variables. If no variable
    /// is selected, the author can type a name.
    void ShowSelectedVariable();
    /// If the author has typed a name while no variable was selected, selects the variable with this name.
    /// Adds it first if it does not exist. Returns false if no name was typed.
    bool SelectTypedVariable();
    /// Selects the variable with the typed name. If there is none, gives this name to the variable `renamed`,
    /// or adds a variable if `renamed` is null.
    void UseTypedName(const Variable* renamed, const WString& typed);
    void AddVariable();
    void DeleteVariable();
    void RenameVariable(const WString& text);
    /// Renames a variable. If `from` is empty, adds a variable. If `to` is empty, deletes it.
    void Change(const WString& from, const WString& to);
    void ConfirmVariableChoice();
    bool HandleKeyPress(int message, int key);

    Editor& editor_;
    Answer answer_;
    WString firstValue_;
    bool withBuiltIns_ = true;
    /// The key that was pressed in this window. If another key is released, it is ignored, because it was
    /// pressed before the window opened.
    int pressedKey_ = 0;
    /// Names of the variables in the list.
    std::vector<WString> names_;
    GuiPtr<ButtonObject> add_;
    GuiPtr<ButtonObject> delete_;
    GuiPtr<ButtonObject> ok_;
    GuiPtr<TextObject> name_;
    GuiPtr<ListViewObject> list_;
    Controls controls_{*this};
};

} // namespace ambrel
