#pragma once

#include "platform/Geometry.h"

#include <cstdint>
#include <string>
#include <vector>

namespace ambrel::platform {

/// Key numbers as presentations and scripts store them. Letters and digits stand under their upper-case
/// character code.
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
} // namespace key

enum class PointerButton : uint8_t { None, Left, Right, Middle };

enum class EventKind : uint8_t {
    None,
    PointerMove, ///< position
    PointerDown, ///< button, position
    PointerUp,   ///< button, position
    DoubleClick, ///< button, position; comes in place of the second PointerDown
    Wheel,       ///< wheel, position
    PointerEnter,
    PointerLeave,
    KeyDown,       ///< key, base, repeated
    KeyUp,         ///< key, base
    SystemKeyDown, ///< a key pressed while Alt is held, and F10
    SystemKeyUp,
    Character, ///< character, base, repeated, and the key where one typed it
    Drop,      ///< names, position
    CloseRequest,
    EndOfSession, ///< the process has to end, and nobody can answer a question any more
    Resize,       ///< area: the new client size
    Paint,        ///< area: the part to be shown again
    Activate,     ///< active: the program as a whole gained or lost the user's attention
    DisplayChanged
};

/// Something that happened to a window. Positions are in the window's logical pixels.
struct Event {
    EventKind kind = EventKind::None;
    uint32_t window = 0;
    /// When the user did it, in milliseconds of the current clock. A busy program hears of it later.
    int64_t time = 0;
    Point position;
    PointerButton button = PointerButton::None;
    int wheel = 0; ///< 120 for each notch away from the user
    int key = 0;
    /// One 16-bit unit of text. Enter, Tab, Escape, Backspace and Control with a letter come as characters
    /// too.
    char16_t character = 0;
    /// The lower-case character that the key bears without modifiers; 0 where it bears none.
    char16_t base = 0;
    bool repeated = false;
    bool active = false;
    Area area;
    std::vector<std::string> names; ///< all files of one drop

    static Event Pointer(EventKind kind, Point position, PointerButton button = PointerButton::None);
    static Event Key(EventKind kind, int key);
    static Event Text(char16_t character);
};

/// What a typed character means where no text is edited: the one name that menus and programs have for it on
/// every keyboard. Letters and digits go by their key and Shift, everything else by what is typed; a key that
/// types no Latin character, by its place.
char16_t HotKeyOf(const Event& typed, bool shift);

} // namespace ambrel::platform
