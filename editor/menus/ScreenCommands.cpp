#include "editor/menus/ScreenCommands.h"

#include <cstdlib>

namespace ambrel {

void CopyScreenToFile(Editor&) {}
void CopyScreenToPrinter(Editor&) {}
void ConvertImagesToAnim() {}

} // namespace ambrel
