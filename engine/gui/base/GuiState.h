#pragma once

#include "engine/gui/base/DisplayDevices.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Messages.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/host/Geometry.h"
#include "platform/Clock.h"
#include "platform/Events.h"

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <vector>

namespace ambrel {

class FrameRecorder;
class PressCapture;

/// Both objects may die before the message is delivered, so they are held weakly.
struct PostedMessage {
    GuiRef<> target;
    GuiRef<> sender;
    bool hadSender;
    int32_t number;
    MessParam p1, p2, p3;
};

/// All that changes in this folder while a program runs, in one place, so that `Reset` forgets nothing. The
/// headers say what each public name means; other folders know no more than those names and the functions.
///
/// Not in here: what higher levels hang in once, and what is only a cache.
struct GuiState {
    // MainLoop.h
    bool programRunning = true;
    bool appActive = false;
    bool drawWhenInactive = false;
    int64_t frameStartTime = 0;
    Playback playback;
    bool passWanted = true;
    bool skipsPicture = false;
    platform::Clock::Duration lastPass{};
    bool keptAwake = false;
    std::vector<std::function<void()>> deferredCalls;

    // MessageQueue.h
    int32_t messageBlockCount = 0;
    bool messagingClosed = false;
    std::deque<PostedMessage> postedMessages;

    // MouseTracking.h
    MousePosition mouse;
    int32_t wheelDelta = 0;
    GuiRef<> over;
    std::vector<GObject*> exclusiveObjects;
    std::map<int32_t, std::vector<GObject*>> messageListeners;
    std::map<uint16_t, GObject*> hotKeys;
    std::vector<PressCapture*> presses; ///< the newest last
    bool tracking = true;
    int32_t lastMouseMessage = 0;
    GuiRef<> focusAtClick;
    bool secondClick = false;
    std::optional<int64_t> lastPress;

    // KeyFocus.h
    std::vector<GuiRef<>> keyHandlers;
    std::vector<GuiRef<>> keyFocus; ///< who has it last
    bool keyFocusSuspended = false;
    GuiRef<> activePanel;
    std::vector<GuiRef<>> focusKeepers;
    /// The text that was being edited when the held key was pressed, or null. Unset once that has changed.
    /// Only for comparison: the text may be gone.
    std::optional<const GObject*> textAtPress;
    std::optional<int64_t> lastTyped; ///< when the user typed the last character of a text
    bool textIsEntered = false;       ///< with Enter

    // VeltroGUI.h
    bool closeRequested = false;
    bool sessionEnds = false;
    bool closeInProgress = false;
    /// Between two frames one move of the pointer is passed on; the newest of the others waits here, so that
    /// the pointer's last position is never lost.
    bool movePassedOn = false;
    std::optional<platform::Point> waitingMove;
    std::vector<platform::Event> waitingReleases; ///< that came while the program was too busy for input

    // Pointers.h
    PointerSettings pointerSettings;
    int presentationPointer = -1;
    int currentPointer = 0;
    std::vector<int> savedPointers;
    int busyCount = 0;
    int pointerHiders = 0; ///< living HiddenPointers
    bool pointerInWindow = false;

    // Screen.h, VirtualScreen.h, WindowPlace.h, GObject.h
    FrameRecorder* frameRecorder = nullptr;
    WString debugText[2];
    bool showBackdrop = true;
    bool preferBackdrop = true;
    Colour screenBackground;
    bool screenResizing = false;
    bool presentFrames = true;
    int roomBelow = 0;
    bool windowShadowOption = true;
    std::vector<DisplayDeviceInfo> displayDevices;
    int displayDeviceCount = 0;

    // FileRequester.h
    std::vector<WString> selectedFiles;
    bool systemRequesterOpen = false;
    /// Where a requester begins that has not been used yet: what belongs together lies together.
    WString lastFolder;
    /// Each requester's: of the presentation for which it was used last.
    std::map<WString, WString> requesterFolders;

    /// Closes the screens and brings everything to where a program finds it; for tests, between two programs.
    static void Reset();
};
extern GuiState& gui;

} // namespace ambrel
