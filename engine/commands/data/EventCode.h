#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// Identifies an event for which a list of commands can run. The upper 16 bits are the kind of event. The
/// lower 16 bits say e.g. which key was pressed or which trigger was fired.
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
inline constexpr EventCode TextChanged = MakeEventCode(EventKind::TextChanged);
/// Returns the event for reaching a control point of an actor's path. Each control point has a different
/// event, so that the commands of several points can run at the same time.
constexpr EventCode PathPointReached(int point) {
    return 0xFFFF0000 | (static_cast<uint32_t>(point) & 0xFFFF);
}
} // namespace event

/// Returns the event for a pressed key. `number` is a character if `isCharacter` is true. Otherwise, it is a
/// key from platform/desktop/Events.h. Upper and lower case letters have the same event.
EventCode KeyEventCode(int number, bool isCharacter);
/// Older versions confused some keys, e.g. Insert and "-", because both had the same event code. Returns the
/// code that these versions stored for the key. For most keys, this is `code` itself.
EventCode OlderKeyEventCode(EventCode code);

/// The name of a key, and the number that its event code contains.
struct KeyName {
    uint16_t code;
    const char* name;
};

/// Returns all keys in the order in which the editor lists them.
std::span<const KeyName> KeyNames();
/// Returns the position of the key in KeyNames(), or -1 if it is not there.
int KeyCodeToKeyIndex(uint32_t keyCode);

/// Returns the names of the mouse events. The lower 16 bits of the event code are the position in this list.
std::span<const char* const> MouseEventNames();

WString EventCodeName(EventCode code);

} // namespace ambrel
