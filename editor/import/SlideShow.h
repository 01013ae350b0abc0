#pragma once

#include "engine/display/text/TextStyle.h"
#include "engine/host/Geometry.h"

#include <array>
#include <optional>
#include <vector>

namespace ambrel {

/// The colours of a slide. Texts and shapes may refer to them by index instead of having their own colour.
using SlideScheme = std::array<Colour, 8>;

struct SlideBullet {
    char16_t character = 0; ///< 0 if there is no bullet
    WString face{};         ///< font; if empty, the font of the text
    int size = 100;         ///< in percent of the text size
    std::optional<Colour> colour{};
};

/// Format of the characters from `start` to the next run.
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

/// Text of a shape. A line feed ends a paragraph, a vertical tab ends only a line.
struct SlideText {
    WString characters;
    std::vector<SlideTextRun> runs;         ///< the first run starts at 0
    std::vector<SlideParagraph> paragraphs; ///< the first paragraph starts at 0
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
    double opacity = 1;          ///< opacity of the fill or the picture; 0 is invisible, 1 is opaque
    int picture = -1;            ///< index into SlideShow::pictures, or -1
    bool positionLocked = false; ///< true if the author should not drag the shape by accident
    /// True for the place of a title or another standard text. On a master, such a shape is only a sample.
    bool isPlaceholder = false;
    /// Corners of a free form in pixels of the canvas. Other shapes usually have none here.
    std::vector<Vector3> corners{};
    /// The visible part of the picture, as fractions of its size. Unlike in other rectangles, `width` is the
    /// position of the right edge and `height` that of the bottom edge.
    Rect crop{0, 0, 1, 1};
    std::optional<SlideText> text{};
    SlideAction action{};
};

struct Slide {
    uint32_t number = 0; ///< number by which links refer to the slide
    Colour background{};
    std::vector<SlideShape> shapes{}; ///< from back to front
};

/// A slide show that was made with another program. Contains only what presentations can display.
struct SlideShow {
    int width = 1024;
    int height = 768;
    std::vector<Slide> slides;
    std::vector<SlidePicture> pictures;
};

} // namespace ambrel
