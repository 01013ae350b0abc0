#pragma once

#include "editor/Requests.h"

namespace ambrel {

class Editor;

/// The pages lie beside the programs and open in the user's browser.
void OpenHelp(HelpTopic topic);
void OpenWebPage(WebPage page);
void OpenManual();
/// Where users find help and missing files.
WString SupportPage();
/// From the chooser for new presentations, which comes back afterwards.
void StartTutorial(Editor& editor);
void PlayTutorial(Editor& editor);
void ShowAboutPresentation(Editor& editor);

} // namespace ambrel
