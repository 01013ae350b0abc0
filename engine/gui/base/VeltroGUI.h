#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <stdexcept>

/// The root of the GUI: one display, one mouse, one set of looks, shared by all objects.
///
/// See also MainLoop.h, Pointers.h, BitmapCache.h and StyleTable.h.
namespace ambrel::VeltroGUI {

class VeltroGUIException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Opens the main screen as the preferences say.
bool InitDisplay();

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
};
/// In pixels of the main screen.
extern MousePosition mouse;
void SetMousePosition(int x, int y);
bool GetMonitorRectAtCursor(Rect& out);

/// The user asked to close the program; the client handler decides.
extern bool CloseRequested;
/// The client handler is already closing.
extern bool CloseInProgress;
/// The desktop's mode changed, or a full screen came back: the client handler sets the display up anew.
extern bool DisplayRemakeWanted;
/// Clear while the window must not be painted.
extern bool PaintingAllowed;

/// Delivers posted messages, then every waiting event of the windows.
void PumpMessages();

/// What the programs hang into the handling of window events.
struct WindowEventHooks {
    /// A debug key, before anybody else sees it; true when taken.
    bool (*debugKey)(int key) = nullptr;
    /// Alt with a letter, before the hot keys; true when taken.
    bool (*systemKey)(int key) = nullptr;
    /// The program lost the user's attention: pop-up menus close.
    void (*closePopUps)() = nullptr;
    /// While busy, the editor takes no input.
    bool ignoreInputWhenBusy = false;
};
extern WindowEventHooks windowEventHooks;

} // namespace ambrel
