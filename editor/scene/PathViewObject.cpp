#include "editor/scene/PathViewObject.h"

#include <cstdlib>

namespace ambrel {

bool PathViewObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, 1, ObjectType::PathView);
    return Complete();
}
void PathViewObject::Draw() {}
bool PathViewObject::HitTest(int, double, double) {
    return {};
}
bool PathViewObject::ContainsPoint(double, double) const {
    return {};
}
const WString* PathViewObject::GetToolTip() const {
    return {};
}
void PathViewObject::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}
void PathViewObject::SetShow(Show, bool) {}
void PathViewObject::StepGraph() {}
void PathViewObject::SetEditPath(StepPath*) {}
void PathViewObject::SetSelectedPoint(int) {}
Rect PathViewObject::GetPathBounds(const StepPath&, bool, bool) {
    return {};
}

} // namespace ambrel
