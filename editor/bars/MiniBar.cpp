#include "editor/bars/MiniBar.h"

namespace ambrel {

MiniBar::~MiniBar() {
    Uninitialise();
}
bool MiniBar::Init() {
    return true;
}
void MiniBar::Fill() {}
void MiniBar::SetText(const WString&) {}
void MiniBar::Resize(const Rect&) {}
void MiniBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}
void MiniBar::TimerProc() {}

} // namespace ambrel
