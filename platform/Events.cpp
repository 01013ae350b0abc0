#include "platform/Events.h"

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

} // namespace ambrel::platform
