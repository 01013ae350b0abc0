#include "editor/bars/SoundBar.h"

#include <cstdlib>

namespace ambrel {

bool SoundBar::Init() {
    return true;
}
void SoundBar::Fill() {}
void SoundBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
