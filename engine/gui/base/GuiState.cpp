#include "engine/gui/base/GuiState.h"

#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"

namespace ambrel {

namespace {

/// Contains the global variables of the GUI. The union prevents their destruction, because other global
/// objects may use them until the program ends.
union Immortal {
    Immortal() : state() {}
    ~Immortal() {}
    GuiState state;
} immortal;

} // namespace

constinit GuiState& gui = immortal.state;

constinit bool& ProgramRunning = gui.programRunning;
constinit bool& AppActive = gui.appActive;
constinit int64_t& FrameStartTime = gui.frameStartTime;
constinit Playback& playback = gui.playback;

constinit int32_t& MessageBlockCount = gui.messageBlockCount;

constinit MousePosition& mouse = gui.mouse;
constinit int32_t& WheelDelta = gui.wheelDelta;
constinit GuiRef<>& GOver = gui.over;
constinit std::vector<GObject*>& ExclusiveObjects = gui.exclusiveObjects;
constinit std::map<int32_t, std::vector<GObject*>>& MessageListeners = gui.messageListeners;

constinit bool& CloseRequested = gui.closeRequested;
constinit bool& SessionEnds = gui.sessionEnds;
constinit bool& CloseInProgress = gui.closeInProgress;

constinit PointerSettings& pointerSettings = gui.pointerSettings;
constinit int& PresentationPointer = gui.presentationPointer;

constinit FrameRecorder*& frameRecorder = gui.frameRecorder;
constinit WString (&DebugText)[2] = gui.debugText;
constinit bool& ShowBackdrop = gui.showBackdrop;
constinit bool& PreferBackdrop = gui.preferBackdrop;
constinit Colour& ScreenBackground = gui.screenBackground;
constinit bool& ScreenResizing = gui.screenResizing;
constinit int& WindowPlace::roomBelow = gui.roomBelow;
constinit bool& WindowShadowOption = gui.windowShadowOption;
constinit std::vector<DisplayDeviceInfo>& DisplayDevices = gui.displayDevices;
constinit int& DisplayDeviceCount = gui.displayDeviceCount;

constinit std::vector<WString>& SelectedFiles = gui.selectedFiles;

void GuiState::Reset() {
    VeltroTimer::StopGlobalTimer();
    vscreen.CloseAll();
    DeleteAllQueuedObjects();
    vscreen = {};
    gui = {};
    ResetLastInputTime();
}

} // namespace ambrel
