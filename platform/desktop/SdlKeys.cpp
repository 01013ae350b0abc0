#include "platform/desktop/SdlDesktop.h"

#include <algorithm>
#include <iterator>

namespace ambrel::platform {

namespace {

struct KeyName {
    SDL_Scancode place;
    int number;
    char16_t character; ///< character that the key types on an English keyboard
};

/// Keys that are identified by their position on the keyboard, not by the character they type.
constexpr KeyName Places[] = {
    {SDL_SCANCODE_BACKSPACE, key::Backspace, 8},
    {SDL_SCANCODE_TAB, key::Tab, 9},
    {SDL_SCANCODE_RETURN, key::Enter, 13},
    {SDL_SCANCODE_KP_ENTER, key::Enter, 13},
    {SDL_SCANCODE_LSHIFT, key::Shift, 0},
    {SDL_SCANCODE_RSHIFT, key::Shift, 0},
    {SDL_SCANCODE_LCTRL, key::Control, 0},
    {SDL_SCANCODE_RCTRL, key::Control, 0},
    {SDL_SCANCODE_LALT, key::Alt, 0},
    {SDL_SCANCODE_RALT, key::Alt, 0},
    {SDL_SCANCODE_PAUSE, key::Pause, 0},
    {SDL_SCANCODE_CAPSLOCK, key::CapsLock, 0},
    {SDL_SCANCODE_ESCAPE, key::Escape, 27},
    {SDL_SCANCODE_SPACE, key::Space, ' '},
    {SDL_SCANCODE_PAGEUP, key::PageUp, 0},
    {SDL_SCANCODE_PAGEDOWN, key::PageDown, 0},
    {SDL_SCANCODE_END, key::End, 0},
    {SDL_SCANCODE_HOME, key::Home, 0},
    {SDL_SCANCODE_LEFT, key::Left, 0},
    {SDL_SCANCODE_UP, key::Up, 0},
    {SDL_SCANCODE_RIGHT, key::Right, 0},
    {SDL_SCANCODE_DOWN, key::Down, 0},
    {SDL_SCANCODE_PRINTSCREEN, key::Print, 0},
    {SDL_SCANCODE_INSERT, key::Insert, 0},
    {SDL_SCANCODE_DELETE, key::Delete, 0},
    {SDL_SCANCODE_LGUI, key::LeftSystem, 0},
    {SDL_SCANCODE_RGUI, key::RightSystem, 0},
    {SDL_SCANCODE_APPLICATION, key::Menu, 0},
    {SDL_SCANCODE_NUMLOCKCLEAR, key::NumLock, 0},
    {SDL_SCANCODE_SCROLLLOCK, key::ScrollLock, 0},
    {SDL_SCANCODE_KP_MULTIPLY, key::Multiply, '*'},
    {SDL_SCANCODE_KP_PLUS, key::Add, '+'},
    {SDL_SCANCODE_KP_MINUS, key::Subtract, '-'},
    {SDL_SCANCODE_KP_PERIOD, key::Decimal, '.'},
    {SDL_SCANCODE_KP_DIVIDE, key::Divide, '/'},
    {SDL_SCANCODE_NONUSBACKSLASH, key::Oem102, '\\'},
};

/// Punctuation keys are identified by the character they type. If this character is not in the table, they
/// are identified by their position on an English keyboard.
constexpr KeyName Marks[] = {
    {SDL_SCANCODE_SEMICOLON, key::Semicolon, ';'},  {SDL_SCANCODE_EQUALS, key::Equals, '='},
    {SDL_SCANCODE_COMMA, key::Comma, ','},          {SDL_SCANCODE_MINUS, key::Minus, '-'},
    {SDL_SCANCODE_PERIOD, key::Period, '.'},        {SDL_SCANCODE_SLASH, key::Slash, '/'},
    {SDL_SCANCODE_GRAVE, key::Grave, '`'},          {SDL_SCANCODE_LEFTBRACKET, key::LeftBracket, '['},
    {SDL_SCANCODE_BACKSLASH, key::Backslash, '\\'}, {SDL_SCANCODE_RIGHTBRACKET, key::RightBracket, ']'},
    {SDL_SCANCODE_APOSTROPHE, key::Quote, '\''},
};

/// Keys of the numeric keypad while Num Lock is off.
constexpr int NumpadActions[] = {key::Insert, key::End,   key::Down, key::PageDown, key::Left,
                                 0x0C,        key::Right, key::Home, key::Up,       key::PageUp};

int DigitOf(SDL_Scancode place, SDL_Scancode one, SDL_Scancode zero) {
    if (place == zero) return 0;
    return place >= one && place < one + 9 ? place - one + 1 : -1;
}

} // namespace

int KeyNumber(const SDL_Keysym& pressed) {
    const SDL_Scancode place = pressed.scancode;
    for (const KeyName& name : Places)
        if (name.place == place) {
            if (name.number == key::Decimal && !(pressed.mod & KMOD_NUM)) return key::Delete;
            return name.number;
        }
    if (const int digit = DigitOf(place, SDL_SCANCODE_1, SDL_SCANCODE_0); digit >= 0) return '0' + digit;
    if (const int digit = DigitOf(place, SDL_SCANCODE_KP_1, SDL_SCANCODE_KP_0); digit >= 0)
        return pressed.mod & KMOD_NUM ? key::Numpad0 + digit : NumpadActions[digit];
    if (place >= SDL_SCANCODE_F1 && place <= SDL_SCANCODE_F12) return key::F1 + place - SDL_SCANCODE_F1;
    if (place >= SDL_SCANCODE_F13 && place <= SDL_SCANCODE_F24)
        return key::F12 + 1 + place - SDL_SCANCODE_F13;
    if (pressed.sym >= 'a' && pressed.sym <= 'z') return pressed.sym - 32;
    for (const KeyName& mark : Marks)
        if (mark.character == pressed.sym) return mark.number;
    if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z) return 'A' + place - SDL_SCANCODE_A;
    for (const KeyName& mark : Marks)
        if (mark.place == place) return mark.number;
    return 0;
}

