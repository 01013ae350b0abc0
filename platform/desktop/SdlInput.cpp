// Translates the mouse, touch and keyboard events of SDL.

#include "platform/Unicode.h"
#include "platform/desktop/SdlDesktop.h"
#include "platform/desktop/SdlWindow.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace ambrel::platform {

void SdlDesktop::TranslateMove(uint32_t id, int x, int y) {
    for (SDL_MouseButtonEvent& held : heldButtons_) held.x = x, held.y = y;
    const SdlWindow* window = Find(id);
    if (!window) return;
    Event move = Event::Pointer(EventKind::PointerMove, window->ToLogical(x, y));
    move.window = id;
    QueueReplacingLast(std::move(move));
}

void SdlDesktop::TranslateButton(const SDL_MouseButtonEvent& event) {
    if (event.type == SDL_MOUSEBUTTONDOWN) FinishText();
    const bool wasHeld = ReleaseButton(event.button);
    if (event.type == SDL_MOUSEBUTTONDOWN)
        heldButtons_.push_back(event);
    else if (!wasHeld)
        return;
    const SdlWindow* window = Find(event.windowID);
    PointerButton button;
    switch (event.button) {
    case SDL_BUTTON_LEFT: button = PointerButton::Left; break;
    case SDL_BUTTON_RIGHT: button = PointerButton::Right; break;
    case SDL_BUTTON_MIDDLE: button = PointerButton::Middle; break;
    default: return;
    }
    if (!window) return;
    // SDL counts quick clicks. Every second one is a double click, so the third is a single click again.
    const bool second = event.clicks > 0 && event.clicks % 2 == 0;
    const EventKind kind = event.type == SDL_MOUSEBUTTONUP ? EventKind::PointerUp
                           : second                        ? EventKind::DoubleClick
                                                           : EventKind::PointerDown;
    Event press = Event::Pointer(kind, window->ToLogical(event.x, event.y), button);
    press.window = event.windowID;
    QueueEvent(std::move(press));
}

bool SdlDesktop::ReleaseButton(Uint8 button) {
    return std::erase_if(heldButtons_, [=](const auto& held) { return held.button == button; }) > 0;
}

/// Reports all pressed mouse buttons as released. SDL does not report their release if another window gets
/// the focus.
void SdlDesktop::ReleaseAllButtons() {
    for (SDL_MouseButtonEvent button : std::vector(heldButtons_)) {
        button.type = SDL_MOUSEBUTTONUP;
        TranslateButton(button);
    }
}

/// Reports the newest finger on a touch screen as the left mouse button. Releases an earlier finger where it
/// is.
void SdlDesktop::TranslateFinger(const SDL_TouchFingerEvent& event) {
    const auto finger = static_cast<Uint32>(event.fingerId);
    if (event.type != SDL_FINGERDOWN && finger != touch_.which) return;
    if (event.type == SDL_FINGERUP) return ReleaseAllButtons();
    SDL_Window* window = SDL_GetWindowFromID(event.windowID);
    const bool isTouchPad = SDL_GetTouchDeviceType(event.touchId) > SDL_TOUCH_DEVICE_DIRECT;
    if (!window || isTouchPad) return;
    int width, height;
    SDL_GetWindowSize(window, &width, &height);
    const int x = static_cast<int>(event.x * width), y = static_cast<int>(event.y * height);
    if (event.type == SDL_FINGERMOTION) return TranslateMove(event.windowID, x, y);

    constexpr Uint32 SameTouch = 50, DoubleTap = 500; // in milliseconds
    const double radius = 20 * WindowUnitsPerPixel(); // maximum distance of a double tap
    const Uint32 pause = event.timestamp - std::exchange(touch_.timestamp, event.timestamp);
    // Fingers that arrive together, e.g. those of a flat hand, count as one.
    if (pause < SameTouch && !heldButtons_.empty()) return;
    ReleaseAllButtons();
    const bool isRepeated =
        pause < DoubleTap && std::abs(x - touch_.x) <= radius && std::abs(y - touch_.y) <= radius;
    touch_.type = SDL_MOUSEBUTTONDOWN;
    touch_.windowID = event.windowID;
    touch_.which = finger;
    touch_.button = SDL_BUTTON_LEFT;
    touch_.clicks = isRepeated ? touch_.clicks + 1 : 1;
    touch_.x = x;
    touch_.y = y;
    TranslateButton(touch_);
}

