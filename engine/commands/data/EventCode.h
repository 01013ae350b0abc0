#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// What can start a program: a kind in the upper half, its parameter (button, key, trigger number) in the
/// lower.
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
/// The program of a path point that an actor has reached; no program map holds it. Each point has its own,
/// for the actor may reach the next one while it runs.
constexpr EventCode PathPoint(int point) {
    return 0xFFFF0000 | (static_cast<uint32_t>(point) & 0xFFFF);
}
} // namespace event

/// The event of a pressed key: of a character, upper or lower case, or of a key that types none, which
/// platform/Events.h numbers.
EventCode KeyEventCode(int number, bool isCharacter);
/// Games of older versions steer by the Right arrow, Insert and Delete under the numbers of ' - and ., and by
/// F1 to F11 under those of P to Z; the event itself for all other keys.
EventCode OlderKeyEventCode(EventCode code);

/// A key and the parameter of its event.
struct KeyName {
    uint16_t code;
    const char* name;
};

/// In the order of the editor's key list.
std::span<const KeyName> KeyNames();
/// The position in KeyNames, -1 for a code outside it.
int KeyCodeToKeyIndex(uint32_t keyCode);

/// By the parameter of mouse events.
std::span<const char* const> MouseEventNames();

WString EventCodeName(EventCode code);

} // namespace ambrel
