#include "editor/bars/CommandsBar.h"

#include <cstdlib>

namespace ambrel {

bool CommandsBar::Init() {
    return true;
}
void CommandsBar::Fill() {}
void CommandsBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}
void CommandsBar::SetEvent(int, int, bool) {}
void CommandsBar::FillCommandList() {}
void CommandsBar::SetEditCommand(int) {}
void CommandsBar::ForgetEvents() {}

} // namespace ambrel
