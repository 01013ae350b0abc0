#include "engine/gui/base/VeltroGUI.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/DebugKeys.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"
#include "engine/host/settings/StartOptions.h"
#include "platform/desktop/Desktop.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace ambrel {

using platform::Event;
using platform::EventKind;
namespace key = platform::key;

WindowEventHooks windowEventHooks;

namespace {

void (*activateCallBack)(bool active) = nullptr;
int64_t lastInputTime = 0;
bool inputWaits = false;

void PassMoveOn(platform::Point position) {
    gui.waitingMove.reset();
    HandleMouseInput(MSG_MOUSEMOVE, position.x - mouse.x, position.y - mouse.y);
    if (Screen* screen = vscreen.GetScreen(); screen && IsPointerDrawn()) screen->Invalidate();
}

int MessageOf(const Event& event) {
    const int button = static_cast<int>(event.button) - 1;
    return MSG_MBUTTON1DOWN + 2 * button + (event.kind == EventKind::PointerUp ? 1 : 0);
}

void HandleButton(const Event& event) {
    const bool isLeft = event.button == platform::PointerButton::Left;
    PassMoveOn(event.position);
    gui.movePassedOn = true;
    // Only the left mouse button has double clicks.
    HandleMouseInput(isLeft && event.kind == EventKind::DoubleClick ? MSG_DBLCLICK : MessageOf(event), 0, 0);
}

/// True if the user may close the program now. Open message boxes must be answered first, except while a
/// presentation plays without being recorded.
bool MayClose() {
    const bool mayCutShort = playback.playing > 0 && !playback.recording;
    return !CloseInProgress && (ExclusiveObjects.empty() || mayCutShort);
}

bool IsCommandKey(int number) {
    return (number >= key::PageUp && number <= key::Down) || number == key::Insert || number == key::Delete ||
           number == key::Enter || (number >= key::F1 && number <= key::F12);
}

void SendKeyboardMessage(int message, int number, const Event& event) {
    platform::Desktop& desktop = platform::Desktop::Current();
    // Hide the tool tip first, because the key may destroy the object that it describes.
    if (message != MSG_KEYUP && toolTipHooks.hide) toolTipHooks.hide();
    SendKeyMessage(message, number,
                   {desktop.IsKeyDown(key::Control), desktop.IsKeyDown(key::Shift), event.base,
                    event.character, event.repeated});
}

bool IsTextEdited() {
    const GObject* focus = GetKeyboardFocus();
    return focus && focus->IsEditing();
}

void HandleCharacter(const Event& event) {
    if (IsTextEdited()) return SendKeyboardMessage(MSG_CHARKEYDOWN, event.character, event);
    // Only text fields can show the unfinished text of an input method.
    if (event.character == key::BeginUnfinishedText || event.character == key::ReplaceUnfinishedText) return;
    SendKeyboardMessage(MSG_CHARKEYDOWN, HotKeyOf(event, platform::IsHeld(key::Shift)), event);
}

void HandleKeyDown(const Event& event) {
    if (Options().debugKeys && CheckForTunTimeDebugKeys(event.key, event.base)) return;
    // For all other keys, HandleCharacter() sends the typed character.
    if (IsCommandKey(event.key)) SendKeyboardMessage(MSG_KEYDOWN, event.key, event);
}

void HandleSystemKey(Screen& screen, const Event& event) {
    if (event.key == key::F10) {
        SendKeyboardMessage(MSG_KEYDOWN, event.key, event);
    } else if (event.key == key::F4 && MayClose()) {
        CloseRequested = true;
    } else if (event.key == key::Enter) {
        screen.SendMess(nullptr, MSG_SCREENCHANGE, 1);
    } else {
        CheckHotKeysDown(static_cast<uint16_t>(event.key));
    }
}

/// Adapts the screen to the new size of its window at once, so that no edge stays empty.
void HandleResize(Screen& screen, const Event& event) {
    if (playback.recording) return; // all frames of a movie have the same size
    // The user may have switched to or from full screen with a key of the desktop.
    if (screen.Window()->IsFullScreen() != screen.CoversMonitor())
        screen.SendMess(nullptr, MSG_SCREENCHANGE, 1);
    if (screen.Mode() != ScreenMode::Windowed || ScreenResizing) return;
    const bool maximised = screen.Window()->IsMaximised();
    if (static bool stored = !maximised;
        Host().IsEditor() && maximised != stored && OpenRegistryRoot(0, u"BrockLabs")) {
        SetRegistryValue(u"WindowMaximised", maximised ? u"true" : u"false");
        stored = maximised;
    }
    Rect size;
    size.width = event.area.width;
    size.height = event.area.height;
    screen.Resize(size);
    vscreen.Draw();
}

/// Adapts the window after a monitor has changed its size or was removed.
void HandleMonitors(Screen& screen) {
    detectscreens();
    const platform::Area client = screen.Window()->ClientArea();
    if (screen.Mode() == ScreenMode::Windowed)
        ResizeWindowWithinMonitor(*screen.Window(), {client.width, client.height});
    if (screen.CoversMonitor()) screen.SendMess(nullptr, MSG_SCREENCHANGE, 0);
}

void HandleActivation(Screen& screen, bool active) {
    if (!active) ResetMouseButtons();
    if (!active && windowEventHooks.closePopUps) windowEventHooks.closePopUps();
    // Playing and recording continue in the background. So the program counts as active even if its window is
    // not.
    if (playback.playing > 0 || playback.recording) {
        AppActive = true;
        return;
    }
    AppActive = active;
    if (active) screen.Window()->Invalidate({0, 0, vscreen.GetScreenWidth(), vscreen.GetScreenHeight()});
    if (activateCallBack) activateCallBack(active);
    if (active && WaitCursorCount() > 0) VeltroGUI::SetCursor(pointer::Wait);
}

void HandleDrop(Screen& screen, const Event& event) {
    DropPoint point{event.position.x - (vscreen.GetScreenWidth() - vscreen.canvasWidth) / 2,
                    event.position.y - (vscreen.GetScreenHeight() - vscreen.canvasHeight) / 2};
    screen.Window()->BringWindowToFront();
    for (const std::string& file : event.names) {
        WString name(platform::StoredPath(file));
        const bool isPresentation = IsPresentationExtension(name) || IsSlideShowExtension(name);
        screen.SendMess(nullptr, isPresentation ? MSG_DROPPRES : MSG_ADDACTOR, PointerToMessageParam(&point),
                        PointerToMessageParam(&name));
        if (isPresentation) return;
        vscreen.Draw();
        // Distance in pixels between files that are dropped together, so that the last picture does not hide
        // the others.
        constexpr int Step = 20;
        point.x += Step, point.y += Step;
        if (point.x > vscreen.GetScreenWidth()) point.x -= vscreen.GetScreenWidth();
        if (point.y > vscreen.GetScreenHeight()) point.y -= vscreen.GetScreenHeight();
    }
}

/// When the mouse leaves the window, hides the mouse pointer drawn by the program, and ends highlights. Shows
/// the pointer again when the mouse returns.
void HandlePointerInside(Screen& screen, bool inside) {
    if (!SetPointerInWindow(inside)) return;
    if (!inside) SetGOverFromMouse(MSG_MOUSEMOVE, mouse.x, mouse.y);
    if (pointerSettings.drawInWindow) screen.Invalidate();
    if (inside) VeltroGUI::SetCursor(CurrentMousePointer());
}

/// True for events that are handled even while the program is busy. Mouse and keyboard events are not among
/// them.
bool IsHousekeeping(EventKind kind) {
    return kind == EventKind::Resize || kind == EventKind::Paint || kind == EventKind::Activate ||
           kind == EventKind::CloseRequest || kind == EventKind::EndOfSession;
}

bool IsTooBusyForInput() {
    return Host().IsEditor() && WaitCursorCount() > 0;
}

void HandleEvent(const Event& event) {
    Screen* screen = vscreen.FindScreenByWindow(event.window);
    if (!screen) return;
    if (IsTooBusyForInput() && !IsHousekeeping(event.kind)) {
        if (event.kind == EventKind::PointerUp) gui.waitingReleases.push_back(event);
        return;
    }
    if (!IsHousekeeping(event.kind)) lastInputTime = event.time;
    switch (event.kind) {
    case EventKind::PointerMove:
        if (gui.movePassedOn)
            gui.waitingMove = event.position;
        else
            PassMoveOn(event.position);
        gui.movePassedOn = true;
        break;
    case EventKind::PointerDown:
    case EventKind::PointerUp:
    case EventKind::DoubleClick: HandleButton(event); break;
    case EventKind::Wheel:
        WheelDelta = event.wheel;
        HandleMouseInput(MSG_INTELLIWHEEL, 0, 0);
        break;
    case EventKind::PointerEnter: HandlePointerInside(*screen, true); break;
    case EventKind::PointerLeave: HandlePointerInside(*screen, false); break;
    case EventKind::KeyDown: HandleKeyDown(event); break;
    case EventKind::KeyUp: SendKeyboardMessage(MSG_KEYUP, event.key, event); break;
    case EventKind::SystemKeyDown: HandleSystemKey(*screen, event); break;
    case EventKind::SystemKeyUp: CheckHotKeysUp(static_cast<uint16_t>(event.key)); break;
    case EventKind::Character: HandleCharacter(event); break;
    case EventKind::Drop: HandleDrop(*screen, event); break;
    case EventKind::CloseRequest: CloseRequested |= MayClose(); break;
    case EventKind::EndOfSession: CloseRequested = SessionEnds = true; break;
    case EventKind::Resize: HandleResize(*screen, event); break;
    case EventKind::Paint:
        screen->CopyToWindow({static_cast<double>(event.area.x), static_cast<double>(event.area.y),
                              static_cast<double>(event.area.width), static_cast<double>(event.area.height)});
        break;
    case EventKind::Activate: HandleActivation(*screen, event.active); break;
    case EventKind::DisplayChanged: HandleMonitors(*screen); break;
    case EventKind::None: break;
    }
}

/// Ends the presses of mouse buttons that were released while the program was busy.
void EndMousePresses() {
    if (IsTooBusyForInput()) return;
    for (const Event& release : std::exchange(gui.waitingReleases, {}))
        if (mouse.buttons[static_cast<int>(release.button) - 1]) HandleEvent(release);
    PressCapture::CallEndedPressCallbacks();
}

} // namespace

