#pragma once

#include "editor/menus/MenuCommand.h"

#include <cstdint>
#include <span>

namespace ambrel {

class Editor;

/// One key of the editor and what it does. Menus show its label; a page of hot keys lists label and meaning.
struct Shortcut {
    /// How the key arrives: as MSG_KEYDOWN, as MSG_CHARKEYDOWN, or together with Alt, which others hear.
    enum Kind : uint8_t { Key, Character, WithAlt };
    enum Where : uint8_t {
        Everywhere,
        OnStoryboard,
        InScene,
        OnActor, ///< while a scene is edited and an actor of it is selected
    };
    enum Modifiers : uint8_t { Any = 0, Control = 1, NoControl = 2, Shift = 4, NoShift = 8 };

    /// A command of the main menu, or something of the keys' own.
    struct Action {
        MenuCommand command = MenuCommand::None;
        void (*function)(Editor& editor) = nullptr;

        constexpr Action(MenuCommand command) : command(command) {}
        constexpr Action(void (*function)(Editor& editor)) : function(function) {}
    };

    Where where;
    Kind kind;
    int code;
    uint8_t modifiers; ///< what must and must not be held
    const char* label; ///< "Ctrl + Z"; empty when the row before it speaks for this one, too
    const char* meaning;
    Action action;
};

/// All of them. Where several fit, the first one counts.
std::span<const Shortcut> Shortcuts();
/// The key of a menu command; empty for none.
const char* ShortcutLabel(MenuCommand command);

/// Does what the key stands for now.
void HandleKey(Editor& editor, int message, int key);

} // namespace ambrel
