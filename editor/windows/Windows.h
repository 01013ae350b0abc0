#pragma once

#include "engine/gui/controls/view/WriteMovie.h"
#include "engine/presentation/publishing/Publish.h"

/// Functions that open the editor's windows. Menus, keys and tool bars must call them with QueueDeferredCall.
namespace ambrel {

class Editor;
class HelpPages;

// Windows for presentations, scenes, actors and scripts. Only the report and the script editor stay open
// while the author works.

/// Opens the start window, which offers a new presentation, an existing one, or help.
void CreatePresWindow(Editor& editor);
void ShowActorListWindow(Editor& editor);
void OpenReportWindow(Editor& editor);
void OpenSlideShowWindow(Editor& editor);
void CreatePrintScenesWindow(Editor& editor);

/// Identifies an event of an actor or scene, for which there can be a script. See ScriptEvents.h.
struct ScriptEvent {
    WString scene;
    WString actor;
    WString event;
    WString point;
};
/// Opens the script editor with the script for `event`. If `event` is empty, shows the last script again.
void OpenScriptEditor(Editor& editor, const ScriptEvent& event);
/// Adds an empty script that commands can run by its name. Returns the name.
WString AddCommandScript(Editor& editor);

// Windows for preferences and properties

void HandlePreferencesWindow(Editor& editor);
void HandlePropertiesWindow(Editor& editor);
/// Shows the properties of the current scene. Returns false if the author cancels. Set `onCreation` if the
/// scene is new. The window then only opens if the author has not switched this off. If it does not open, the
/// function returns true.
bool HandleScenePropertiesWindow(Editor& editor, bool onCreation = false);
void HandleActorPropertiesWindow(Editor& editor);

// Windows that wait for the author's answer. Functions that return a bool return false if he cancels.

bool RunPublishWindow(Editor& editor, PublishSettings& settings);
/// Asks for the settings of a movie. `length` is its approximate duration in seconds.
bool RunMovieWindow(Editor& editor, MovieSettings& settings, double length);
bool RunTemplateRequester(Editor& editor, WString& fileName);
enum class HelpChoice { Cancel, Manual, Tutorial, Contents };
HelpChoice RunHelpWindow();
/// Asks the user to describe a bug. Then opens his mail program with a message that contains the description.
/// `pages` shows an error if the mail program does not start.
void SendBug(HelpPages& pages);

} // namespace ambrel