char16_t BaseCharacter(const SDL_Keysym& pressed) {
    if (pressed.sym > 0 && pressed.sym < SDLK_DELETE) return static_cast<char16_t>(pressed.sym);
    if (pressed.scancode >= SDL_SCANCODE_A && pressed.scancode <= SDL_SCANCODE_Z)
        return static_cast<char16_t>('a' + pressed.scancode - SDL_SCANCODE_A);
    for (const KeyName& name : Places)
        if (name.place == pressed.scancode) return name.character;
    return 0;
}

SDL_Scancode ScancodeOf(int number) {
    for (const KeyName& name : Places)
        if (name.number == number) return name.place;
    if (number >= '0' && number <= '9')
        return number == '0' ? SDL_SCANCODE_0 : static_cast<SDL_Scancode>(SDL_SCANCODE_1 + number - '1');
    if (number >= key::Numpad0 && number <= key::Numpad0 + 9)
        return number == key::Numpad0
                   ? SDL_SCANCODE_KP_0
                   : static_cast<SDL_Scancode>(SDL_SCANCODE_KP_1 + number - key::Numpad0 - 1);
    if (number >= key::F1 && number <= key::F12)
        return static_cast<SDL_Scancode>(SDL_SCANCODE_F1 + number - key::F1);
    if (number > key::F12 && number <= key::F24)
        return static_cast<SDL_Scancode>(SDL_SCANCODE_F13 + number - key::F12 - 1);
    if (number >= 'A' && number <= 'Z') return SDL_GetScancodeFromKey(number + 32);
    for (const KeyName& mark : Marks)
        if (mark.number == number) return mark.place;
    return SDL_SCANCODE_UNKNOWN;
}

} // namespace ambrel::platform
