#pragma once

#include "engine/host/Geometry.h"

namespace ambrel {

class Bank;

/// Type of a frame: one of the styles up to FRM_CUSTOM. The values after that are flags that can be added.
enum FrameType : int {
    FRM_SOLID = 1,
    FRM_FLAT = 2,
    FRM_EMBOSSED = 3,
    FRM_RECESSED = 4,
    FRM_3DRAISED = 5,
    FRM_3DSUNK = 6,
    FRM_BEVELLED = 7,
    FRM_FANCY1 = 8,
    FRM_FANCY2 = 9,
    FRM_FANCY3 = 10,
    FRM_FANCY4 = 11,
    FRM_TABCTRL1 = 12,
    FRM_TABCTRL2 = 13,
    FRM_CUSTOM = 14,

    FRM_FILLED = 0x0100,
    FRM_PATTERN = 0x0200,
    FRM_IMAGE = 0x0400,
    FRM_OUTLINED = 0x0800,
    FRM_BACKGROUND = 0x1000, ///< FRM_FILLED uses the colour srcKey, not backColour
    FRM_GRADIENT = 0x2000,   ///< fill from gradient1 on the left to gradient2 on the right
};

/// Parameters of Bitmap::DrawFrame.
struct FrameStyle {
    int type = 0;
    /// The four colours in which the lines of the frame are drawn, normally from dark to light.
    Colour colour1{};
    Colour colour2{};
    Colour colour3{};
    Colour colour4{};
    Colour backColour{};
    Colour srcKey{};
    Colour gradient1{};
    Colour gradient2{};
    /// If set, an item of this picture bank fills the frame.
    Bank* bank = nullptr;
    int bankRow = 0;
    int bankColumn = 0;
    /// Repeat the picture that fills the frame instead of stretching it.
    bool tiled = false;
};

} // namespace ambrel
