#include "editor/bars/PropertiesBar.h"

#include <cstdlib>

namespace ambrel {

bool PropertiesBar::Init() {
    return true;
}
void PropertiesBar::ShowButtons(uint32_t) {}
void PropertiesBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
