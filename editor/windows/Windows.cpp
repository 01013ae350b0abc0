#include "editor/windows/Windows.h"

#include <cstdlib>

namespace ambrel {

void OpenReportWindow(Editor&) {}
void OpenSlideShowWindow(Editor&) {}
void CreatePrintScenesWindow(Editor&) {}
void OpenScriptEditor(Editor&, const ScriptPlace&) {}
void HideReportWindows() {}
void ReshowReportWindows() {}

} // namespace ambrel
