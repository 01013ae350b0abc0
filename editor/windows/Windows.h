#pragma once

#include "engine/gui/controls/WriteMovie.h"
#include "engine/presentation/Publish.h"

/// The editor's windows. Menus, keys and bars open them through these functions, from deferred calls.
namespace ambrel {

class Editor;
class HelpPages;

// Choosers; they stay open while the editor goes on

/// How to begin: a new presentation, an old one, or help.
void CreatePresWindow(Editor& editor);
void ShowActorListWindow(Editor& editor);
void OpenReportWindow(Editor& editor);
void OpenSlideShowWindow(Editor& editor);
void CreatePrintScenesWindow(Editor& editor);

/// For which a script is written; see ScriptEvents.h.
struct ScriptEvent {
    WString scene;
    WString actor;
    WString event;
    WString point;
};
/// The script editor, on the script of that event; without one, on what it showed last.
void OpenScriptEditor(Editor& editor, const ScriptEvent& event);
/// An empty script that commands run by its name, which this returns.
WString AddCommandScript(Editor& editor);

// Properties

void HandlePreferencesWindow(Editor& editor);
void HandlePropertiesWindow(Editor& editor);
/// After a scene was made, only when the author wants to see it then.
/// False when the author gives up. Where the window is not wanted for new scenes, all is well.
bool HandleScenePropertiesWindow(Editor& editor, bool onCreation = false);
void HandleActorPropertiesWindow(Editor& editor);

// Questions: they answer when the user has decided. False when he gave up.

bool RunPublishWindow(Editor& editor, PublishSettings& settings);
/// `length` is about how long the film will be, in seconds.
bool RunMovieWindow(Editor& editor, MovieSettings& settings, double length);
bool RunTemplateRequester(Editor& editor, WString& fileName);
enum class HelpChoice { Cancel, TutorialGuide, InteractiveTutorial, HelpFile };
HelpChoice RunHelpWindow();
/// Writes down what went wrong and hands it to the user's mail program, which `pages` watches.
void SendBug(HelpPages& pages);

} // namespace ambrel
