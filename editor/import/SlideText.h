#pragma once

#include "editor/import/SlideShow.h"

namespace ambrel {

/// A text of a slide after wrapping, with markup for fonts and colours, and its size in pixels.
struct LaidOutText {
    WString markup;
    int width = 0;
    int height = 0;
};

/// Formats a text of a slide. Wraps lines that are wider than the text box, but does not split words.
LaidOutText LayOutSlideText(const SlideText& text, int boxWidth);

} // namespace ambrel
