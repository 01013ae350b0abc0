#include "editor/bars/PosBar.h"

#include <cstdlib>

namespace ambrel {

bool PosBar::Init() {
    return true;
}
void PosBar::Fill() {}
void PosBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
