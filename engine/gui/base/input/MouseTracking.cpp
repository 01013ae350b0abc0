#include "engine/gui/base/input/MouseTracking.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/ScopedValue.h"

#include <algorithm>

namespace ambrel {

ToolTipHooks toolTipHooks;

namespace {

/// Sends a mouse message to the object, or to the delegate that receives its messages.
void SendMouseMessage(GObject* object, int32_t number, intptr_t x = 0, intptr_t y = 0) {
    SendGUIMessage(object, nullptr, number, x, y);
}

void PostToListeners(int32_t number, const GObject* except, intptr_t x = 0, intptr_t y = 0) {
    const auto found = MessageListeners.find(number);
    if (found == MessageListeners.end()) return;
    for (GObject* listener : found->second)
        if (listener != except) PostGUIMessage(listener, nullptr, number, x, y);
}

bool IsInReachOfModal(const GObject* object) {
    if (ExclusiveObjects.empty()) return true;
    const GObject* modal = ExclusiveObjects.back();
    return object && (object == modal || object->IsDescendantOf(modal));
}

uint16_t HotKeyOf(uint16_t key) {
    return key >= 'a' && key <= 'z' ? key - 32 : key;
}

void SendHotKey(uint16_t key, intptr_t released) {
    const auto found = gui.hotKeys.find(key);
    if (found != gui.hotKeys.end() && found->second && IsClickable(*found->second))
        found->second->SendMess(nullptr, MSG_HOTKEY, key, released);
}

bool IsDown(int32_t number) {
    return number == MSG_MBUTTON1DOWN || number == MSG_MBUTTON2DOWN || number == MSG_MBUTTON3DOWN;
}
bool IsUp(int32_t number) {
    return number == MSG_MBUTTON1UP || number == MSG_MBUTTON2UP || number == MSG_MBUTTON3UP;
}

/// Updates the stored state of the mouse from an event. Returns false if nothing has changed.
bool UpdateMouse(int32_t number, double x, double y) {
    if (number == MSG_MOUSEMOVE) {
        if (x == mouse.x && y == mouse.y) return false;
        SetMousePosition(static_cast<int>(x), static_cast<int>(y));
    } else if (IsDown(number) || IsUp(number)) {
        if (number == gui.lastMouseMessage) return false;
        mouse.buttons[(number - MSG_MBUTTON1DOWN) / 2] = IsDown(number);
        mouse.presses += IsDown(number);
        if (IsDown(number)) gui.pressBefore = std::exchange(gui.lastPress, LastInputTime());
        if (IsUp(number)) PressCapture::MarkPressesReleased(number);
    }
    return true;
}

bool IsOnScreenKeyboard(const GObject* object) {
    return object && object->GetType() == ObjectType::OnScreenKb;
}

/// True if the object is a text field in which the user cannot type at present.
bool IsDisabledField(const GObject* object) {
    return object && object->GetType() == ObjectType::TextEdit && object->TestFlags(FLAG_DISABLED) &&
           object->TestFlags(FLAG_TAKESKEYS);
}

/// Informs the object with the keyboard focus, e.g. a text that is being edited, about a click outside of it.
/// Clicks on the on-screen keyboard are ignored, and so are clicks that do not end text editing (see
/// AllowClickWhileEditing()).
void TellOfClickElsewhere(GObject* editing, int32_t number) {
    const GObject* over = GOver.Get();
    if (!editing || !over || over == editing || IsOnScreenKeyboard(over)) return;
    if (editing->IsEditing() && ClickKeepsKeyboardFocus(*over)) return;
    if (IsDown(number))
        editing->OnMess(vscreen.GetScreen(), MSG_CLEARFOCUSDOWN, 0, 0, 0);
    else if (IsUp(number))
        editing->OnMess(vscreen.GetScreen(), MSG_CLEARFOCUSUP, 0, 0, 0);
}

void ReleaseKeyboardFocus(int32_t number, bool secondPress) {
    const GObject* focus = GetKeyboardFocus();
    if (IsDown(number)) gui.secondClick = secondPress;
    if (IsDown(number) && !secondPress) gui.focusAtClick = GetKeyboardFocus();
    if (DidFirstClickMoveFocus()) return;
    TellOfClickElsewhere(GetKeyboardFocus(), number);
    // The click may have closed a text field. If another text then gets the keyboard focus back, inform this
    // text about the click, too.
    if (GetKeyboardFocus() != focus) TellOfClickElsewhere(GetKeyboardFocus(), number);
}

/// Makes the clicked tool bar, window or view the active panel. If the user has clicked a list or menu that
/// was opened from a panel, this panel becomes active. While a message box is open or a presentation plays,
/// the active panel does not change.
void NoteActivePanel() {
    const GObject* over = GOver.Get();
    const Screen* screen = vscreen.GetScreen();
    if (!over || !screen || !ExclusiveObjects.empty() || playback.playing > 0) return;
    if (ClickKeepsKeyboardFocus(*over)) return;
    GObject* active = nullptr;
    for (GObject* panel : screen->GetChildren())
        if (!panel->GetDisplayingHost() && (over == panel || over->IsDescendantOf(panel))) active = panel;
    SetActivePanel(active);
}

/// Sends a mouse event to the object under the mouse. For the second of two quick clicks, the object
/// determines which messages it gets.
void SendMouseInput(const GuiRef<>& over, int32_t number, bool secondPress, intptr_t x, intptr_t y) {
    const QuickPress wanted =
        secondPress ? over->FinalDelegate()->MessagesOnDoubleClick() : QuickPress::Press;
    if (wanted != QuickPress::Press) SendMouseMessage(over.Get(), MSG_DBLCLICK, x, y);
    if (wanted != QuickPress::DoubleClick) SendMouseMessage(over.Get(), number, x, y);
}

/// True if the point is in the empty border beside the canvas, where actors of a playing presentation are not
/// drawn. `x` and `y` are relative to `object`. Always false if the object is not a view.
bool IsBesidePlayingCanvas(const GObject& object, double x, double y) {
    if (playback.playing == 0 || object.GetType() != ObjectType::View) return false;
    object.UnmapPoint(x, y, Mapping::Position);
    return x < 0 || y < 0 || x >= vscreen.canvasWidth || y >= vscreen.canvasHeight;
}

} // namespace

bool IsClickable(const GObject& object) {
    for (const GObject* each = &object; each; each = each->GetParent())
        if (!each->IsVisible()) return false;
    return IsInReachOfModal(&object);
}

std::optional<int64_t> LastPressTime() {
    return gui.lastPress;
}

bool IsHastyPress() {
    constexpr int64_t quick = 250;
    return gui.secondClick && gui.pressBefore && *gui.lastPress - *gui.pressBefore < quick;
}

void StartMouseOverTracking() {
    gui.tracking = true;
    ResumeKeyboardFocus();
}

void StopMouseOverTracking() {
    gui.tracking = false;
    const GuiRef<> over = std::exchange(GOver, nullptr);
    SendMouseMessage(over.Get(), MSG_MOUSEEXIT);
    SuspendKeyboardFocus();
}

GObject* GObject::HitTestChildren(int message, double x, double y) {
    // Number of nested calls, because this function calls itself for child objects. `outerX` and `outerY` are
    // the mouse position in the first call.
    static int depth = 0;
    static int outerX = 0, outerY = 0;
    const ScopedValue deeper(depth, depth + 1);
    if (depth == 1) outerX = static_cast<int>(x), outerY = static_cast<int>(y);
    if (IsBesidePlayingCanvas(*this, x, y)) return nullptr;

    for (size_t i = children_.size(); i-- > 0;) {
        if (i >= children_.size()) continue;
        GObject* child = children_[i];
        if (child->GetZ() >= depth::Untouchable || NearlyEqual(child->GetZ(), depth::Untouchable)) continue;
        if (child->TestFlags(FLAG_HIDDEN | FLAG_PURGED | FLAG_DEAD) || !child->ContainsPoint(x, y)) continue;
        double left = child->GetX(), top = child->GetY();
        if (!child->TestFlags(FLAG_UNMAPPEDPOSITION)) MapPoint(left, top, Mapping::Position);
        GObject* hit = child->HitTestChildren(message, x - left, y - top);
        // A view in zoom mode receives the mouse input in place of its children. Only children with the flag
        // FLAG_HITTHROUGHVIEW still react to the mouse.
        if (hit && (!child->HasView() || hit->TestOptionBit())) return hit;
        const Vector3 local = child->GlobalToLocal(outerX, outerY);
        if (child->HitTest(message, local.x, local.y)) return child;
    }
    return nullptr;
}

void SetGOverFromMouse(int32_t number, double x, double y) {
    Screen* screen = vscreen.GetScreen();
    // Outside of the window, nothing is under the mouse. Exception: If a mouse button was pressed inside, an
    // object must receive its release.
    const bool isOutside =
        IsPointerOutsideWindow() && !IsUp(number) && !std::ranges::count(mouse.buttons, true);
    GObject* candidate = screen && !isOutside ? screen->HitTestChildren(number, x, y) : nullptr;
    if (!IsInReachOfModal(candidate)) candidate = ExclusiveObjects.back();
    if ((!candidate && !isOutside) || GOver == candidate) return;

    const GuiRef<> old = GOver, next = candidate;
    if (toolTipHooks.hide) toolTipHooks.hide();
    SendMouseMessage(old.Get(), MSG_MOUSEEXIT);
    PostToListeners(MSG_MOUSEEXIT, old.Get());
    GOver = next;
    if (next && next->FindToolTipOwner() && toolTipHooks.start) toolTipHooks.start();
    SendMouseMessage(next.Get(), MSG_MOUSEENTER);
}

/// True if the object at this position handles double clicks. Some objects, e.g. the control points of a
/// path, let double clicks through to the objects behind them.
static bool WantsDoubleClick(double x, double y) {
    Screen* screen = vscreen.GetScreen();
    GObject* object = screen ? screen->HitTestChildren(MSG_DBLCLICK, x, y) : nullptr;
    return object && object->FinalDelegate()->MessagesOnDoubleClick() != QuickPress::Press;
}

void HandleMouseInput(int32_t number, double dx, double dy) {
    // True for the second of two quick clicks. Only the object under the mouse gets it as a double click. For
    // all other objects, it is a normal press.
    const bool secondPress = number == MSG_DBLCLICK;
    if (secondPress) number = MSG_MBUTTON1DOWN;
    PressCapture::CallEndedPressCallbacks();
    // Touch screens send no event when the finger enters the window.
    if (!gui.pointerInWindow.has_value()) SetPointerInWindow(true);
    if (!UpdateMouse(number, mouse.x + dx, mouse.y + dy) || !gui.tracking) return;
    gui.lastMouseMessage = number;
    const bool asDoubleClick = secondPress && WantsDoubleClick(mouse.x, mouse.y);
    SetGOverFromMouse(asDoubleClick ? MSG_DBLCLICK : number, mouse.x, mouse.y);
    if (IsDown(number) && toolTipHooks.hide) toolTipHooks.hide();
    ReleaseKeyboardFocus(number, secondPress);
    if (IsDown(number)) NoteActivePanel();
    if (IsDown(number) && !IsOnScreenKeyboard(GOver.Get())) EndTyping();

    const GuiRef<> over = GOver;
    if (IsDown(number) && IsDisabledField(over.Get())) BeginIgnoredText();
    // First call the functions that wait for the release of the mouse button. Only then send the message
    // about the release.
    PressCapture::CallEndedPressCallbacks();
    const auto x = static_cast<intptr_t>(mouse.x), y = static_cast<intptr_t>(mouse.y);
    if (over && !over->TestFlags(FLAG_DISABLED)) SendMouseInput(over, number, secondPress, x, y);
    PostToListeners(number, over.Get(), x, y);
}

void ResetMouseButtons() {
    std::ranges::fill(mouse.buttons, false);
    gui.lastMouseMessage = 0;
}

void AddMessageListener(GObject* object, int32_t number) {
    MessageListeners[number].push_back(object);
}

void RemoveMessageListener(GObject* object, int32_t number) {
    const auto found = MessageListeners.find(number);
    if (found != MessageListeners.end()) std::erase(found->second, object);
}

void RemoveListenerFromAll(GObject* object) {
    for (auto& [number, listeners] : MessageListeners) std::erase(listeners, object);
}

void RegisterGObject(GObject* modal) {
    ExclusiveObjects.push_back(modal);
}

void UnregisterGObject(GObject* modal) {
    std::erase(ExclusiveObjects, modal);
    SetGOverFromMouse(MSG_MOUSEMOVE, mouse.x, mouse.y);
}

bool AddHotKey(GObject* object, uint16_t key) {
    return gui.hotKeys.emplace(HotKeyOf(key), object).second;
}

void ClearHotKeys() {
    gui.hotKeys.clear();
}

bool CheckHotKeysDown(uint16_t key) {
    SendHotKey(key, 0);
    return true;
}

bool CheckHotKeysUp(uint16_t key) {
    SendHotKey(key, 1);
    return true;
}

void RemoveObjectFromMessaging(GObject* object) {
    RemoveListenerFromAll(object);
    std::erase(ExclusiveObjects, object);
    std::erase_if(gui.hotKeys, [object](const auto& binding) { return binding.second == object; });
}

} // namespace ambrel
