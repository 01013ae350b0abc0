#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// Identifies an event that can start a list of commands. The upper 16 bits are the kind of event. The lower
/// 16 bits are the mouse button, key or trigger number.
using EventCode = uint32_t;

enum class EventKind : uint32_t { Mouse, Key, Trigger, Birth, MediaFinished, Death, Collision, TextChanged };

constexpr EventCode MakeEventCode(EventKind kind, uint32_t parameter = 0) {
    return static_cast<uint32_t>(kind) << 16 | (parameter & 0xFFFF);
}
constexpr EventKind KindOf(EventCode code) {
    return static_cast<EventKind>(code >> 16);
}

namespace event {
inline constexpr EventCode LeftDown = 0, RightDown = 1, MiddleDown = 2, LeftUp = 3, RightUp = 4, MiddleUp = 5,
                           WheelDown = 6, WheelUp = 7, MouseEnter = 8, MouseExit = 9, MouseMove = 10;
inline constexpr EventCode Birth = MakeEventCode(EventKind::Birth);
inline constexpr EventCode MediaFinished = MakeEventCode(EventKind::MediaFinished);
inline constexpr EventCode Death = MakeEventCode(EventKind::Death);
inline constexpr EventCode Collision = MakeEventCode(EventKind::Collision);
inline constexpr EventCode TextChanged = MakeEventCode(EventKind::TextChanged);
/// Returns the event code for reaching a control point of an actor's path. Each control point has its own
/// code, because the actor may reach the next point while the commands of the previous point are still
/// running. These commands belong to the path, not to a ProgramMap.
constexpr EventCode PathPointReached(int point) {
    return 0xFFFF0000 | (static_cast<uint32_t>(point) & 0xFFFF);
}
} // namespace event

/// Returns the event for a pressed key. `number` is a character, or the number of a key from
/// platform/Events.h if `isCharacter` is false. Upper and lower case give the same event.
EventCode KeyEventCode(int number, bool isCharacter);
/// Returns the event code that older versions stored for the same key. They used the codes of the characters
/// ' - and . for Right, Insert and Delete, and those of P to Z for F1 to F11. Returns `code` for all other
/// keys.
EventCode OlderKeyEventCode(EventCode code);

/// A key and its event parameter.
struct KeyName {
    uint16_t code;
    const char* name;
};

/// Returns the keys in the order of the editor's list.
std::span<const KeyName> KeyNames();
/// Returns the index in KeyNames(), or -1 if the key is not in the list.
int KeyCodeToKeyIndex(uint32_t keyCode);

/// Returns the names of mouse events. The index is the lower 16 bits of the event code.
std::span<const char* const> MouseEventNames();

WString EventCodeName(EventCode code);

} // namespace ambrel
