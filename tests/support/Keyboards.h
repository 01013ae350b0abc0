#pragma once

#include "platform/desktop/SdlDesktop.h"

#include <cctype>
#include <ostream>
#include <string_view>

namespace ambrel::fixture {

/// The characters on the keys of a country's keyboard, without and with Shift. The four rows begin at the
/// upper left. The lowest row includes the key to the left of Z (or Y). The character "·" stands for an
/// accent key, which types nothing by itself.
struct Keyboard {
    const char* name;
    std::u16string_view plain, shifted;

    friend std::ostream& operator<<(std::ostream& out, const Keyboard& keyboard) {
        return out << keyboard.name;
    }
};

constexpr Keyboard Keyboards[] = {
    {"English", u"`1234567890-=qwertyuiop[]asdfghjkl;'\\·zxcvbnm,./",
     u"~!@#$%^&*()_+QWERTYUIOP{}ASDFGHJKL:\"|·ZXCVBNM<>?"},
    {"German", u"·1234567890ß·qwertzuiopü+asdfghjklöä#<yxcvbnm,.-",
     u"°!\"§$%&/()=?·QWERTZUIOPÜ*ASDFGHJKLÖÄ'>YXCVBNM;:_"},
    {"French", u"²&é\"'(-è_çà)=azertyuiop·$qsdfghjklmù*<wxcvbn,;:!",
     u"~1234567890°+AZERTYUIOP·£QSDFGHJKLM%µ>WXCVBN?./§"},
    {"Russian", u"ё1234567890-=йцукенгшщзхъфывапролджэ\\/ячсмитьбю.",
     u"Ё!\"№;%:?*()_+ЙЦУКЕНГШЩЗХЪФЫВАПРОЛДЖЭ/|ЯЧСМИТЬБЮ,"},
};

constexpr SDL_Scancode KeyPlaces[] = {SDL_SCANCODE_GRAVE,
                                      SDL_SCANCODE_1,
                                      SDL_SCANCODE_2,
                                      SDL_SCANCODE_3,
                                      SDL_SCANCODE_4,
                                      SDL_SCANCODE_5,
                                      SDL_SCANCODE_6,
                                      SDL_SCANCODE_7,
                                      SDL_SCANCODE_8,
                                      SDL_SCANCODE_9,
                                      SDL_SCANCODE_0,
                                      SDL_SCANCODE_MINUS,
                                      SDL_SCANCODE_EQUALS,
                                      SDL_SCANCODE_Q,
                                      SDL_SCANCODE_W,
                                      SDL_SCANCODE_E,
                                      SDL_SCANCODE_R,
                                      SDL_SCANCODE_T,
                                      SDL_SCANCODE_Y,
                                      SDL_SCANCODE_U,
                                      SDL_SCANCODE_I,
                                      SDL_SCANCODE_O,
                                      SDL_SCANCODE_P,
                                      SDL_SCANCODE_LEFTBRACKET,
                                      SDL_SCANCODE_RIGHTBRACKET,
                                      SDL_SCANCODE_A,
                                      SDL_SCANCODE_S,
                                      SDL_SCANCODE_D,
                                      SDL_SCANCODE_F,
                                      SDL_SCANCODE_G,
                                      SDL_SCANCODE_H,
                                      SDL_SCANCODE_J,
                                      SDL_SCANCODE_K,
                                      SDL_SCANCODE_L,
                                      SDL_SCANCODE_SEMICOLON,
                                      SDL_SCANCODE_APOSTROPHE,
                                      SDL_SCANCODE_BACKSLASH,
                                      SDL_SCANCODE_NONUSBACKSLASH,
                                      SDL_SCANCODE_Z,
                                      SDL_SCANCODE_X,
                                      SDL_SCANCODE_C,
                                      SDL_SCANCODE_V,
                                      SDL_SCANCODE_B,
                                      SDL_SCANCODE_N,
                                      SDL_SCANCODE_M,
                                      SDL_SCANCODE_COMMA,
                                      SDL_SCANCODE_PERIOD,
                                      SDL_SCANCODE_SLASH};

struct KeyPress {
    platform::Event typed;
    bool shift;
};

inline KeyPress PressAt(const Keyboard& keyboard, size_t place, bool shift) {
    const auto typedBy = [&](std::u16string_view keys) {
        return keys[place] == u'·' ? char16_t() : keys[place];
    };
    const SDL_Keysym pressed{KeyPlaces[place], typedBy(keyboard.plain), 0, 0};
    platform::Event typed = platform::Event::Text(typedBy(shift ? keyboard.shifted : keyboard.plain));
    typed.key = platform::KeyNumber(pressed);
    typed.base = platform::BaseCharacter(pressed);
    return {typed, shift};
}

/// Returns the key that a user presses after reading its name, e.g. in the help: the key with this character.
/// If the keyboard has no such key, returns the key at the same position as on an English keyboard. `shift`
/// is true if Shift is part of the name.
inline KeyPress PressOf(const Keyboard& keyboard, char16_t name, bool shift = false) {
    const Keyboard& english = Keyboards[0];
    // Keys in the row of digits are only known by their digits.
    const auto bears = [name](std::u16string_view keys) {
        const size_t place = keys.find(name);
        return place >= 1 && place <= 10 ? keys.npos : place;
    };
    if (const size_t place = bears(keyboard.plain); place != keyboard.plain.npos)
        return PressAt(keyboard, place, shift);
    if (const size_t place = bears(keyboard.shifted); place != keyboard.shifted.npos)
        return PressAt(keyboard, place, true);
    if (const size_t place = english.plain.find(name); place != english.plain.npos)
        return PressAt(keyboard, place, shift);
    return PressAt(keyboard, english.shifted.find(name), true);
}

} // namespace ambrel::fixture
