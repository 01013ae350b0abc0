#include "editor/shell/Help.h"

#include <cstdlib>

namespace ambrel {

void OpenHelp(Editor&, HelpTopic) {}
void OpenWebPage(Editor&, WebPage) {}
void OpenManual() {}
void StartTutorial(Editor&) {}
void PlayTutorial(Editor&) {}
void ShowAboutPresentation(Editor&) {}

} // namespace ambrel
