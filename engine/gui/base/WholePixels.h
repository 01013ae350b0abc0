#pragma once

#include "engine/host/Geometry.h"

#include <cmath>

namespace ambrel {

/// The pixels of the screen that an area takes. Their number does not change while it moves, and neighbours
/// leave no line between them.
inline Rect WholePixels(const Rect& area) {
    constexpr double Rounding = 0.05;
    return Rect(RoundCoordinate(area.x), RoundCoordinate(area.y), std::ceil(area.width - Rounding),
                std::ceil(area.height - Rounding));
}

} // namespace ambrel
