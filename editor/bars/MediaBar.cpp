#include "editor/bars/MediaBar.h"

#include <cstdlib>

namespace ambrel {

bool MediaBar::Init() {
    return true;
}
void MediaBar::Fill() {}
void MediaBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
