#pragma once

/// Debugging functions for developers. They require the preference "DebugKeys" and are called with Ctrl,
/// Shift and a function key:
///
/// F2 saves a screenshot, F3 shows the frame rate, F4 shows the object under the mouse and its listeners. F6
/// redraws everything, F7 and F8 log the objects under the mouse and on the screen, F11 resets the click
/// counter.
namespace ambrel {

void AddDebugOverlay();
void RemoveDebugOverlay();
/// Updates the displayed debugging information. Called in each pass of the main loop.
void UpdateDebugOverlay();

} // namespace ambrel
