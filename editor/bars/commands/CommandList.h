#pragma once

#include "engine/commands/data/Program.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/ListViewObject.h"
#include "engine/gui/controls/WindowObject.h"

namespace ambrel {

/// The commands of the edited program, in a window below the bar whose height the user chooses.
class CommandList : public WindowObject {
public:
    bool Init(GObject& bar, CommandText describe);

    /// Keeps the selected row and what is scrolled to.
    void Fill(const Program* program);
    void SetTitle(const WString& title) { list_->SetColumnTitle(0, title); }
    void ShowCommand(int row, const Command& command);
    void Select(int row);
    int SelectedRow() const { return list_->SelectedRowIndex(); }
    bool IsList(const GObject* object) const { return object && object == list_.get(); }
    void ReleaseKeyboard() { list_->SetKeyboardActive(false); }

private:
    CommandText describe_;
    GuiPtr<ListViewObject> list_;
    GuiPtr<FrameObject> grips_[2];
};

} // namespace ambrel
