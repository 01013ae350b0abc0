#include "editor/bars/ButtonBar.h"

#include <cstdlib>

namespace ambrel {

bool ButtonBar::Init() {
    return true;
}
void ButtonBar::Fill() {}
void ButtonBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}
void ButtonBar::SetEditState(int) {}

} // namespace ambrel
