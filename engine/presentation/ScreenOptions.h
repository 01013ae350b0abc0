#pragma once

#include "engine/gui/base/input/Pointers.h"
#include "engine/presentation/PresentationProperties.h"
#include "platform/desktop/Window.h"

namespace ambrel {

struct EditorPrefs;

/// Returns the settings of the mouse pointer from the editor's preferences. The players use them, too.
PointerSettings PointerSettingsOf(const EditorPrefs& prefs);

/// Changes the program's window as the presentation requires: to the full screen, or to the size `window`.
/// Players must call this function before they load the scenes. Otherwise, a window of another size appears
/// first.
void ApplyScreenOptions(const PresentationProperties& properties, platform::Size window);

/// True if the monitor is large enough for a window of this size. If not, presentations are played on the
/// full screen and scaled down.
bool FitsOnMonitor(platform::Size window);

/// Returns the size of the screen that shows this canvas, and the controls below it, in full screen. It is
/// not larger than the monitor. Otherwise, the whole screen would be reduced to fit the monitor, and menus
/// and other controls would be too small.
platform::Size FullScreenSizeFor(platform::Size canvas);

} // namespace ambrel
