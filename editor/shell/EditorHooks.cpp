#include "editor/shell/EditorHooks.h"

#include <cstdlib>

namespace ambrel {

void EditorMainHook(GObject*, GObject*, int, MessParam, MessParam, void*) {}
void ActorMouseHook(GObject*, GObject*, int, MessParam, MessParam, void*) {}
void EditorPathviewHook(GObject*, GObject*, int, MessParam, MessParam, void*) {}
void ShowContextMenu(Editor&, int) {}

} // namespace ambrel
