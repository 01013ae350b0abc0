#pragma once

#include "engine/gui/base/Messages.h"

namespace ambrel {

/// Details of a key event.
struct KeyContext {
    bool control = false;
    bool shift = false;
    /// The lower-case character that the key types without modifiers, or 0 if it types none.
    char16_t base = 0;
    /// The typed character, or 0 if it is unknown. On a French keyboard, for example, the key 4 types an
    /// apostrophe.
    char16_t typed = 0;
    bool repeated = false;
    bool isOnScreen = false; ///< true if the key belongs to the on-screen keyboard
};

/// Flag in the second parameter of key messages, in addition to the typed character: the key is held down and
/// repeats.
constexpr MessParam KeyRepeats = 0x10000;
/// Flag in the second parameter of key messages: the user is typing a text, and this character belongs to it.
/// Do not treat the character as a command, even if no text field receives it.
constexpr MessParam KeyIsText = 0x20000;

/// Sends a key message to the object with the keyboard focus, or to its nearest ancestor that accepts keys.
/// If this object does not handle the message, it is sent to all visible key handlers, except the object
/// under the mouse. The first parameter of the message is the key. The second parameter is the typed
/// character, combined with the flags KeyRepeats and KeyIsText.
///
/// If a text field opens or closes while a key is held down, the repetitions of the key are ignored, so that
/// they neither change the field nor act as commands.
void SendKeyMessage(int message, int key, const KeyContext& context = {});
/// Must be called when the user stops typing a text, e.g. with a click. Characters typed later do not belong
/// to that text.
void EndTyping();
/// Marks the characters that the user types next with KeyIsText, so that they do not act as commands. Must be
/// called when the user clicks a text field that is disabled.
void BeginIgnoredText();

/// Adds a key handler. Key handlers receive the key messages that the object with the keyboard focus does not
/// handle.
void AddKeyHandler(GObject* object);
void RemoveKeyHandler(GObject* object);

/// Gives the object the keyboard focus. When it gives up the focus, the previous object gets it back.
void SetKeyboardFocus(GObject* object);
/// Takes the keyboard focus away from an object. Returns true if the object had the focus.
bool RemoveKeyboardFocus(GObject* object);
GObject* GetKeyboardFocus();
/// True if the first click of a double click has moved the keyboard focus, e.g. because it opened a text
/// field. The second click must then not end the typing.
bool DidFirstClickMoveFocus();
/// Returns the object whose text is being edited, or null. Also works while a menu is open and has the
/// keyboard focus.
GObject* GetEditedObject();
/// Takes the keyboard focus away from all objects. This ends when an object requests the focus, or when
/// ResumeKeyboardFocus is called.
void SuspendKeyboardFocus();
void ResumeKeyboardFocus();

/// Returns the tool bar, window or view in which the user works. This is the one that was clicked or opened
/// last.
GObject* GetActivePanel();
void SetActivePanel(GObject* panel);
/// Registers an object that can be clicked without ending text editing and without changing the active panel.
/// This includes its children, e.g. its menus.
void AllowClickWhileEditing(GObject* object);
bool ClickKeepsKeyboardFocus(const GObject& pressed);

} // namespace ambrel
