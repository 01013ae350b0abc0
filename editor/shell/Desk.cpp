#include "editor/shell/Desk.h"

#include <cstdlib>

namespace ambrel {

void Desk::HideGUI(int) {}
void Desk::ReshowGUI() {}
void Desk::SetViewToolBarHeight() {}
void Desk::UpdateView() {}
void Desk::MakeActorListview(ComboObject*) {}
void Desk::AddToActorListview(Actor&, ComboObject*) {}
void Desk::PositionMiniBar() {}
double Desk::SnapToVisibleObjects(double, double, double, double) const {
    return {};
}

} // namespace ambrel
