#include "editor/windows/VariableWindow.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/BarGadgets.h"
#include "editor/scene/undo/RecordsUndoItem.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/UniqueName.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/Events.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace key = platform::key;

/// The field for the name of a variable. While no variable is selected, the field has the text cursor, but
/// the keys that choose a variable or close the window still act on the window.
class VariableWindow::NameField : public TextObject {
public:
    explicit NameField(VariableWindow& window) : window_(window) {}

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override {
        const bool isKey = message == MSG_KEYDOWN || message == MSG_KEYUP;
        const bool ends = p1 == key::Enter || p1 == key::Escape;
        const bool isForWindow =
            isKey ? ends || p1 == key::Up || p1 == key::Down : message == MSG_CHARKEYDOWN && ends;
        if (!isForWindow || window_.Selected()) return TextObject::OnMess(sender, message, p1, p2, p3);
        if (isKey) window_.HandleKeyPress(message, static_cast<int>(p1));
        SetHandled(true);
    }

private:
    VariableWindow& window_;
};

bool VariableWindow::Init() {
    namespace icons = picture::ToolbarIconsBank;
    constexpr double width = 200, height = 250, margin = 6, top = 34, line = 24, buttonHeight = 20;
    const FX look = ChooseRequesterLook(nullptr);
    if (!Create(nullptr, {tag::Look(&look), tag::X(vscreen.GetScreenWidth() / 2 - width / 2),
                          tag::Y(vscreen.GetScreenHeight() / 2 - height / 2), tag::Width(width),
                          tag::Height(height), tag::Z(depth::ToolWindows), tag::Text("Variable"),
                          tag::Hidden(true), tag::Resizable(false), CloseButton(true)}))
        return false;
    controls_.SetCloseButtonHandler([this] { Hide(); });
    const double inner = width - 2 * margin;
    add_ = MakePictureButton(this,
                             {.x = margin, .y = top, .picture = icons::Add, .toolTip = "Add a new variable"});
    controls_.On(add_, {.released = [this] { AddVariable(); }});
    delete_ = MakePictureButton(
        this,
        {.x = margin + line, .y = top, .picture = icons::Remove, .toolTip = "Delete the current variable"});
    controls_.On(delete_, {.released = [this] { DeleteVariable(); }});
    name_.reset(new NameField(*this));
    if (!name_->Create(this,
                       {tag::X(margin + 2 * line), tag::Y(top), tag::Width(inner - 2 * line),
                        tag::Height(buttonHeight), tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
                        TextObject::Editable(true), TextObject::SelectAllOnEdit(true)}))
        return false;
    controls_.On(name_, {.changed = [this] { RenameVariable(name_->GetText()); }});
    const double listTop = top + line;
    const double okTop = height - margin - buttonHeight;
    list_ = NewObject<ListViewObject>(this, {tag::X(margin), tag::Y(listTop), tag::Width(inner),
                                             tag::Height(okTop - margin - listTop),
                                             tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
                                             ListViewObject::Mode(ListViewObject::LIST_KEEPSELECTED)});
    controls_.On(list_, {.pressed = [this] { ShowSelectedVariable(); },
                         .doubleClicked = [this] { ConfirmVariableChoice(); }});
    ok_ = NewObject<ButtonObject>(this, {tag::X((width - 70) / 2), tag::Y(okTop), tag::Width(70),
                                         tag::Height(buttonHeight), tag::Text("Ok")});
    controls_.On(ok_, {.released = [this] { ConfirmVariableChoice(); }});
    return add_ && delete_ && list_ && ok_;
}

void VariableWindow::Choose(Answer answer, bool withBuiltIns, const WString& firstValue) {
    answer_ = std::move(answer);
    firstValue_ = firstValue;
    withBuiltIns_ = withBuiltIns;
    UpdateVariableList();
    Show();
    // Deselect the variable that was selected when the window was last open.
    Select({});
}

void VariableWindow::Show() {
    if (IsVisible()) return;
    WindowObject::Show();
    // Return if the window is still being created. This function is then called before the list exists.
    if (!list_) return;
    RegisterGObject(this);
    SetKeyboardFocus(this);
}

void VariableWindow::Hide() {
    if (list_ && IsVisible()) {
        UnregisterGObject(this);
        name_->ExitEditFocus(false);
        RemoveKeyboardFocus(this);
        // Redraw the area behind the window.
        Invalidate();
    }
    WindowObject::Hide();
}

// --- List of variables ---

