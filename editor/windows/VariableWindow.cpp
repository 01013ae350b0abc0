#include "editor/windows/VariableWindow.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/BarGadgets.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/KeyFocus.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/host/UniqueName.h"
#include "engine/presentation/Vision.h"
#include "platform/Events.h"

#include <utility>

namespace ambrel {

namespace key = platform::key;

bool VariableWindow::Init() {
    namespace icons = picture::ToolbarIconsBank;
    constexpr double width = 200, height = 250, margin = 6, top = 34, line = 24, buttonHeight = 20;
    if (!Create(nullptr, {tag::X(vscreen.GetScreenWidth() / 2 - width / 2),
                          tag::Y(vscreen.GetScreenHeight() / 2 - height / 2), tag::Width(width),
                          tag::Height(height), tag::Z(300000000), tag::Text("Variable"), tag::Hidden(true),
                          tag::Resizable(false), CloseButton(true)}))
        return false;
    const double inner = width - 2 * margin;
    add_ = MakePictureButton(
        this, {.id = Add, .x = margin, .y = top, .picture = icons::Add, .toolTip = "Add a new variable"});
    delete_ = MakePictureButton(this, {.id = Delete,
                                       .x = margin + line,
                                       .y = top,
                                       .picture = icons::Remove,
                                       .toolTip = "Delete the current variable"});
    name_ = MakeTextField(this, Name, margin + 2 * line, top, inner - 2 * line);
    const double listTop = top + line;
    const double okTop = height - margin - buttonHeight;
    list_ = NewObject<ListViewObject>(this, {tag::X(margin), tag::Y(listTop), tag::Width(inner),
                                             tag::Height(okTop - margin - listTop), tag::Id(List),
                                             tag::BackColour(47, 91, 156),
                                             tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
                                             ListViewObject::Mode(ListViewObject::LIST_KEEPSELECTED)});
    ok_ = NewObject<ButtonObject>(this, {tag::X((width - 70) / 2), tag::Y(okTop), tag::Width(70),
                                         tag::Height(buttonHeight), tag::Id(Ok), tag::Text("Ok")});
    return add_ && delete_ && name_ && list_ && ok_;
}

void VariableWindow::Choose(Answer answer) {
    answer_ = std::move(answer);
    FillList();
    ShowSelected();
    Show();
}

void VariableWindow::Show() {
    if (IsVisible()) return;
    WindowObject::Show();
    if (!list_) return; // still being made
    RegisterGObject(this);
    SetKeyboardFocus(this);
}

void VariableWindow::Hide() {
    if (list_ && IsVisible()) {
        UnregisterGObject(this);
        RemoveKeyboardFocus(this);
    }
    WindowObject::Hide();
}

// --- The list ---

void VariableWindow::FillList() {
    const Variables& variables = editor_.presentation->variables;
    list_->DeleteAllRows();
    for (int i = 0; i < variables.Count(); ++i) {
        const Variable& variable = variables[i];
        const WString colour = variable.IsBuiltIn() ? "|Cd0d0ff" : "|Cffd0d0";
        ListViewRow* row = list_->AddItem(colour + variable.Name(), variable.IsBuiltIn() ? -1 : 0);
        if (row) row->id = i;
    }
}

int VariableWindow::SelectedIndex() const {
    const ListViewRow* row = list_->FirstSelectedRow();
    return row ? static_cast<int>(row->id) : -1;
}

Variable* VariableWindow::Selected() const {
    const int index = SelectedIndex();
    return index < 0 ? nullptr : &editor_.presentation->variables[index];
}

void VariableWindow::ShowSelected() {
    const Variable* variable = Selected();
    const bool isOwn = variable && !variable->IsBuiltIn();
    name_->SetText(variable ? variable->Name() : WString());
    for (GObject* gadget : std::initializer_list<GObject*>{name_.get(), delete_.get()})
        isOwn ? gadget->Enable() : gadget->Disable();
}

void VariableWindow::AddVariable() {
    const int index = editor_.presentation->variables.AddVariable("Var_01", true);
    if (index < 0) return;
    editor_.SetPresentationModified(true);
    FillList();
    list_->SelectRow(list_->FindIndexFromId(index));
    list_->MakeVisible(list_->SelectedRowIndex());
    ShowSelected();
    name_->EnterEditFocus();
    name_->SelectAll();
}

void VariableWindow::DeleteVariable() {
    const Variable* variable = Selected();
    if (!variable || variable->IsBuiltIn()) return;
    editor_.presentation->variables.DeleteVariable(SelectedIndex());
    editor_.SetPresentationModified(true);
    FillList();
    ShowSelected();
}

void VariableWindow::RenameVariable(const WString& text) {
    const Variable* variable = Selected();
    if (!variable || variable->IsBuiltIn()) return;
    const WString oldName = variable->Name();
    if (!text.IsEmpty() && text != oldName) {
        Variables& variables = editor_.presentation->variables;
        WString name = IsValidVariableName(text) ? text : MakeValidVariableName(text);
        while (variables.FindVariableByName(name, variable)) MakeUniqueName(name);
        const int index = SelectedIndex();
        if (variables.RenameVariable(index, name)) {
            editor_.presentation->RenameVariable(oldName, name);
            editor_.SetPresentationModified(true);
        }
        FillList();
        list_->SelectRow(list_->FindIndexFromId(index));
    }
    ShowSelected();
}

void VariableWindow::AnswerAndHide() {
    const Variable* variable = Selected();
    const WString name = variable ? variable->Name() : WString();
    Hide();
    if (variable && answer_) answer_(name);
}

// --- Messages ---

void VariableWindow::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    WindowObject::OnMess(sender, message, p1, p2, p3);
    if (!ok_) return;
    const int gadget = sender ? sender->GetId() : -1;
    switch (message) {
    case MSG_KEYDOWN:
    case MSG_KEYUP: SetHandled(HeardKey(message, static_cast<int>(p1))); break;
    case MSG_PRESSED:
        if (gadget == List) ShowSelected();
        break;
    case MSG_RELEASED:
        if (gadget == Add) AddVariable();
        if (gadget == Delete) DeleteVariable();
        if (gadget == Ok) AnswerAndHide();
        if (gadget == CloseButtonId) Hide();
        break;
    case MSG_TEXTCHANGED:
        if (gadget == Name && !p2) RenameVariable(name_->GetText());
        break;
    default: break;
    }
}

bool VariableWindow::HeardKey(int message, int number) {
    const bool down = message == MSG_KEYDOWN;
    switch (number) {
    case key::Up:
    case key::Down:
        if (down) {
            const int row = list_->SelectedRowIndex() + (number == key::Up ? -1 : 1);
            if (!list_->GetRowPointer(row)) return true;
            list_->SelectRow(row);
            list_->MakeVisible(row);
            ShowSelected();
        }
        return true;
    case key::Enter:
    case key::Escape:
        if (!down) AnswerAndHide();
        return true;
    case key::Delete:
        if (!down) DeleteVariable();
        return true;
    default: return false;
    }
}

} // namespace ambrel
