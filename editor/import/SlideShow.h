#pragma once

#include "engine/display/text/TextStyle.h"
#include "engine/host/Geometry.h"

#include <array>
#include <optional>
#include <vector>

namespace ambrel {

/// The colours of a slide. What is drawn may name one of them instead of a colour of its own.
using SlideScheme = std::array<Colour, 8>;

struct SlideBullet {
    char16_t character = 0; ///< 0: none
    WString face{};         ///< empty: that of the text
    int size = 100;         ///< percent of the text's
    std::optional<Colour> colour{};
};

/// From one character on, until the next run says something else.
struct SlideTextRun {
    size_t start = 0;
    WString face;
    int size = 24; ///< in points
    Colour colour;
};

struct SlideParagraph {
    size_t start = 0;
    SlideBullet bullet;
};

/// A line feed ends a paragraph, a vertical tab only a line.
struct SlideText {
    WString characters;
    std::vector<SlideTextRun> runs;         ///< the first one starts at 0
    std::vector<SlideParagraph> paragraphs; ///< likewise
    TextAlignment alignment = TextAlignment::Left;
};

struct SlidePicture {
    enum class Format { Png, Jpeg, Bitmap, Metafile };
    Format format = Format::Png;
    std::vector<uint8_t> bytes;
};

struct SlideAction {
    enum Kind { None, NextSlide, PreviousSlide, FirstSlide, LastSlide, EndShow, RestartShow, ToSlide, Open };
    Kind kind = None;
    uint32_t slide = 0; ///< number of the slide that `ToSlide` shows
    WString document{}; ///< file or address that `Open` opens
};

struct SlideShape {
    Rect place; ///< in pixels of the canvas
    std::optional<Colour> fill{};
    int alpha = 0;    ///< of the fill; 0 is opaque
    int picture = -1; ///< index into the pictures
    bool isBackground = false;
    /// Edges as fractions of the picture: x left, y top, width right, height bottom.
    Rect crop{0, 0, 1, 1};
    std::optional<SlideText> text{};
    SlideAction action{};
};

struct Slide {
    uint32_t number = 0; ///< what links call it
    Colour background{};
    std::vector<SlideShape> shapes{}; ///< the deepest first
};

/// A slide show of another program, as far as presentations can show it.
struct SlideShow {
    int width = 1024;
    int height = 768;
    std::vector<Slide> slides;
    std::vector<SlidePicture> pictures;
};

} // namespace ambrel
