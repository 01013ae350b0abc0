#include "editor/scene/paths/PathChange.h"

#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathViewObject.h"
#include "engine/actors/Actor.h"
#include "engine/path/StepPath.h"

#include <exception>
#include <utility>

namespace ambrel {

PathChange* PathChange::innermost_ = nullptr;

PathChange::PathChange(Editor& editor, Actor& actor)
    : editor_(editor), actor_(actor), outer_(std::exchange(innermost_, this)) {}

bool PathChange::IsNestedChange() const {
    const PathChange* around = outer_;
    while (around && &around->actor_ != &actor_) around = around->outer_;
    return around;
}

PathChange::~PathChange() noexcept(false) {
    innermost_ = outer_;
    StepPath* path = actor_.FirstPath();
    if (!path || IsNestedChange() || std::uncaught_exceptions()) return;
    path->EvaluateAll();
    editor_.SetSceneModified();
    editor_.selection->UpdateActorDisplay(actor_);
    editor_.pathView->Invalidate();
    editor_.bars->UpdatePathBars(actor_);
}

} // namespace ambrel
