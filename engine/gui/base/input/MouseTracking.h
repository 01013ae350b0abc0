#pragma once

#include "engine/gui/base/GuiRef.h"

#include <cstdint>
#include <map>
#include <vector>

namespace ambrel {

/// The object under the mouse.
extern GuiRef<>& GOver;
/// List of modal objects, e.g. open dialogs. Only the last object and its descendants react to the mouse.
extern std::vector<GObject*>& ExclusiveObjects;
/// Objects that are informed when other objects receive a mouse message. The key is the number of the
/// message.
extern std::map<int32_t, std::vector<GObject*>>& MessageListeners;
/// Rotation reported by the last mouse wheel event. One step away from the user is 120.
extern int32_t& WheelDelta;

/// Functions for tool tips: `hide` hides the visible tool tip, `start` starts waiting before the next one is
/// shown.
struct ToolTipHooks {
    void (*hide)() = nullptr;
    void (*start)() = nullptr;
};
extern ToolTipHooks toolTipHooks;

/// Makes all objects react to the mouse again, after StopMouseOverTracking() was called. The previous object
/// gets the keyboard focus back.
void StartMouseOverTracking();
/// Makes all objects ignore the mouse, and takes the keyboard focus away from them, until
/// StartMouseOverTracking() is called. Key handlers still receive keys. The object under the mouse receives
/// MSG_MOUSEEXIT.
void StopMouseOverTracking();

/// Handles a mouse event. `number` is the message, `dx` and `dy` are the movement since the last event.
void HandleMouseInput(int32_t number, double dx, double dy);
/// Finds the object at this mouse position. If the mouse has moved from one object to another, sends messages
/// to both objects.
void SetGOverFromMouse(int32_t number, double x, double y);
/// Marks all mouse buttons as released. Called when the program's window becomes inactive. The release of a
/// button may then not be reported to this program.
void ResetMouseButtons();
/// False if the object cannot be clicked, because it is invisible or behind a modal object.
bool IsClickable(const GObject& object);

void AddMessageListener(GObject* object, int32_t number);
void RemoveMessageListener(GObject* object, int32_t number);
void RemoveListenerFromAll(GObject* object);

void RegisterGObject(GObject* modal);
void UnregisterGObject(GObject* modal);

/// Assigns a combination of Alt and another key to an object. Returns false if another object already uses
/// this key.
bool AddHotKey(GObject* object, uint16_t key);
void ClearHotKeys();
bool CheckHotKeysDown(uint16_t key);
bool CheckHotKeysUp(uint16_t key);

} // namespace ambrel
