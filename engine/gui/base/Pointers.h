#pragma once

namespace ambrel {

class Bank;

namespace VeltroGUI {
/// Shows a pointer: 1 arrow, 2 wait, 3 text, 4 to 8 sizes, up to 28 pictures of the skin; 0 none. False for
/// a number that nothing is registered for.
bool SetCursor(int number);
} // namespace VeltroGUI

/// Which pointers are shown by the desktop and which are drawn into the frame.
struct PointerSettings {
    bool systemInWindow = true;
    bool systemInFullScreen = true;
    bool drawInWindow = false;
    bool drawInFullScreen = false;
    /// 0 draws the pointer opaque.
    int alpha = 0;
};
extern PointerSettings& pointerSettings;

int CurrentPointer();
/// The pointer that a presentation has chosen, shown anew with every frame; -1 for none.
extern int& PresentationPointer;
/// Wait pointers pushed and not yet popped.
int BusyCount();

void PushWaitCursor();
void PopWaitCursor();

/// Shows the wait pointer for as long as it lives.
class WaitCursorGuard {
public:
    WaitCursorGuard() { PushWaitCursor(); }
    ~WaitCursorGuard() { PopWaitCursor(); }
    WaitCursorGuard(const WaitCursorGuard&) = delete;
    WaitCursorGuard& operator=(const WaitCursorGuard&) = delete;
};

/// While the program waits for the user, in the middle of whatever: the arrow is to be seen, and nobody is
/// busy.
class AttentivePointer {
public:
    AttentivePointer();
    ~AttentivePointer();
    AttentivePointer(const AttentivePointer&) = delete;
    AttentivePointer& operator=(const AttentivePointer&) = delete;

private:
    int pointer_, busyCount_, hiders_;
};

/// Keeps the pointer out of the frames for as long as it lives.
class HiddenPointer {
public:
    HiddenPointer();
    ~HiddenPointer();
    HiddenPointer(const HiddenPointer&) = delete;
    HiddenPointer& operator=(const HiddenPointer&) = delete;
};

/// Registers a picture under the next number.
bool RegisterCursor(Bank* bank, int row, int column, int hotX, int hotY);
int RegisteredCursorCount();
/// Registers the 28 pointers of the skin, unless some are registered already.
void LoadPointers();

/// Whether the pointer is part of the frame, which then changes with every move.
bool IsPointerDrawn();
/// Draws the pointer on top of the frame, where the settings say so.
void DrawMousePointer();
/// Whether the pointer is in the program's window; a full screen is never left. True when that is new.
bool SetPointerInWindow(bool inside);

} // namespace ambrel
