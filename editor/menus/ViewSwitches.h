#pragma once

#include "editor/menus/MenuCommand.h"

namespace ambrel {

/// Ticks the entries of the View menu as their settings are.
void ShowSwitches(Editor& editor);

/// Gives the view of the scene its grid, its edge and its scroll bars, as their settings are.
void ApplySwitches(Editor& editor);

/// Changes the setting behind an entry.
void ToggleSwitch(Editor& editor, MenuCommand entry);

template <MenuCommand entry>
void Toggle(Editor& editor) {
    ToggleSwitch(editor, entry);
}

} // namespace ambrel
