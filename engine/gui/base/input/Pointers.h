#pragma once

namespace ambrel {

class Bank;

namespace VeltroGUI {
/// Changes the mouse pointer. `number` is one of pointer::Number; 0 hides the mouse pointer. Returns false if
/// there is no such pointer.
bool SetCursor(int number);
} // namespace VeltroGUI

/// Determines whether the desktop shows the mouse pointer, or the program draws it into each frame.
struct PointerSettings {
    bool systemInWindow = true;
    bool systemInFullScreen = true;
    bool drawInWindow = false;
    bool drawInFullScreen = false;
    /// Opacity of a mouse pointer that the program draws. 0 means opaque.
    int alpha = 0;
};
extern PointerSettings& pointerSettings;

int CurrentMousePointer();
/// Number of the mouse pointer that the playing presentation has chosen, or -1 if it has not chosen one.
extern int& PresentationPointer;
/// Returns how many WaitCursorGuard objects exist. If there are any, the program is busy.
int WaitCursorCount();

void PushWaitCursor();
void PopWaitCursor();

/// Shows the busy mouse pointer while this object exists.
class WaitCursorGuard {
public:
    WaitCursorGuard() { PushWaitCursor(); }
    ~WaitCursorGuard() { PopWaitCursor(); }
    WaitCursorGuard(const WaitCursorGuard&) = delete;
    WaitCursorGuard& operator=(const WaitCursorGuard&) = delete;
};

/// Shows the normal mouse pointer while this object exists, even if the program is busy. Used while a
/// question is open.
class NormalPointer {
public:
    NormalPointer();
    ~NormalPointer();
    NormalPointer(const NormalPointer&) = delete;
    NormalPointer& operator=(const NormalPointer&) = delete;

private:
    int pointer_, busyCount_, hiders_;
};

/// While this object exists, the program does not draw the mouse pointer into its frames.
class HiddenPointer {
public:
    HiddenPointer();
    ~HiddenPointer();
    HiddenPointer(const HiddenPointer&) = delete;
    HiddenPointer& operator=(const HiddenPointer&) = delete;
};

/// Adds a picture to the list of mouse pointers. It gets the next free number.
bool RegisterCursor(Bank* bank, int row, int column, int hotX, int hotY);
int RegisteredCursorCount();
/// Registers the 28 pictures for mouse pointers from the skin. Does nothing if there are already registered
/// pictures.
void LoadPointers();

/// True if the program draws the mouse pointer into the frame. Each movement of the mouse then requires a new
/// frame.
bool IsPointerDrawn();
/// Draws the mouse pointer into the frame, in front of all objects, if the settings require it.
void DrawMousePointer();
/// Sets whether the mouse pointer is in the program's window. Returns true if this has changed.
bool SetPointerInWindow(bool inside);
/// True if the mouse pointer is outside of the program's window. Also true until the first mouse event,
/// because the position of the mouse is unknown until then.
bool IsPointerOutsideWindow();

} // namespace ambrel
