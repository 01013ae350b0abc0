#pragma once

#include "editor/menus/MenuCommand.h"

namespace ambrel {

/// Updates the check marks in the View menu.
void ShowSwitches(Editor& editor);

/// Applies the settings for the grid, the edge and the scroll bars to the view of the scene.
void ApplySwitches(Editor& editor);

/// Switches the setting of a menu entry on or off.
void ToggleSwitch(Editor& editor, MenuCommand entry);

template <MenuCommand entry>
void Toggle(Editor& editor) {
    ToggleSwitch(editor, entry);
}

} // namespace ambrel
