#pragma once

#include "editor/Requests.h"
#include "editor/menus/MenuCommand.h"

#include <optional>

/// Functions for menu entries that do not fit into any of the editor's classes.
namespace ambrel {

class Editor;

/// Applies the text that the author is typing into a field. He can continue typing afterwards. Must be called
/// before saving, and before asking whether there are unsaved changes. Otherwise, the typed text would be
/// missing.
void ApplyTypedText();
/// Ends editing of text fields and text actors, and applies the typed text.
void EndTextEditing(Editor& editor);

/// True for menu entries such as "Cut", which apply to a text while the author edits it.
bool AppliesToText(MenuCommand command);
/// Returns whether the menu entry is available for the text that the author edits. Returns nothing if the
/// entry does not apply to texts.
std::optional<bool> IsAvailableForText(MenuCommand command);
/// Executes the menu entry for the text that the author edits. Returns false if the entry does not apply to
/// texts.
bool ExecuteForText(MenuCommand command);

/// Plays the edited scene. If the storyboard is shown, plays the selected scene.
void PreviewScene(Editor& editor);
void PlayPresentation(Editor& editor);

void HideFloatingWindows(Editor& editor);
void ResizeWindowToCanvas(Editor& editor);
/// Switches the editor between window and full screen.
void ToggleEditorFullScreen(Editor& editor);

/// Loads all pictures again from their files, and the animations and 3D models of the edited scene.
void ReloadPictures(Editor& editor);
void OpenScripts(Editor& editor);
void OpenDvEditor(Editor& editor);
void OpenSuperUserWindow(Editor& editor);

// The following functions open other programs. If the editor covers the full screen, it switches to a window
// first.

void RequestHelpPage(Editor& editor, HelpTopic topic);
void RequestWebPage(Editor& editor, WebPage page);

template <HelpTopic topic>
void RequestHelpPage(Editor& editor) {
    RequestHelpPage(editor, topic);
}
template <WebPage page>
void RequestWebPage(Editor& editor) {
    RequestWebPage(editor, page);
}

} // namespace ambrel
