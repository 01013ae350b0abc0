#include "editor/menus/TitleBar.h"

#include <cstdlib>

namespace ambrel {

bool TitleBar::Init() {
    return Create(nullptr, {tag::Height(24), tag::Width(800), tag::Boxed(true)});
}
void TitleBar::SetTitle(const WString&, const WString&) {}
MenuObject& TitleBar::ToolsMenu() {
    std::abort();
}
MenuObject& TitleBar::FileMenu() {
    std::abort();
}
void TitleBar::EnableFileItems(bool) {}
void TitleBar::EnableUndoItem(bool) {}
void TitleBar::EnableRedoItem(bool) {}
void TitleBar::EnableSelectionItems(bool) {}
void TitleBar::EnablePasteItem(bool) {}
void TitleBar::EnableScenePropertiesItem(bool) {}
void TitleBar::EnableActorPropertiesItem(bool) {}
void TitleBar::EnableRotateItem(bool) {}
void TitleBar::SetLockedState(bool) {}
void TitleBar::UpdateMenusForView() {}
void TitleBar::SetTick(MenuCommand, bool) {}
void TitleBar::UpdateWindowButtons() {}
void TitleBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
