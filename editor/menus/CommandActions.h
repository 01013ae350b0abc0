#pragma once

#include "editor/Requests.h"
#include "editor/menus/MenuCommand.h"

#include <optional>

/// What menu entries do that is more than one call, and belongs to no other subject.
namespace ambrel {

class Editor;

/// What the author has typed into a field so far counts, and he goes on typing: whoever saves, or asks
/// whether anything is unsaved, begins with it.
void TakeTypedText();
/// He does not go on, nor in the text of an actor.
void EndTextEditing(Editor& editor);

/// Entries such as Cut, which mean a text while one is edited.
bool IsForText(MenuCommand command);
/// Whether the text that is being edited offers it; nothing where the entry means something else.
std::optional<bool> IsOfferedByText(MenuCommand command);
/// Does to that text what the key beside the entry does. False where the entry means something else.
bool ActOnText(MenuCommand command);

/// The edited scene; from the storyboard, the selected one.
void PreviewScene(Editor& editor);
void PlayPresentation(Editor& editor);

void HideFloatingWindows(Editor& editor);
void ResizeWindowToCanvas(Editor& editor);
/// Between window and full screen.
void ChangeFullScreen(Editor& editor);

/// Reads the files of the edited scene's pictures and animations again.
void ReloadPictures(Editor& editor);
void OpenScripts(Editor& editor);
void OpenDvEditor(Editor& editor);
void OpenSuperUserWindow(Editor& editor);

// Help appears beside the editor, which therefore leaves the full screen first.

void AskForHelp(Editor& editor, HelpTopic topic);
void AskForPage(Editor& editor, WebPage page);

template <HelpTopic topic>
void AskForHelp(Editor& editor) {
    AskForHelp(editor, topic);
}
template <WebPage page>
void AskForPage(Editor& editor) {
    AskForPage(editor, page);
}

} // namespace ambrel
