#include "editor/windows/Windows.h"

namespace ambrel {

void OpenReportWindow(Editor&) {}
void OpenSlideShowWindow(Editor&) {}
void CreatePrintScenesWindow(Editor&) {}
void HideReportWindows(Editor&) {}
void ReshowReportWindows(Editor&) {}

} // namespace ambrel
