#pragma once

#include "engine/gui/graphic/ImageObject.h"

namespace ambrel {

class TextObject;

/// The picture that is shown while the editor starts, with a text about the progress.
class Splash {
public:
    Splash();
    ~Splash();
    /// Shows the next line of the progress text.
    void Step();

private:
    GuiPtr<ImageObject> picture_;
    GuiPtr<TextObject> progress_;
    int step_ = 0;
};

} // namespace ambrel
