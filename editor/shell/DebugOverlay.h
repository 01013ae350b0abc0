#pragma once

/// What developers see and do while the editor runs, with Control, Shift and a function key; the preference
/// "DebugKeys" allows it.
///
/// F2 saves the screen's picture, F3 shows the frame rate, F4 what is under the mouse and who listens. F6
/// draws everything anew, F7 and F8 log the objects under the mouse and on the screen, F11 counts clicks from
/// 0 again.
namespace ambrel {

void AddDebugOverlay();
void RemoveDebugOverlay();
/// In each pass.
void UpdateDebugOverlay();

} // namespace ambrel
