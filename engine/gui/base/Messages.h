#pragma once

#include <cstdint>

namespace ambrel {

class GObject;

// Every GUI message, in the order of its number: hooks, listeners and stored listener tables use the numbers.
// clang-format off
#define AMBREL_GUI_MESSAGES(X) \
    X(NULL) X(STRING) X(MOUSEEVENT) X(MOUSEMOVE) X(MOUSEENTER) X(MOUSEEXIT) \
    X(MBUTTON1DOWN) X(MBUTTON1UP) X(MBUTTON2DOWN) X(MBUTTON2UP) X(MBUTTON3DOWN) X(MBUTTON3UP) \
    X(INTELLIWHEEL) X(DBLCLICK) X(KEYDOWN) X(KEYUP) X(CHARKEYDOWN) X(CHARKEYUP) X(JOYEVENT) \
    X(PRESSED) X(RELEASED) X(PRECHANGE) X(POSTCHANGE) X(DRAW) X(RESIZE) X(DRAG) \
    X(SLIDERMOVING) X(SLIDERMOVED) X(SLIDERTHUMBDOWN) X(SLIDERTHUMBUP) \
    X(VALUECHANGING) X(VALUECHANGED) X(VALUENOTCHANGED) \
    X(TEXTCHANGING) X(TEXTCHANGED) X(TEXTSELECT) X(TEXT_RESIZING) X(TEXT_ABORTED) X(TEXTSCROLL) \
    X(TEXTEDITDONE) X(TEXTCURSORMOVED) X(TEXTLINECHANGED) \
    X(SETFOCUS) X(ENDFOCUS) X(CLEARFOCUSUP) X(CLEARFOCUSDOWN) X(SELECTED) X(NOTSELECTED) \
    X(COLOURCHANGING) X(COLOURCHANGED) X(TIMER) X(HIDING) X(HOTKEY) X(ZOOMED) X(ZOOMOFF) \
    X(SCREENCHANGE) X(TIMERSCROLL) X(TIMERDRAW) X(TABFORWARD) X(ADDACTOR) X(UPDATEOBJECT) \
    X(TEXT_UNDO) X(TEXT_ADDUNDO) X(MARQUEE) X(SELECTION) X(DROPPRES) X(UNDO) X(GETSCENETIME) \
    X(ROTATE) X(TIMELINEPOINTSEL) X(SCREENREMADE) X(REQUEST_COMPLETE) X(USER) \
    X(CUSTOM1) X(CUSTOM2) X(CUSTOM3) X(CUSTOM4) X(CUSTOM5) X(QUIT) X(LOCAL)
// clang-format on

enum GUIMessage : int32_t {
#define AMBREL_MESSAGE_NUMBER(name) MSG_##name,
    AMBREL_GUI_MESSAGES(AMBREL_MESSAGE_NUMBER)
#undef AMBREL_MESSAGE_NUMBER
        GUI_MESSAGE_COUNT
};
static_assert(GUI_MESSAGE_COUNT == 80);

/// "MSG_MOUSEMOVE" for 3; "MSG_?" for a number that no message has.
const char* MessageName(int message);

/// A parameter is wide enough for a pointer. What a parameter points to must outlive the delivery, so
/// a posted message never carries the address of a local variable.
using MessParam = intptr_t;

/// Code outside an object's class that reacts to the object's messages. An object knows its hooks by
/// their function: attaching one again moves it to the end and gives it the new user value.
using MessHandler = void (*)(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                             void* userValue);

/// Turns a pointer into a message parameter and back.
template <class T>
MessParam ToParam(T* pointer) {
    return reinterpret_cast<MessParam>(pointer);
}
template <class T>
T* FromParam(MessParam param) {
    return reinterpret_cast<T*>(param);
}

} // namespace ambrel
