#pragma once

#include "engine/host/CriticalError.h"
#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "platform/Geometry.h"

/// The root of the GUI: one display, one mouse, one set of looks, shared by all objects.
///
/// See also MainLoop.h, Pointers.h, BitmapCache.h and StyleTable.h.
namespace ambrel::VeltroGUI {

/// Opens the main screen as the preferences say. A window that the user has never sized gets the given size.
bool InitDisplay(platform::Size window = {800, 600});

/// Places and draws every object anew.
void RedrawAllGObjects();
/// Rebuilds all surfaces after the display was lost or changed.
bool RemakeEverything();
bool RemakeGObjectSurfaces();

/// Called with the new state whenever the program becomes active or inactive; null for none.
void SetActivateCallBack(void (*callback)(bool active));

/// Puts a pop-up menu at the mouse, inside the screen.
void ClampMenuPosition(double* x, double* y, double width, double height);
void ClampWindowPosition(double* x, double* y, double width, double height);

} // namespace ambrel::VeltroGUI

namespace ambrel {

struct MousePosition {
    double x = 0;
    double y = 0;
    /// Left, right, middle.
    bool buttons[3] = {};
    int presses = 0; ///< so far, of any button
};
/// In pixels of the main screen.
extern MousePosition& mouse;
void SetMousePosition(int x, int y);
bool GetMonitorRectAtCursor(Rect& out);

/// The user asked to close the program; the client handler decides.
extern bool& CloseRequested;
/// The program has to close without asking; what it would ask about, it decides for the user's safety.
extern bool& SessionEnds;
/// The client handler is already closing.
extern bool& CloseInProgress;

/// Delivers posted messages, then every waiting event of the windows.
void PumpMessages();

/// A frame was shown: the next move of the pointer is passed on again.
void AllowNextMove();

/// What higher levels hang into the handling of window events.
struct WindowEventHooks {
    /// The program lost the user's attention: pop-up menus close.
    void (*closePopUps)() = nullptr;
};
extern WindowEventHooks windowEventHooks;

/// First parameter of MSG_ADDACTOR and MSG_DROPPRES; the second is the file's name, a WString. Both are good
/// only while the message is delivered.
struct DropPoint {
    int x; ///< on the canvas
    int y;
};

} // namespace ambrel
