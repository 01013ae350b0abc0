#include "editor/bars/FontBar.h"

#include <cstdlib>

namespace ambrel {

bool FontBar::Init() {
    return true;
}
void FontBar::Fill() {}
void FontBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}
void FontBar::ClearTextureFilename() {}
void FontBar::HideWindows() {}
FontBar::Anchor FontBar::GetAnchor() const {
    return {};
}

} // namespace ambrel
