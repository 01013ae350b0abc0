#include "editor/windows/Windows.h"

#include <cstdlib>

namespace ambrel {

void CreatePresWindow(Editor&) {}
void ShowActorListWindow(Editor&) {}
void OpenReportWindow(Editor&) {}
void OpenSlideShowWindow(Editor&) {}
void CreatePrintScenesWindow(Editor&) {}
void OpenScriptEditor(Editor&, const ScriptPlace&) {}
void HideReportWindows() {}
void ReshowReportWindows() {}
void HandlePreferencesWindow(Editor&) {}
void HandlePropertiesWindow(Editor&) {}
void HandleScenePropertiesWindow(Editor&, bool) {}
void HandleActorPropertiesWindow(Editor&) {}
bool RunPublishWindow(Editor&, PublishSettings&) {
    return {};
}
bool RunMovieWindow(Editor&, MovieSettings&) {
    return {};
}
bool RunTemplateRequester(Editor&, WString&) {
    return {};
}
HelpChoice RunHelpWindow() {
    return {};
}

} // namespace ambrel
