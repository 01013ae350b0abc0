#pragma once

#include <cstdint>

namespace ambrel {

class GObject;

// Names of all GUI messages. Keep their order, because some code calculates with their numbers. For example,
// MBUTTON1UP must directly follow MBUTTON1DOWN.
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

/// Returns the name of a message, e.g. "MSG_MOUSEMOVE" for 3, or "MSG_?" if the number is invalid.
const char* MessageName(int message);

/// Parameter of a message, large enough for a pointer. The data it points to must exist until the message is
/// delivered.
using MessParam = intptr_t;

/// Function outside of an object's class that handles messages of the object. Each function can be added to
/// an object only once. Adding it again moves it to the end of the list and changes `userValue`.
using MessHandler = void (*)(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                             void* userValue);

/// Convert a pointer to a message parameter and back.
template <class T>
MessParam PointerToMessageParam(T* pointer) {
    return reinterpret_cast<MessParam>(pointer);
}
template <class T>
T* PointerFromMessageParam(MessParam param) {
    return reinterpret_cast<T*>(param);
}

} // namespace ambrel
