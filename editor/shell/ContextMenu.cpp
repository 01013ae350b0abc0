#include "editor/shell/ContextMenu.h"

namespace ambrel {

void ShowContextMenu(Editor&, int) {}

} // namespace ambrel
