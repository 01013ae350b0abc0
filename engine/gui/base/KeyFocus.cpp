#include "engine/gui/base/KeyFocus.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/host/CallTrace.h"

#include <algorithm>
#include <vector>

namespace ambrel {

namespace {

using ObjectList = std::vector<GuiRef<>>;

/// Gone objects leave with it.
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

} // namespace

void SendKeyMessage(int message, int key, const KeyContext& context) {
    const CallTrace trace("SendKeyMessage()");
    key = WithControl(key, context);
    const MessParam typed = context.typed | (context.repeated ? KeyRepeats : 0);
    if (const GuiRef<> taker = KeyTaker()) {
        taker->SetHandled(false);
        taker->SendMess(nullptr, message, key, typed);
        if (!taker || taker->WasHandled()) return;
    }
    const ObjectList handlers = gui.keyHandlers;
    for (const GuiRef<>& handler : handlers) {
        if (handler && !(handler == GOver) && handler->IsVisible()) {
            SendGUIMessage(handler.Get(), nullptr, message, key, typed);
        }
    }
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

bool IsOpenedByDoubleClick() {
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

void AddFocusKeeper(GObject* object) {
    Strike(gui.focusKeepers, nullptr);
    gui.focusKeepers.push_back(object);
}

bool KeepsFocus(const GObject& pressed) {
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
