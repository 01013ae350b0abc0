#pragma once

#include "editor/menus/MenuCommand.h"

namespace ambrel {

/// Updates the check marks in the View menu.
void UpdateViewMenuChecks(Editor& editor);

/// Applies the settings for the grid, the frame around the canvas and the scroll bars to the view of the
/// scene.
void ApplyViewSettings(Editor& editor);

/// Switches the setting of a menu entry on or off.
void ToggleViewSetting(Editor& editor, MenuCommand entry);

template <MenuCommand entry>
void ToggleMenuEntry(Editor& editor) {
    ToggleViewSetting(editor, entry);
}

} // namespace ambrel
