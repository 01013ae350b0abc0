#include "editor/bars/MiniBar.h"

#include <cstdlib>

namespace ambrel {

bool MiniBar::Init() {
    return true;
}
void MiniBar::Fill() {}
void MiniBar::Resize(const Rect&) {}
void MiniBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}
bool MiniBar::ClearsEmbellishments() const {
    return {};
}
bool MiniBar::LocksAtFront() const {
    return {};
}

} // namespace ambrel
