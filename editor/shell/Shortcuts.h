#pragma once

#include "editor/menus/MenuCommand.h"

#include <cstdint>
#include <span>

namespace ambrel {

class Editor;

/// A key and what it does in the editor. `label` is the name of the key, and `meaning` is its description in
/// the help.
struct Shortcut {
    /// Says whether `code` is the number of a key or a character. Shortcuts of the kind `WithAlt` are only
    /// listed for the help. Other code handles these keys.
    enum Kind : uint8_t { Key, Character, WithAlt };
    enum Where : uint8_t {
        Everywhere,
        OnStoryboard,
        InScene,
        /// The key only works while an actor is selected.
        OnActor,
        /// The key only works while the page Path or TimeLine is open. Otherwise, authors who click a text
        /// only once and type would change its path without noticing.
        OnPath,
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
    /// Says whether Control and Shift must be held or not.
    uint8_t modifiers;
    /// Name of the key, e.g. "Ctrl + Z". If it is empty, the help has no separate line for this key, because
    /// the line above describes it, too.
    const char* label;
    const char* meaning;
    Action action;
};

/// Returns all shortcuts. If several of them match a pressed key, the first one is used.
std::span<const Shortcut> Shortcuts();
/// Returns the name of the key for a command of the main menu. Returns an empty text if there is none.
const char* ShortcutLabel(MenuCommand command);

/// Executes the command of a pressed key. `isRepeat` is true if the system repeats the key because it is
/// held.
void HandleKey(Editor& editor, int message, int key, bool isRepeat = false);

} // namespace ambrel
