#pragma once

#include "editor/menus/MenuCommand.h"

namespace ambrel {

/// Ticks the entries of the View menu as their settings are.
void ShowSwitches(Editor& editor);

/// Changes the setting behind an entry, and the entry's tick. The preferences are written at once.
void ToggleSwitch(Editor& editor, MenuCommand entry);

template <MenuCommand entry>
void Toggle(Editor& editor) {
    ToggleSwitch(editor, entry);
}

} // namespace ambrel
