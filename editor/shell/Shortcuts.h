#pragma once

#include "editor/menus/MenuCommand.h"

#include <cstdint>
#include <span>

namespace ambrel {

class Editor;

/// A keyboard shortcut and what it does. `label` is the name of the key in menus. The help lists it with
/// `meaning`.
struct Shortcut {
    /// The message that reports the key: MSG_KEYDOWN for `Key`, MSG_CHARKEYDOWN for `Character`. Shortcuts of
    /// the kind `WithAlt` are handled elsewhere. They are only in this table so that the help lists them.
    enum Kind : uint8_t { Key, Character, WithAlt };
    enum Where : uint8_t {
        Everywhere,
        OnStoryboard,
        InScene,
        /// The key only works while an actor is selected.
        OnActor,
    };
    enum Modifiers : uint8_t { Any = 0, Control = 1, NoControl = 2, Shift = 4, NoShift = 8 };

    /// What the key does: a command of the main menu, or a function.
    struct Action {
        MenuCommand command = MenuCommand::None;
        void (*function)(Editor& editor) = nullptr;

        constexpr Action(MenuCommand command) : command(command) {}
        constexpr Action(void (*function)(Editor& editor)) : function(function) {}
    };

    Where where;
    Kind kind;
    int code;
    /// Modifier keys that must or must not be pressed.
    uint8_t modifiers;
    /// Name of the key, e.g. "Ctrl + Z". Empty if the label of the previous table row describes this key,
    /// too, e.g. "Arrow keys".
    const char* label;
    const char* meaning;
    Action action;
};

/// Returns all keyboard shortcuts. If several match a key, the first one is used.
std::span<const Shortcut> Shortcuts();
/// Returns the name of the key for a menu command, or an empty text if there is none.
const char* ShortcutLabel(MenuCommand command);

/// Executes the function of a pressed key. `isRepeat` is true if the key is held down.
void HandleKey(Editor& editor, int message, int key, bool isRepeat = false);

} // namespace ambrel
