#include "editor/menus/ToolButtonsBar.h"

#include <cstdlib>

namespace ambrel {

bool ToolButtonsBar::Init() {
    return Create(nullptr, {tag::Height(24), tag::Width(800), tag::Boxed(true)});
}
GObject* ToolButtonsBar::Button(Tool) const {
    return {};
}
ComboObject& ToolButtonsBar::SceneList() {
    std::abort();
}
ComboObject& ToolButtonsBar::ActorList() {
    std::abort();
}
void ToolButtonsBar::OpenSceneList() {}
void ToolButtonsBar::OpenActorList() {}
void ToolButtonsBar::ShowZoom(double) {}
void ToolButtonsBar::ShowMagnify(bool) {}
void ToolButtonsBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
