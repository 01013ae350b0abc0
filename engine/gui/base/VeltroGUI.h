#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "engine/host/log/CriticalError.h"
#include "platform/Geometry.h"

/// General functions of the GUI. See also MainLoop.h, Pointers.h, BitmapCache.h and StyleTable.h.
namespace ambrel::VeltroGUI {

/// Opens the main screen according to the preferences. `window` is the size of the window if the user has
/// never changed it.
bool InitDisplay(platform::Size window = {800, 600});

/// Handles waiting messages and events. Then updates the positions of all objects and draws them.
void RedrawAllGObjects();
/// Recreates all bitmaps after the display was lost or its pixel format has changed.
bool RemakeEverything();

/// Sets a function that is called when the program becomes active or inactive. Null removes the function.
void SetActivateCallBack(void (*callback)(bool active));

/// Sets `x` and `y` to the position of the mouse, where a menu of this size opens. If the menu would not fit
/// on the screen there, moves the position.
void ClampMenuPosition(double* x, double* y, double width, double height);
/// Moves a position, so that a window of this size stays inside the screen.
void ClampWindowPosition(double* x, double* y, double width, double height);

} // namespace ambrel::VeltroGUI

namespace ambrel {

struct MousePosition {
    double x = 0;
    double y = 0;
    /// Whether the left, right and middle button are pressed.
    bool buttons[3] = {};
    /// Number of times that any mouse button was pressed since the program started.
    int presses = 0;
};
/// Position of the mouse in pixels of the main screen, and its buttons.
extern MousePosition& mouse;
void SetMousePosition(int x, int y);
bool GetMonitorRectAtCursor(Rect& out);

/// True if the user wants to close the program. The program may then ask whether to save.
extern bool& CloseRequested;
/// True if the program must close without asking, e.g. because the computer shuts down. Unsaved work is then
/// saved automatically.
extern bool& SessionEnds;
/// True while the program asks whether to save unsaved work before it closes.
extern bool& CloseInProgress;

/// Delivers queued messages, then handles all window events.
void PumpMessages();

/// Allows handling the next mouse movement. Called after each frame, because only one mouse movement is
/// handled per frame.
void AllowNextMouseMove();

/// Functions that the GUI calls when certain window events occur. Other parts of the program set them.
struct WindowEventHooks {
    /// Closes menus and similar objects. Called when the program's window becomes inactive.
    void (*closePopUps)() = nullptr;
};
extern WindowEventHooks windowEventHooks;

/// Position at which a file was dropped. It is the first parameter of the messages MSG_ADDACTOR and
/// MSG_DROPPRES. The second parameter is the file name as a WString. Both pointers are only valid while the
/// message is delivered.
struct DropPoint {
    /// Position in pixels of the screen, relative to the upper left corner of a centred canvas without zoom.
    int x;
    int y;
};

} // namespace ambrel
