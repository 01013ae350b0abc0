#include "engine/gui/base/MouseTracking.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/KeyFocus.h"
#include "engine/gui/base/LastInput.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/PressCapture.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/host/ScopedValue.h"

#include <algorithm>

namespace ambrel {

ToolTipHooks toolTipHooks;

namespace {

/// Sends to whoever now gets the object's messages.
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
    if (found != gui.hotKeys.end() && found->second && IsInReach(*found->second))
        found->second->SendMess(nullptr, MSG_HOTKEY, key, released);
}

bool IsDown(int32_t number) {
    return number == MSG_MBUTTON1DOWN || number == MSG_MBUTTON2DOWN || number == MSG_MBUTTON3DOWN;
}
bool IsUp(int32_t number) {
    return number == MSG_MBUTTON1UP || number == MSG_MBUTTON2UP || number == MSG_MBUTTON3UP;
}

/// Takes over what the event says about the mouse; false when it says nothing new.
bool UpdateMouse(int32_t number, double x, double y) {
    if (number == MSG_MOUSEMOVE) {
        if (x == mouse.x && y == mouse.y) return false;
        SetMousePosition(static_cast<int>(x), static_cast<int>(y));
    } else if (IsDown(number) || IsUp(number)) {
        if (number == gui.lastMouseMessage) return false;
        mouse.buttons[(number - MSG_MBUTTON1DOWN) / 2] = IsDown(number);
        mouse.presses += IsDown(number);
        if (IsDown(number)) gui.lastPress = LastInputTime();
        if (IsUp(number)) PressCapture::NoteRelease(number);
    }
    return true;
}

bool IsOnScreenKeyboard(const GObject* object) {
    return object && object->GetType() == ObjectType::OnScreenKb;
}

/// A text that is being edited learns that the user clicked elsewhere; the on-screen keyboard is not
/// "elsewhere".
void TellOfClickElsewhere(GObject* editing, int32_t number) {
    const GObject* over = GOver.Get();
    if (!editing || !over || over == editing || IsOnScreenKeyboard(over)) return;
    if (editing->IsEditing() && KeepsFocus(*over)) return;
    if (IsDown(number))
        editing->OnMess(vscreen.GetScreen(), MSG_CLEARFOCUSDOWN, 0, 0, 0);
    else if (IsUp(number))
        editing->OnMess(vscreen.GetScreen(), MSG_CLEARFOCUSUP, 0, 0, 0);
}

void ReleaseKeyboardFocus(int32_t number, bool secondPress) {
    const GObject* focus = GetKeyboardFocus();
    if (IsDown(number)) gui.secondClick = secondPress;
    if (IsDown(number) && !secondPress) gui.focusAtClick = GetKeyboardFocus();
    if (IsOpenedByDoubleClick()) return;
    TellOfClickElsewhere(GetKeyboardFocus(), number);
    // It may have waited for the one that has just ended.
    if (GetKeyboardFocus() != focus) TellOfClickElsewhere(GetKeyboardFocus(), number);
}

/// What opens from a panel, such as a list, belongs to it. A question changes nothing for what lies behind.
void NoteActivePanel() {
    const GObject* over = GOver.Get();
    const Screen* screen = vscreen.GetScreen();
    if (!over || !screen || !ExclusiveObjects.empty() || KeepsFocus(*over)) return;
    GObject* active = nullptr;
    for (GObject* panel : screen->GetChildren())
        if (!panel->GetHost() && (over == panel || over->IsDescendantOf(panel))) active = panel;
    SetActivePanel(active);
}

/// The receiver hears the second of two quick presses the way it asks for.
void SendMouseInput(const GuiRef<>& over, int32_t number, bool secondPress, intptr_t x, intptr_t y) {
    const QuickPress wanted = secondPress ? over->FinalDelegate()->SecondPress() : QuickPress::Press;
    if (wanted != QuickPress::Press) SendMouseMessage(over.Get(), MSG_DBLCLICK, x, y);
    if (wanted != QuickPress::DoubleClick) SendMouseMessage(over.Get(), number, x, y);
}

} // namespace

bool IsInReach(const GObject& object) {
    for (const GObject* each = &object; each; each = each->GetParent())
        if (!each->IsVisible()) return false;
    return IsInReachOfModal(&object);
}

std::optional<int64_t> LastPressTime() {
    return gui.lastPress;
}

void StartMouseOverTracking() {
    gui.tracking = true;
    ResumeKeyboardFocus();
}

