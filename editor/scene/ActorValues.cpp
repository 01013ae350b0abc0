#include "editor/scene/ActorValues.h"

#include <cstdlib>

namespace ambrel {

void ActorValues::SetActorObjectRect(GObject&, const Rect&, int, bool, bool) {}
void ActorValues::UpdateActorResize(const Rect&, bool, int) {}
void ActorValues::CentrePathPointOnGObject(StepPath&, int, const Rect&) {}
void ActorValues::UpdateActorRotate(double, double, double, int) {}
void ActorValues::UpdateActorLocalPos(double, double, double, int) {}
void ActorValues::EditActorSetX(double) {}
void ActorValues::EditActorSetY(double) {}
void ActorValues::EditActorSetZ(double) {}
void ActorValues::EditActorSetW(double) {}
void ActorValues::EditActorSetH(double) {}
void ActorValues::EditActorSetD(double) {}
void ActorValues::EditActorSetXRot(double) {}
void ActorValues::EditActorSetYRot(double) {}
void ActorValues::EditActorSetZRot(double) {}
void ActorValues::EditActorLocX(double) {}
void ActorValues::EditActorLocY(double) {}
void ActorValues::EditActorLocZ(double) {}
void ActorValues::EditActorMoveZ(double, bool) {}
void ActorValues::EditActorMoveZToFront() {}
void ActorValues::EditActorMoveZToBack() {}
void ActorValues::EditActorChangeControlPointElasticity(double) {}

} // namespace ambrel
