#include "platform/desktop/Events.h"

#include <string_view>

namespace ambrel::platform {

Event Event::Pointer(EventKind kind, Point position, PointerButton button) {
    Event event;
    event.kind = kind;
    event.position = position;
    event.button = button;
    return event;
}

Event Event::Key(EventKind kind, int key) {
    Event event;
    event.kind = kind;
    event.key = key;
    if (key >= 'A' && key <= 'Z')
        event.base = static_cast<char16_t>(key + 32);
    else if (key >= '0' && key <= '9')
        event.base = static_cast<char16_t>(key);
    return event;
}

Event Event::Text(char16_t character) {
    Event event;
    event.kind = EventKind::Character;
    event.character = character;
    event.base = character >= 'A' && character <= 'Z' ? character + 32 : character;
    return event;
}

namespace {

struct EnglishKey {
    int number;
    char16_t plain, shifted;
};
constexpr EnglishKey EnglishKeys[] = {
    {'1', '1', '!'},
    {'2', '2', '@'},
    {'3', '3', '#'},
    {'4', '4', '$'},
    {'5', '5', '%'},
    {'6', '6', '^'},
    {'7', '7', '&'},
    {'8', '8', '*'},
    {'9', '9', '('},
    {'0', '0', ')'},
    {key::Semicolon, ';', ':'},
    {key::Equals, '=', '+'},
    {key::Comma, ',', '<'},
    {key::Minus, '-', '_'},
    {key::Period, '.', '>'},
    {key::Slash, '/', '?'},
    {key::Grave, '`', '~'},
    {key::LeftBracket, '[', '{'},
    {key::Backslash, '\\', '|'},
    {key::RightBracket, ']', '}'},
    {key::Quote, '\'', '"'},
};

bool IsLatin(char16_t character) {
    const bool isAccented = character >= 0xC0 && character < 0x250;
    return isAccented || (character > 0 && character < 0x80);
}

} // namespace

char16_t HotKeyOf(const Event& typed, bool shift) {
    const int key = typed.key;
    if (key >= 'A' && key <= 'Z') return static_cast<char16_t>(shift ? key : key + 'a' - 'A');
    // These characters identify only the digit keys, because an English keyboard types them by Shift and a
    // digit. Any other key that types one of them is identified by its position on an English keyboard.
    constexpr std::u16string_view OnDigits = u"!@#$%^&*()";
    const bool isDigit = (key >= '0' && key <= '9') || OnDigits.find(typed.character) != OnDigits.npos;
    if (!isDigit && IsLatin(typed.character)) return typed.character;
    for (const EnglishKey& each : EnglishKeys)
        if (each.number == key) return shift ? each.shifted : each.plain;
    return typed.character;
}

} // namespace ambrel::platform