void StopMouseOverTracking() {
    gui.tracking = false;
    GOver = nullptr;
    SuspendKeyboardFocus();
}

GObject* GObject::HitTestChildren(int message, double x, double y) {
    // The point of the outermost call, which each object is asked about in its own coordinates.
    static int depth = 0;
    static int outerX = 0, outerY = 0;
    const ScopedValue deeper(depth, depth + 1);
    if (depth == 1) outerX = static_cast<int>(x), outerY = static_cast<int>(y);

    for (size_t i = children_.size(); i-- > 0;) {
        if (i >= children_.size()) continue;
        GObject* child = children_[i];
        if (child->GetZ() >= depth::Untouchable || NearlyEqual(child->GetZ(), depth::Untouchable)) continue;
        if (child->TestFlags(FLAG_HIDDEN | FLAG_PURGED | FLAG_DEAD) || !child->ContainsPoint(x, y)) continue;
        double left = child->GetX(), top = child->GetY();
        if (!child->TestFlags(FLAG_UNMAPPEDPOSITION)) MapPoint(left, top, Mapping::Position);
        GObject* hit = child->HitTestChildren(message, x - left, y - top);
        // A view in its zoom mode answers for its children, except for those that insist.
        if (hit && (!child->HasView() || hit->TestOptionBit())) return hit;
        const Vector3 local = child->GlobalToLocal(outerX, outerY);
        if (child->HitTest(message, local.x, local.y)) return child;
    }
    return nullptr;
}

void SetGOverFromMouse(int32_t number, double x, double y) {
    Screen* screen = vscreen.GetScreen();
    GObject* candidate = screen ? screen->HitTestChildren(number, x, y) : nullptr;
    if (!IsInReachOfModal(candidate)) candidate = ExclusiveObjects.back();
    if (!candidate || GOver == candidate) return;

    const GuiRef<> old = GOver, next = candidate;
    if (toolTipHooks.hide) toolTipHooks.hide();
    SendMouseMessage(old.Get(), MSG_MOUSEEXIT);
    PostToListeners(MSG_MOUSEEXIT, old.Get());
    GOver = next;
    if (next && next->GetToolTip() && toolTipHooks.start) toolTipHooks.start();
    SendMouseMessage(next.Get(), MSG_MOUSEENTER);
}

/// Whether what lies here without those that let double clicks through, such as the points of a path, asks
/// for them.
static bool WantsDoubleClick(double x, double y) {
    Screen* screen = vscreen.GetScreen();
    GObject* object = screen ? screen->HitTestChildren(MSG_DBLCLICK, x, y) : nullptr;
    return object && object->FinalDelegate()->SecondPress() != QuickPress::Press;
}

void HandleMouseInput(int32_t number, double dx, double dy) {
    // For all but the object under the mouse, a double click is a press.
    const bool secondPress = number == MSG_DBLCLICK;
    if (secondPress) number = MSG_MBUTTON1DOWN;
    PressCapture::TellEnds();
    if (!UpdateMouse(number, mouse.x + dx, mouse.y + dy) || !gui.tracking) return;
    gui.lastMouseMessage = number;
    const bool asDoubleClick = secondPress && WantsDoubleClick(mouse.x, mouse.y);
    SetGOverFromMouse(asDoubleClick ? MSG_DBLCLICK : number, mouse.x, mouse.y);
    if (IsDown(number) && toolTipHooks.hide) toolTipHooks.hide();
    ReleaseKeyboardFocus(number, secondPress);
    if (IsDown(number)) NoteActivePanel();
    if (IsDown(number) && !IsOnScreenKeyboard(GOver.Get())) EndTyping();

    const GuiRef<> over = GOver;
    PressCapture::TellEnds(); // a click counts before others hear of the release
    const auto x = static_cast<intptr_t>(mouse.x), y = static_cast<intptr_t>(mouse.y);
    if (over && !over->TestFlags(FLAG_DISABLED)) SendMouseInput(over, number, secondPress, x, y);
    PostToListeners(number, over.Get(), x, y);
}

void ForgetMouseButtons() {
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
    // Posted messages hold weak handles, which the object's end has emptied.
    if (MessagingClosed) return;
    RemoveListenerFromAll(object);
    std::erase(ExclusiveObjects, object);
    std::erase_if(gui.hotKeys, [object](const auto& binding) { return binding.second == object; });
}

} // namespace ambrel
