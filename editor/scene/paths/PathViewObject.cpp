#include "editor/scene/paths/PathViewObject.h"

#include "editor/Editor.h"
#include "editor/scene/Selection.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/path/StepPath.h"

#include <algorithm>

namespace ambrel {

bool PathViewObject::Create(GObject* parent, const TagList& tags) {
    TagList all{tag::UseSourceKey(true), tag::UnmappedPosition(true), tag::UnmappedSize(true)};
    Prepare(parent, all.Add(tags), style::Window, ObjectType::PathView);
    pictures_ = LoadSkinBank(u"PathBank.png");
    SetLayerVisible(EndPoints, !editor_.prefs.hideEndPoints);
    SetLayerVisible(PathShadow, editor_.prefs.usePathShadow);
    return FinishCreation();
}

void PathViewObject::SetLayerVisible(Layer layer, bool show) {
    show_ = show ? show_ | layer : show_ & ~layer;
    Invalidate();
}

void PathViewObject::ShowNextGraph() {
    graph_ = graph_ == Graph::Z ? Graph::None : static_cast<Graph>(static_cast<int>(graph_) + 1);
    Invalidate();
}

void PathViewObject::SetSelectedPoint(int point) {
    const StepPath* path = EditedPath();
    selectedPoint_ = path ? std::clamp(point, 0, path->GetLastPointIndex()) : point;
    Invalidate();
}

bool PathViewObject::SetToolTip(const WString& text) {
    toolTip_ = u"|C101010" + text;
    return true;
}

StepPath* PathViewObject::EditedPath() const {
    return editor_.selection->Current().GetStepPath();
}

RotationRing PathViewObject::RotationRingOf(const StepPath& path) const {
    const int point = std::clamp(selectedPoint_, 1, path.PointCount() - 2);
    Vector3 centre = path.GetPosition(point),
            size = path.Has(PathTriple::Size) ? path.GetSize(point) : Vector3{};
    GetParent()->MapPoint(centre.x, centre.y, Mapping::Position);
    GetParent()->MapPoint(size.x, size.y, Mapping::Size);
    return {centre, size};
}

} // namespace ambrel
