#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/host/Geometry.h"

namespace ambrel {

void HideOnScreenKeyboard();

/// Saves the state of the mouse pointer and the on-screen keyboard before a presentation plays. The
/// presentation starts with an arrow as mouse pointer and without a keyboard. The destructor restores the
/// saved state.
class Surroundings {
public:
    Surroundings();
    ~Surroundings();
    Surroundings(const Surroundings&) = delete;
    Surroundings& operator=(const Surroundings&) = delete;

private:
    int pointer_;
    /// The object that contained the visible on-screen keyboard. Null if the keyboard was hidden.
    GuiRef<> keyboard_;
    Rect keyboardPlace_;
};

} // namespace ambrel
