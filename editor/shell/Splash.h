#pragma once

#include "engine/gui/graphic/ImageObject.h"

namespace ambrel {

class TextObject;

/// The picture that is seen while the editor opens, with a line for each thing that is being made.
class Splash {
public:
    Splash();
    ~Splash();
    /// The next line.
    void Step();

private:
    GuiPtr<ImageObject> picture_;
    GuiPtr<TextObject> progress_;
    int step_ = 0;
};

} // namespace ambrel
