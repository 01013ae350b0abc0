#include "editor/bars/AnimationBar.h"

#include <cstdlib>

namespace ambrel {

bool AnimationBar::Init() {
    return true;
}
void AnimationBar::Fill() {}
void AnimationBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
