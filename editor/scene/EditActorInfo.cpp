#include "editor/scene/EditActorInfo.h"

#include "engine/actors/Actor.h"
#include "engine/path/VisionStep.h"

#include <algorithm>

namespace ambrel {

VisionStep* EditActorInfo::Step() const {
    return actor ? actor->FirstStep() : nullptr;
}

GObject* EditActorInfo::Object() const {
    return actor ? actor->FirstObject() : nullptr;
}

StepPath* EditActorInfo::GetStepPath() const {
    return actor ? actor->FirstPath() : nullptr;
}

PointEvent* EditActorInfo::EditedPointEvent() const {
    const int point = GetEditPointIndex();
    return point < 0 ? nullptr : GetStepPath()->GetPointEvent(point);
}

PointEvent* EditActorInfo::GetControlPointEvent() const {
    const int point = GetControlPointIndex();
    return point < 0 ? nullptr : GetStepPath()->GetPointEvent(point);
}

int EditActorInfo::GetEditPointIndex() const {
    const StepPath* path = GetStepPath();
    return path && controlPoint >= 0 ? std::clamp(controlPoint, 1, path->GetLastPointIndex() - 1) : -1;
}

int EditActorInfo::GetControlPointIndex() const {
    const StepPath* path = GetStepPath();
    return path ? std::min(controlPoint, path->GetLastPointIndex()) : -1;
}

void EditActorInfo::SetEditPathEvent(int point) {
    StepPath* path = GetStepPath();
    controlPoint = path && point >= 0 ? std::min(point, path->GetLastPointIndex()) : -1;
    if (controlPoint >= 0) path->SetEditedPathPoint(GetEditPointIndex());
}

} // namespace ambrel
