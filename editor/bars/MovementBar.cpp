#include "editor/bars/MovementBar.h"

#include <cstdlib>

namespace ambrel {

bool MovementBar::Init() {
    return true;
}
void MovementBar::Fill() {}
void MovementBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