int64_t LastInputTime() {
    return lastInputTime;
}
void ResetLastInputTime() {
    lastInputTime = 0;
}

void DelayInputToNextPass() {
    inputWaits = true;
    RequestMainLoopPass();
}

void AllowNextMouseMove() {
    gui.movePassedOn = false;
}

void VeltroGUI::SetActivateCallBack(void (*callback)(bool active)) {
    activateCallBack = callback;
}

namespace {

void TellWhereTextIsEdited() {
    const Screen* screen = vscreen.GetScreen();
    if (!screen || !screen->Window()) return;
    platform::Area area;
    if (IsTextEdited()) {
        const Rect caret = GetKeyboardFocus()->CaretRectangle();
        area = {static_cast<int>(caret.x), static_cast<int>(caret.y), static_cast<int>(caret.width),
                static_cast<int>(caret.height)};
    }
    screen->Window()->SetTextInputArea(area);
}

} // namespace

void PumpMessages() {
    const CallTrace trace("PumpMessages()");
    EndMousePresses();
    if (HasPostedMessages()) DispatchPostedGUIMessages();
    if (gui.waitingMove && !gui.movePassedOn) {
        gui.movePassedOn = true;
        PassMoveOn(*gui.waitingMove);
    }
    TellWhereTextIsEdited();
    for (Event event; !std::exchange(inputWaits, false) && platform::Desktop::Current().NextEvent(event);) {
        HandleEvent(event);
        // The event may have changed something that must be drawn. So start the next pass of the main loop
        // without waiting.
        RequestMainLoopPass();
    }
}

} // namespace ambrel
