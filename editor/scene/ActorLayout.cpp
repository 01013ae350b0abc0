#include "editor/scene/ActorLayout.h"

#include <cstdlib>

namespace ambrel {

void ActorLayout::AlignToCurrentLeft() {}
void ActorLayout::AlignToCurrentRight() {}
void ActorLayout::AlignToCurrentTop() {}
void ActorLayout::AlignToCurrentBottom() {}
void ActorLayout::AlignLeft() {}
void ActorLayout::AlignRight() {}
void ActorLayout::AlignTop() {}
void ActorLayout::AlignBottom() {}
void ActorLayout::SpaceEvenlyAcross() {}
void ActorLayout::SpaceEvenlyDown() {}
void ActorLayout::MakeSameWidth() {}
void ActorLayout::MakeSameHeight() {}
void ActorLayout::MakeSameSize() {}
void ActorLayout::CentreHorizontally() {}
void ActorLayout::CentreVertically() {}
void ActorLayout::CentreBoth() {}
void ActorLayout::FlipHorizontally() {}
void ActorLayout::FlipVertically() {}
void ActorLayout::FlipBoth() {}

} // namespace ambrel
