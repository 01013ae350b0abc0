#pragma once

#include "engine/gui/base/Messages.h"

namespace ambrel {

/// What went with a key.
struct KeyContext {
    bool control = false;
    bool shift = false;
    /// The lower-case character the key bears without modifiers; 0 where it bears none.
    char16_t base = 0;
    /// What the key types, whatever it is called; 0 where nobody knows.
    char16_t typed = 0;
    bool repeated = false;
    bool isOnScreen = false; ///< of the keyboard on the screen
};

/// In the second parameter of a key message, above what the key types: it is held, and repeats itself.
constexpr MessParam KeyRepeats = 0x10000;
/// Likewise: the character belongs to a text, even if no text field takes it. It is not a command to the
/// program.
constexpr MessParam KeyIsText = 0x20000;

/// Sends a key message to the object with the keyboard focus, or the nearest of its ancestors that takes
/// keys. When it does not handle the message, every visible key handler gets it. The first parameter is the
/// key, the second what it types, with KeyRepeats and KeyIsText.
///
/// A key belongs to the text field in which it was pressed or in which the typing began. Repeats of a held
/// key are dropped as soon as another text field is edited, or none any more. What the user types on after
/// the field has closed is marked with KeyIsText.
void SendKeyMessage(int message, int key, const KeyContext& context = {});
/// What the user types from now on is not part of the text before.
void EndTyping();

/// Objects that hear what the focus leaves.
void AddKeyHandler(GObject* object);
void RemoveKeyHandler(GObject* object);

/// Focus is a stack: whoever gives it up returns it to the one before.
void SetKeyboardFocus(GObject* object);
/// True when the object had the focus.
bool RemoveKeyboardFocus(GObject* object);
GObject* GetKeyboardFocus();
/// What the first click of a double click has opened keeps the keyboard: the second was not meant for it.
bool IsOpenedByDoubleClick();
/// What is being typed into, also while a menu has the keyboard.
GObject* GetEditedObject();
/// Nobody has the focus until somebody takes it, or the one who had it gets it back.
void SuspendKeyboardFocus();
void ResumeKeyboardFocus();

/// The bar, window or view that the user works in: where he pressed last, or what has opened since.
GObject* GetActivePanel();
void SetActivePanel(GObject* panel);
/// A press on these is no work elsewhere: who types goes on, and the active panel stays. Their menus belong
/// to them.
void AddFocusKeeper(GObject* object);
bool KeepsFocus(const GObject& pressed);

} // namespace ambrel
