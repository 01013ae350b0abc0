#include "editor/scene/Selection.h"

#include "engine/gui/controls/ResizeObject.h"

#include <cstdlib>

namespace ambrel {

Selection::Selection(Editor& editor) : editor_(editor) {}
Selection::~Selection() = default;
ResizeObject* Selection::DragFrame(int) const {
    return {};
}
void Selection::EditActor(Actor*) {}
void Selection::ResetEditActors() {}
void Selection::EditNextActor() {}
void Selection::EditPreviousActor() {}
void Selection::SelectAllActors() {}
void Selection::SelectNoActors() {}
void Selection::SelectActorsFromCord(const Rect&) {}
void Selection::Restore(std::vector<EditActorInfo>, int) {}
void Selection::Forget(const Actor&) {}
void Selection::ActorObjectClicked(GObject*, double, double, bool) {}
void Selection::ActorObjectReleased(GObject*) {}
void Selection::EditActorPathClicked(int, int) {}
void Selection::EditActorPathMoved(int, int) {}
void Selection::SetEditPathEvent(int, int) {}
void Selection::EditActorUpdateLook(int) {}
void Selection::SetSelectBox() {}
void Selection::SizeBoxShow(bool) {}
void Selection::SetupEditHooks(Actor&) {}
void Selection::SetupEditHooks(VisionChapter&) {}
void Selection::RemoveEditHooks(Actor&) {}
void Selection::RemoveEditHooks(VisionChapter&) {}
void Selection::ToggleShowOnlySelectedActors() {}
void Selection::ToggleShowSelectedActorsPaths() {}
void Selection::SetRotateActorMode(bool) {}

} // namespace ambrel
