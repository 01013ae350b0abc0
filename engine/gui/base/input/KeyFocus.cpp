#include "engine/gui/base/input/KeyFocus.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/settings/HostProfile.h"
#include "platform/desktop/Events.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace ambrel {

namespace key = platform::key;

namespace {

using ObjectList = std::vector<GuiRef<>>;

/// Removes an object from the list. Also removes references to objects that no longer exist.
void Strike(ObjectList& list, const GObject* object) {
    std::erase_if(list, [&](const GuiRef<>& entry) { return !entry || entry == object; });
}

int WithControl(int key, const KeyContext& context) {
    if (!context.control || !context.base) return key;
    const bool letter = context.base >= u'a' && context.base <= u'z';
    return letter && context.shift ? context.base - u'a' + u'A' : context.base;
}

GObject* KeyTaker() {
    for (GObject* object = GetKeyboardFocus(); object; object = object->GetParent()) {
        if (object->TestFlags(FLAG_TAKESKEYS) && object->TestFlags(FLAG_WINDOWBASE)) return object;
    }
    return nullptr;
}

/// True if the key continues a text that the user has begun to type, even if the text field has just closed.
/// A pause, a click, or a key that types no character ends the text. Enter does not end it.
bool ContinuesText(int message, int key, const KeyContext& context) {
    constexpr int64_t longestPause = 2000;
    const bool isCharacter = message == MSG_CHARKEYDOWN, isEnter = key == key::Enter;
    if (context.control || (isCharacter ? key == key::Escape : !isEnter)) EndTyping();
    const int64_t now = LastInputTime();
    const bool goesOn = context.isOnScreen || (gui.lastTyped && now - *gui.lastTyped < longestPause);
    const GObject* focus = GetKeyboardFocus();
    const bool isEdited = focus && focus->IsEditing();
    if (isCharacter && key != key::Escape && (goesOn || isEdited)) {
        gui.lastTyped = now;
        if (isEdited || isEnter) gui.textIsEntered = isEnter;
    }
    return goesOn;
}

/// True if a character typed directly after a text may be a hot key. This is only allowed in the editor:
/// there, users finish a value with Enter and may press a hot key immediately.
bool MayBeHotKey() {
    return gui.textIsEntered && Host().IsEditor() && playback.playing == 0;
}

/// Detects a quick second press of Enter while a presentation plays, because many viewers press Enter twice.
/// If the first press has finished a text field, the second one must not finish the next field. It is
/// therefore treated like the repeat of a held key.
void DetectSecondEnter(int message, int key, const KeyContext& context) {
    // The on-screen keyboard only sends characters.
    if (message != (context.isOnScreen ? MSG_CHARKEYDOWN : MSG_KEYDOWN) || context.repeated) return;
    // Longest time in milliseconds between two presses of Enter that count as a double press.
    constexpr int64_t doublePress = 300;
    const int64_t now = LastInputTime();
    const bool isEnter = key == key::Enter;
    gui.isSecondEnter =
        isEnter && playback.playing > 0 && gui.lastEnter && now - *gui.lastEnter < doublePress;
    gui.lastEnter = isEnter ? std::optional(now) : std::nullopt;
}

void Deliver(int message, int key, MessParam typed, bool isText) {
    if (const GuiRef<> taker = KeyTaker()) {
        taker->SetHandled(false);
        // Mark the character as text even if MayBeHotKey() returns true. Otherwise, a message box that has
        // just opened would take it as its answer.
        taker->SendMess(nullptr, message, key, typed | (isText ? KeyIsText : 0));
        if (!taker || taker->WasHandled()) return;
    }
    if (isText && !MayBeHotKey()) typed |= KeyIsText;
    const ObjectList handlers = gui.keyHandlers;
    for (const GuiRef<>& handler : handlers) {
        if (handler && !(handler == GOver) && handler->IsVisible()) {
            SendGUIMessage(handler.Get(), nullptr, message, key, typed);
        }
    }
}

} // namespace

void SendKeyMessage(int message, int key, const KeyContext& context) {
    const CallTrace trace("SendKeyMessage()");
    key = WithControl(key, context);
    const bool isPress = message == MSG_KEYDOWN || message == MSG_CHARKEYDOWN;
    DetectSecondEnter(message, key, context);
    const bool repeats = context.repeated || (isPress && key == key::Enter && gui.isSecondEnter);
    if (isPress && !repeats) gui.textAtPress = GetEditedObject();
    if (gui.textAtPress != GetEditedObject()) gui.textAtPress.reset();
    if (repeats && !gui.textAtPress) return;
    const bool isText = isPress && ContinuesText(message, key, context);
    Deliver(message, key, context.typed | (context.repeated ? KeyRepeats : 0), isText);
    if (gui.textAtPress != GetEditedObject()) gui.textAtPress.reset();
}

void EndTyping() {
    gui.lastTyped.reset();
    gui.textIsEntered = false;
}

void BeginIgnoredText() {
    EndTyping();
    // With this value, the next character always belongs to the text, however long the user waits before
    // typing it.
    gui.lastTyped = std::numeric_limits<int64_t>::max();
}

void AddKeyHandler(GObject* object) {
    ObjectList& list = gui.keyHandlers;
    if (object && std::find(list.begin(), list.end(), object) == list.end()) list.push_back(object);
}

void RemoveKeyHandler(GObject* object) {
    Strike(gui.keyHandlers, object);
}

void SetKeyboardFocus(GObject* object) {
    Strike(gui.keyFocus, object);
    if (object) gui.keyFocus.push_back(object);
    gui.keyFocusSuspended = !object;
}

bool RemoveKeyboardFocus(GObject* object) {
    const bool had = object && GetKeyboardFocus() == object;
    Strike(gui.keyFocus, object);
    return had;
}

GObject* GetKeyboardFocus() {
    const ObjectList& stack = gui.keyFocus;
    return gui.keyFocusSuspended || stack.empty() ? nullptr : stack.back().Get();
}

bool DidFirstClickMoveFocus() {
    return gui.secondClick && !(gui.focusAtClick == GetKeyboardFocus());
}

GObject* GetEditedObject() {
    const auto found = std::find_if(gui.keyFocus.rbegin(), gui.keyFocus.rend(),
                                    [](const GuiRef<>& object) { return object && object->IsEditing(); });
    return found == gui.keyFocus.rend() ? nullptr : found->Get();
}

GObject* GetActivePanel() {
    return gui.activePanel.Get();
}

void SetActivePanel(GObject* panel) {
    gui.activePanel = panel;
}

void AllowClickWhileEditing(GObject* object) {
    Strike(gui.focusKeepers, nullptr);
    gui.focusKeepers.push_back(object);
}

bool ClickKeepsKeyboardFocus(const GObject& pressed) {
    return std::any_of(gui.focusKeepers.begin(), gui.focusKeepers.end(), [&](const GuiRef<>& keeper) {
        return keeper && (keeper == &pressed || pressed.IsDescendantOf(keeper.Get()));
    });
}

void SuspendKeyboardFocus() {
    gui.keyFocusSuspended = true;
}

void ResumeKeyboardFocus() {
    gui.keyFocusSuspended = false;
}

} // namespace ambrel
