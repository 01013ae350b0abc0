#pragma once

#include "platform/Geometry.h"

#include <cstdint>
#include <string>
#include <vector>

namespace ambrel::platform {

/// Key codes, as stored in presentations and scripts. The code of a letter or digit key is the character
/// itself, in upper case.
namespace key {
constexpr int Backspace = 0x08, Tab = 0x09, Enter = 0x0D, Shift = 0x10, Control = 0x11, Alt = 0x12,
              Pause = 0x13, CapsLock = 0x14, Escape = 0x1B, Space = 0x20, PageUp = 0x21, PageDown = 0x22,
              End = 0x23, Home = 0x24, Left = 0x25, Up = 0x26, Right = 0x27, Down = 0x28, Print = 0x2C,
              Insert = 0x2D, Delete = 0x2E, LeftSystem = 0x5B, RightSystem = 0x5C, Menu = 0x5D,
              Numpad0 = 0x60, Multiply = 0x6A, Add = 0x6B, Subtract = 0x6D, Decimal = 0x6E, Divide = 0x6F,
              F1 = 0x70, F4 = 0x73, F10 = 0x79, F12 = 0x7B, F24 = 0x87, NumLock = 0x90, ScrollLock = 0x91,
              Semicolon = 0xBA, Equals = 0xBB, Comma = 0xBC, Minus = 0xBD, Period = 0xBE, Slash = 0xBF,
              Grave = 0xC0, LeftBracket = 0xDB, Backslash = 0xDC, RightBracket = 0xDD, Quote = 0xDE,
              Oem102 = 0xE2;

/// Characters that no key types. They stand before text that an input method may still change: the first one
/// before a new text, the second one before each text that replaces it.
constexpr int BeginUnfinishedText = 0xFDD0, ReplaceUnfinishedText = 0xFDD1;
} // namespace key

enum class PointerButton : uint8_t { None, Left, Right, Middle };

enum class EventKind : uint8_t {
    None,
    PointerMove, ///< mouse moved; `position` is set
    PointerDown, ///< mouse button pressed; `button` and `position` are set
    PointerUp,   ///< mouse button released; `button` and `position` are set
    DoubleClick, ///< second press of a double click; replaces PointerDown
    Wheel,       ///< mouse wheel turned; `wheel` and `position` are set
    PointerEnter,
    PointerLeave,
    KeyDown,       ///< key pressed; `key`, `base` and `repeated` are set
    KeyUp,         ///< key released; `key` and `base` are set
    SystemKeyDown, ///< Alt, F10, or a key pressed together with Alt
    SystemKeyUp,
    /// A key has typed a character. `character`, `base` and `repeated` are set, and `key` if the key is
    /// known.
    Character,
    Drop, ///< files dropped on the window; `names` and `position` are set
    CloseRequest,
    EndOfSession, ///< the user logs out; the program must end without asking anything
    Resize,       ///< `area` is the new size of the content
    Paint,        ///< `area` is the part to draw again
    Activate,     ///< `active` is true if a window of the program has the focus
    DisplayChanged
};

/// An input or window event. Positions are in logical pixels relative to the window.
struct Event {
    EventKind kind = EventKind::None;
    uint32_t window = 0;
    /// Time when the user acted, in milliseconds of the current clock. A busy program receives the event
    /// later.
    int64_t time = 0;
    Point position;
    PointerButton button = PointerButton::None;
    int wheel = 0; ///< rotation of the mouse wheel: 120 for each notch away from the user
    int key = 0;
    /// One UTF-16 unit. Enter, Tab, Escape, Backspace and Ctrl + letter also produce characters.
    char16_t character = 0;
    /// The lower-case character that the key types without modifiers, or 0.
    char16_t base = 0;
    bool repeated = false;
    bool active = false;
    Area area;
    std::vector<std::string> names; ///< all files dropped together

    static Event Pointer(EventKind kind, Point position, PointerButton button = PointerButton::None);
    static Event Key(EventKind kind, int key);
    static Event Text(char16_t character);
};

/// Returns the character that identifies a hot key in menus and settings, e.g. "a" for the A key, or "A" with
/// Shift. Letter and digit keys give the same character on all keyboards. Other keys give the typed
/// character. If that is not a Latin character, they give the one that an English keyboard has at this
/// position.
char16_t HotKeyOf(const Event& typed, bool shift);

} // namespace ambrel::platform
