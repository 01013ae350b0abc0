#pragma once

#include "editor/import/SlideShow.h"

namespace ambrel {

/// A text as an actor shows it.
struct LaidOutText {
    WString markup;
    int width = 0;
    int height = 0;
};

/// Breaks lines that are wider than the box. A single word stays whole.
LaidOutText LayOutSlideText(const SlideText& text, int boxWidth);

} // namespace ambrel
