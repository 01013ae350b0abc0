#pragma once

#include "engine/gui/base/GuiRef.h"

#include <cstdint>
#include <map>
#include <vector>

namespace ambrel {

/// The object under the mouse.
extern GuiRef<>& GOver;
/// Modal objects, the newest last. Nothing outside the last one can be under the mouse.
extern std::vector<GObject*>& ExclusiveObjects;
/// Who else hears about a message, in order of registration.
extern std::map<int32_t, std::vector<GObject*>>& MessageListeners;
/// The rotation of the last wheel event; 120 is one notch away from the user.
extern int32_t& WheelDelta;

/// The tool tips hang themselves in here: hide the present one, and wait to show the next.
struct ToolTipHooks {
    void (*hide)() = nullptr;
    void (*start)() = nullptr;
};
extern ToolTipHooks toolTipHooks;

/// Who had the keyboard gets it back.
void StartMouseOverTracking();
/// Nothing is under the mouse, and nobody has the keyboard.
void StopMouseOverTracking();

/// Takes a mouse event in, as a message number and a move relative to the stored position.
void HandleMouseInput(int32_t number, double dx, double dy);
/// Finds the object at the point anew and tells the old and the new one.
void SetGOverFromMouse(int32_t number, double x, double y);
/// Another program has the mouse: the releases of what is pressed may never come.
void ForgetMouseButtons();
/// False for what the user does not see, or cannot reach behind a modal object.
bool IsInReach(const GObject& object);

void AddMessageListener(GObject* object, int32_t number);
void RemoveMessageListener(GObject* object, int32_t number);
void RemoveListenerFromAll(GObject* object);

void RegisterGObject(GObject* modal);
void UnregisterGObject(GObject* modal);

/// Binds a key that is pressed together with Alt; false when another object has it.
bool AddHotKey(GObject* object, uint16_t key);
void ClearHotKeys();
bool CheckHotKeysDown(uint16_t key);
bool CheckHotKeysUp(uint16_t key);

} // namespace ambrel
