#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/host/Geometry.h"

namespace ambrel {

/// The pointer and the on-screen keyboard. A play finds an arrow and no keyboard, whatever plays around it,
/// and leaves both as they were before.
class Surroundings {
public:
    Surroundings();
    ~Surroundings();
    Surroundings(const Surroundings&) = delete;
    Surroundings& operator=(const Surroundings&) = delete;

private:
    int pointer_;
    GuiRef<> keyboard_; ///< where it was to be seen
    Vector3 keyboardPlace_;
};

} // namespace ambrel
