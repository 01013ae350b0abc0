#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Messages.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/host/Geometry.h"
#include "platform/Clock.h"
#include "platform/desktop/Events.h"

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <vector>

namespace ambrel {

class FrameRecorder;
class PressCapture;

/// A message that waits to be delivered. Its target and sender are weak references, because both may be
/// destroyed before that.
struct PostedMessage {
    GuiRef<> target;
    GuiRef<> sender;
    bool hadSender;
    int32_t number;
    MessParam p1, p2, p3;
};

/// Most global variables of the GUI in one place, so that `Reset` can restore their initial values. Other
/// code should access these variables only by the names and functions in the public headers.
///
/// Does not contain caches, and callbacks that are installed only once.
struct GuiState {
    // Variables of the main loop, see MainLoop.h
    bool programRunning = true;
    bool appActive = false;
    int64_t frameStartTime = 0;
    Playback playback;
    bool passWanted = true;
    bool skipsPicture = false;
    platform::Clock::Duration lastPass{};
    bool keptAwake = false;
    std::vector<std::function<void()>> deferredCalls;

    // Variables for the functions in MessageQueue.h
    int32_t messageBlockCount = 0;
    std::deque<PostedMessage> postedMessages;

    // Variables for the functions in MouseTracking.h
    MousePosition mouse;
    int32_t wheelDelta = 0;
    GuiRef<> over;
    std::vector<GObject*> exclusiveObjects;
    std::map<int32_t, std::vector<GObject*>> messageListeners;
    std::map<uint16_t, GObject*> hotKeys;
    std::vector<PressCapture*> presses; ///< mouse presses that have not ended yet; the newest is last
    bool tracking = true;
    int32_t lastMouseMessage = 0;
    GuiRef<> focusAtClick;
    bool secondClick = false;
    std::optional<int64_t> lastPress, pressBefore;

    // Variables for the functions in KeyFocus.h
    std::vector<GuiRef<>> keyHandlers;
    std::vector<GuiRef<>> keyFocus; ///< stack of objects that took the keyboard focus; the last one has it
    bool keyFocusSuspended = false;
    GuiRef<> activePanel;
    std::vector<GuiRef<>> focusKeepers;
    /// The text field that was being edited when the current key was pressed, or null if there was none.
    /// Unset if the user has begun or finished editing a text since then: repetitions of the held key are
    /// then ignored. Only compare this pointer, because the object may no longer exist.
    std::optional<const GObject*> textAtPress;
    std::optional<int64_t> lastEnter; ///< time of the last key press if the key was Enter
    bool isSecondEnter = false;       ///< true while a quick second press of Enter is handled
    std::optional<int64_t> lastTyped; ///< time when the user typed the last character of a text
    bool textIsEntered = false;       ///< true if the user has finished the last text with Enter

    // Variables for the functions in VeltroGUI.h
    bool closeRequested = false;
    bool sessionEnds = false;
    bool closeInProgress = false;
    /// True if a mouse movement was already handled since the last frame. Further movements must then wait
    /// for the next frame. `waitingMove` stores the latest mouse position.
    bool movePassedOn = false;
    std::optional<platform::Point> waitingMove;
    /// Releases of mouse buttons that arrived while the program was busy. They are handled later.
    std::vector<platform::Event> waitingReleases;

    // Variables for the functions in Pointers.h
    PointerSettings pointerSettings;
    int presentationPointer = -1;
    int currentPointer = 0;
    std::vector<int> savedPointers;
    int busyCount = 0;
    /// Number of HiddenPointer objects that exist. While there are any, the program does not draw the mouse
    /// pointer.
    int pointerHiders = 0;
    std::optional<bool> pointerInWindow; ///< unset until the first mouse event

    // Variables for the functions in Screen.h, VirtualScreen.h, WindowPlace.h and GObject.h
    FrameRecorder* frameRecorder = nullptr;
    WString debugText[2];
    bool showBackdrop = true;
    bool preferBackdrop = true;
    Colour screenBackground;
    bool screenResizing = false;
    int roomBelow = 0;
    bool windowShadowOption = true;
    std::vector<DisplayDeviceInfo> displayDevices;
    int displayDeviceCount = 0;

    // Variables for the functions in FileRequester.h
    std::vector<WString> selectedFiles;
    /// Folder of the last chosen file. Dialogs for opening files start there if no other folder is known.
    WString lastFolder;
    /// For each file dialog, the folder of the presentation with which it was last used.
    std::map<WString, WString> requesterFolders;

    /// Closes the screens and restores the initial state. Called after each test, so that it does not affect
    /// the next one.
    static void Reset();
};
extern GuiState& gui;

} // namespace ambrel
