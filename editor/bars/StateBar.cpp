#include "editor/bars/StateBar.h"

#include <cstdlib>

namespace ambrel {

bool StateBar::Init() {
    return true;
}
void StateBar::Fill() {}
void StateBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}
void StateBar::EditTweenLocks() {}

} // namespace ambrel
