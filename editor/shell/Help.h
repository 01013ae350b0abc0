#pragma once

#include "editor/Requests.h"

namespace ambrel {

class Editor;

void OpenHelp(Editor& editor, HelpTopic topic);
void OpenWebPage(Editor& editor, WebPage page);
void OpenManual();
/// From the chooser for new presentations, which comes back afterwards.
void StartTutorial(Editor& editor);
void PlayTutorial(Editor& editor);
void ShowAboutPresentation(Editor& editor);

} // namespace ambrel
