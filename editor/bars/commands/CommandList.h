#pragma once

#include "engine/commands/data/Program.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/controls/WindowObject.h"

namespace ambrel {

/// A window below the tool bar that lists the edited commands. The user can change its height.
class CommandList : public WindowObject {
public:
    bool Init(GObject& bar, CommandText describe);

    /// Displays the commands of `program`. The selected row and the scroll position do not change.
    void ShowValues(const Program* program);
    void SetTitle(const WString& title) { list_->SetColumnTitle(0, title); }
    void ShowCommand(int row, const Command& command);
    void Select(int row);
    int SelectedRow() const { return list_->SelectedRowIndex(); }
    bool IsCommandList(const GObject* object) const { return object && object == list_.get(); }
    /// Moves the selection with an arrow key, Home, End, Page Up or Page Down.
    void SelectByKey(int key) { list_->SelectRowByKey(key); }
    void SetKeyboardActive(bool active) { list_->SetKeyboardActive(active); }
    /// Must be called while the list handles a key. Leaves this key to the editor.
    void LeaveKeyToEditor() { list_->SetHandled(false); }

private:
    CommandText describe_;
    GuiPtr<ListViewObject> list_;
    GuiPtr<FrameObject> grips_[2];
};

} // namespace ambrel
