#pragma once

#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <functional>

namespace ambrel {

class Editor;
class Variable;

/// Lists the presentation's variables. The author chooses one, makes new ones, renames and deletes them.
class VariableWindow : public WindowObject {
public:
    using Answer = std::function<void(const WString& name)>;

    explicit VariableWindow(Editor& editor) : editor_(editor) {}
    ~VariableWindow() override { Uninitialise(); }
    bool Init();
    /// Opens the window. Ok answers with the selected variable; without one nothing is answered. Built-in
    /// ones cannot be changed. New ones begin with the first value.
    void Choose(Answer answer, bool withBuiltIns, const WString& firstValue = {});
    /// The variables may be others now.
    void Follow();

    void Show() override;
    void Hide() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    const Variable* Selected() const;
    void Select(const WString& name);
    /// Name field and Delete button follow the selection. Built-in variables stay as they are.
    void ShowSelected();
    void AddVariable();
    void DeleteVariable();
    void RenameVariable(const WString& text);
    /// A name that is empty stands for no variable.
    void Change(const WString& from, const WString& to);
    void AnswerAndHide();
    bool HeardKey(int message, int key);

    Editor& editor_;
    Answer answer_;
    WString firstValue_;
    bool withBuiltIns_ = true;
    int pressedKey_ = 0;         ///< here: a release alone belongs to what had the keys before
    std::vector<WString> names_; ///< as the list shows them
    GuiPtr<ButtonObject> add_;
    GuiPtr<ButtonObject> delete_;
    GuiPtr<ButtonObject> ok_;
    GuiPtr<TextObject> name_;
    GuiPtr<ListViewObject> list_;
    Controls controls_{*this};
};

} // namespace ambrel