void VariableWindow::UpdateVariableList() {
    const Variables& variables = editor_.presentation->variables;
    std::vector<WString> names;
    for (int i = withBuiltIns_ ? 0 : BuiltInVariableCount(); i < variables.Count(); ++i)
        if (!variables[i].IsNumber()) names.push_back(variables[i].Name());
    if (names == names_) return;
    const Variable* selected = Selected();
    names_ = std::move(names);
    list_->DeleteAllRows();
    for (size_t i = 0; i < names_.size(); ++i) {
        const bool isBuiltIn = variables.FindVariableByName(names_[i])->IsBuiltIn();
        ListViewRow* row =
            list_->AddItem((isBuiltIn ? u"|Cd0d0ff" : u"|Cffd0d0") + names_[i], isBuiltIn ? -1 : 0);
        if (row) row->id = static_cast<intptr_t>(i);
    }
    Select(selected ? selected->Name() : WString());
}

void VariableWindow::Select(const WString& name) {
    const auto found = std::ranges::find(names_, name);
    list_->SelectRow(found == names_.end() ? -1 : list_->FindIndexFromId(found - names_.begin()));
    list_->MakeVisible(list_->SelectedRowIndex());
    ShowSelectedVariable();
}

const Variable* VariableWindow::Selected() const {
    const ListViewRow* row = list_->FirstSelectedRow();
    return row ? editor_.presentation->variables.FindVariableByName(names_[static_cast<size_t>(row->id)])
               : nullptr;
}

void VariableWindow::ShowSelectedVariable() {
    const Variable* variable = Selected();
    name_->ExitEditFocus(false);
    name_->SetText(variable ? variable->Name() : WString());
    name_->SetEnabled(!variable || !variable->IsBuiltIn());
    delete_->SetEnabled(variable && !variable->IsBuiltIn());
    if (!variable && IsVisible()) name_->BeginTyping();
}

bool VariableWindow::SelectTypedVariable() {
    if (Selected() || name_->GetText().IsEmpty()) return false;
    UseTypedName(nullptr, name_->GetText());
    return true;
}

void VariableWindow::UseTypedName(const Variable* renamed, const WString& typed) {
    const Variables& variables = editor_.presentation->variables;
    WString name = MakeValidVariableName(typed);
    if (const Variable* existing = variables.FindTypedVariable(name, withBuiltIns_, renamed))
        return Select(existing->Name());
    while (variables.FindVariableByName(name, renamed)) MakeUniqueName(name);
    Change(renamed ? renamed->Name() : WString(), name);
}

void VariableWindow::AddVariable() {
    if (SelectTypedVariable()) return;
    WString name = "Var_01";
    while (editor_.presentation->variables.FindVariableByName(name)) MakeUniqueName(name);
    Change({}, name);
    name_->BeginTyping();
}

void VariableWindow::DeleteVariable() {
    const Variable* variable = Selected();
    if (!variable || variable->IsBuiltIn()) return;
    Change(variable->Name(), {});
}

void VariableWindow::Change(const WString& from, const WString& to) {
    ChangeVariable(editor_, from, to, firstValue_);
    UpdateVariableList();
    Select(to);
}

void VariableWindow::RenameVariable(const WString& text) {
    const Variable* variable = Selected();
    if (!variable || variable->IsBuiltIn()) return;
    if (text.IsEmpty() || text == variable->Name()) return ShowSelectedVariable();
    UseTypedName(variable, text);
}

void VariableWindow::ConfirmVariableChoice() {
    SelectTypedVariable();
    const Variable* variable = Selected();
    const WString name = variable ? variable->Name() : WString();
    Hide();
    if (variable && answer_) answer_(name);
}

// --- Messages of the controls ---

void VariableWindow::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    WindowObject::OnMess(sender, message, p1, p2, p3);
    if (message == MSG_KEYDOWN || message == MSG_KEYUP)
        SetHandled(HandleKeyPress(message, static_cast<int>(p1)));
}

bool VariableWindow::HandleKeyPress(int message, int number) {
    const bool down = message == MSG_KEYDOWN;
    const bool released = !down && std::exchange(pressedKey_, 0) == number;
    if (down) pressedKey_ = number;
    switch (number) {
    case key::Enter:
        if (released) ConfirmVariableChoice();
        return true;
    case key::Escape:
        // While the author edits a name, this code is not reached, because the name field handles Escape.
        if (!down) Hide();
        return true;
    case key::Delete:
        if (released) DeleteVariable();
        return true;
    default: return down && list_->SelectRowByKey(number);
    }
}

} // namespace ambrel