void SdlDesktop::TranslateWheel(const SDL_MouseWheelEvent& event) {
    // Add up the fractions of notches that touch pads report, because controls count whole notches.
    wheel_ += event.direction == SDL_MOUSEWHEEL_FLIPPED ? -event.preciseY : event.preciseY;
    const int notches = static_cast<int>(wheel_);
    if (notches == 0) return;
    wheel_ -= static_cast<float>(notches);
    Event turn;
    turn.kind = EventKind::Wheel;
    turn.window = event.windowID;
    if (const SdlWindow* window = Find(event.windowID))
        turn.position = window->ToLogical(event.mouseX, event.mouseY);
    turn.wheel = notches * 120;
    QueueEvent(std::move(turn));
}

void SdlDesktop::UseInputMethod(bool used) {
    if (used == inputMethod_) return;
    // RedrawWindows also reads the waiting key events. This must happen before the input method changes,
    // because SDL would then discard the text typed by these keys.
    RedrawWindows();
    FinishText();
    inputMethod_ = used;
    if (used) return SDL_StartTextInput();
    SDL_StopTextInput();
    // Without an input method, SDL no longer reports typed text. Enable these events again, except on X11,
    // where this program creates them itself.
    if (std::strcmp(SDL_GetCurrentVideoDriver(), "x11") != 0) SDL_EventState(SDL_TEXTINPUT, SDL_ENABLE);
}

/// Types text of an input method. It is no command, even if Ctrl or Alt is pressed.
void SdlDesktop::TypeText(const std::u16string& text, Uint32 window) {
    const SDL_Keymod held = std::exchange(modifiers_, KMOD_NONE);
    for (const char16_t unit : text) {
        Event typed = Event::Text(unit);
        typed.window = window;
        QueueEvent(std::move(typed));
    }
    modifiers_ = held;
}

/// Types text that the input method may still change, in place of the previous unfinished text.
void SdlDesktop::TypeUnfinishedText(const std::u16string& text, Uint32 window) {
    if (!text.empty()) finished_.clear();
    if (text == unfinished_) return;
    const char16_t first = unfinished_.empty() ? key::BeginUnfinishedText : key::ReplaceUnfinishedText;
    TypeText(first + text, window);
    unfinished_ = text;
}

/// Leaves the unfinished text in its text field. Must be called before a click is reported, because the click
/// may open another text field.
void SdlDesktop::FinishText() {
    if (unfinished_.empty()) return;
    finished_ = std::exchange(unfinished_, {});
    // Reset the input method.
    SDL_StopTextInput();
    SDL_StartTextInput();
}

/// True if the key has typed a character with AltGr. Otherwise, it is a command with Alt. SDL reports both as
/// the right Alt key, but AltGr usually changes the character. It does not in an English remote desktop,
/// where AltGr + 8 of a German keyboard arrives as AltGr + [. There, KMOD_MODE tells AltGr from Alt (see
/// SdlX11.cpp). Unchanged letters are still commands, e.g. F opens a menu.
bool SdlDesktop::IsAltGrCharacter(const SDL_TextInputEvent& text) const {
    const auto first = static_cast<unsigned char>(text.text[0]);
    return (modifiers_ & KMOD_RALT) && !(modifiers_ & KMOD_LALT) &&
           (SDL_tolower(first) != press_.base || ((modifiers_ & KMOD_MODE) && !SDL_isalpha(first)));
}

namespace {

/// True if the key may type a character or edit a text. Other keys do not end a word.
bool IsTypingKey(int number) {
    const bool isModifier = number == key::Shift || number == key::Control || number == key::Alt;
    return !isModifier && !(number >= key::F1 && number <= key::F24);
}

} // namespace

