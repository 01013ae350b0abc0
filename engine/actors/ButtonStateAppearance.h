#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <array>

namespace ambrel {

class FX;

/// How a button or window looks in one of its states.
struct ButtonStateAppearance {
    bool useImage = false;
    Colour highColour;
    Colour lowColour;
    Colour insideColour;
    WString imageFile;
    WString text;
    /// Markup that stands in front of the text.
    WString format;

    /// Puts the three colours into a look.
    void ApplyColours(FX& look) const;
};

/// Normal, highlighted, selected, disabled.
using ButtonAppearances = std::array<ButtonStateAppearance, 4>;

/// What new buttons and windows start with; the editor keeps it at the last edited look.
ButtonAppearances& DefaultAppearances();

} // namespace ambrel