void SdlDesktop::TranslateKey(const SDL_KeyboardEvent& event) {
    const bool down = event.type == SDL_KEYDOWN;
    modifiers_ = static_cast<SDL_Keymod>(event.keysym.mod);
    Event press = Event::Key(EventKind::KeyDown, KeyNumber(event.keysym));
    press.window = event.windowID;
    press.base = BaseCharacter(event.keysym);
    press.repeated = event.repeat != 0;
    const bool isTyping = down && IsTypingKey(press.key);
    press_ = isTyping ? press : Event();
    if (press.key == 0) return;
    // The input method has not used this key. So the text before it is complete, although the input method
    // reports this only after the key.
    if (isTyping && inputMethod_) finished_ = std::exchange(unfinished_, {});

    // Find out whether the key types text. If so, the text event follows directly after the key event.
    SDL_Event next;
    const bool types = down && SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) == 1 &&
                       next.type == SDL_TEXTINPUT;
    const Uint16 modifiers = event.keysym.mod;
    const bool alt =
        (modifiers & KMOD_ALT) && !(modifiers & KMOD_CTRL) && !(types && IsAltGrCharacter(next.text));
    // When a key is released, report the same kind of event as when it was pressed (with or without Alt),
    // even if Alt was released first.
    const bool system = down ? alt || press.key == key::F10 || press.key == key::Alt
                             : std::ranges::find(systemKeys_, press.key) != systemKeys_.end();
    std::erase(systemKeys_, press.key);
    if (down && system) systemKeys_.push_back(press.key);
    press.kind = down     ? system ? EventKind::SystemKeyDown : EventKind::KeyDown
                 : system ? EventKind::SystemKeyUp
                          : EventKind::KeyUp;
    Event typed = press;
    QueueEvent(std::move(press));
    if (!down || alt) return;

    switch (typed.key) {
    case key::Backspace:
    case key::Tab:
    case key::Enter:
    case key::Escape: typed.character = static_cast<char16_t>(typed.key); break;
    default:
        if ((modifiers & KMOD_CTRL) && !(modifiers & KMOD_ALT) && typed.key >= 'A' && typed.key <= 'Z')
            typed.character = static_cast<char16_t>(typed.key - 'A' + 1);
    }
    // A dead key only adds an accent to the next letter and types no character itself. It is still reported
    // as a character, so that it works as a hot key.
    const bool isHotKey = !inputMethod_ && !types && HotKeyOf(typed, false) != 0;
    if (typed.character == 0 && !isHotKey) return;
    typed.kind = EventKind::Character;
    QueueEvent(std::move(typed));
}

void SdlDesktop::TranslateText(const SDL_TextInputEvent& event) {
    const std::u16string text = ToUtf16(event.text);
    // Discard text that is already in its text field.
    if (finished_.starts_with(text)) {
        finished_.erase(0, text.size());
        return;
    }
    TypeUnfinishedText({}, event.windowID); // the complete text replaces it
    if (press_.kind == EventKind::None) return TypeText(text, event.windowID); // typed by no key
    const bool isThirdLevel = IsAltGrCharacter(event);
    const Event press = std::exchange(press_, {});
    // Discard text typed together with Alt, because this is a command. Also discard letters typed with Ctrl,
    // because they were already sent as control characters.
    const bool control = modifiers_ & KMOD_CTRL, alt = modifiers_ & KMOD_ALT;
    const bool isLetter = press.key >= 'A' && press.key <= 'Z';
    if (control ? !alt && isLetter : alt && !isThirdLevel) return;
    for (const char16_t unit : text) {
        Event typed = Event::Text(unit);
        typed.window = event.windowID;
        if (press.base) typed.base = press.base;
        if (!isThirdLevel) typed.key = press.key;
        typed.repeated = press.repeated;
        QueueEvent(std::move(typed));
    }
}

} // namespace ambrel::platform
