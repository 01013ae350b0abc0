#pragma once

#include "engine/host/Geometry.h"

#include <cmath>

namespace ambrel {

/// Rounds an area to whole pixels. While the area moves, its rounded size does not change. Adjacent areas
/// have no gaps between them.
inline Rect RoundToWholePixels(const Rect& area) {
    constexpr double Rounding = 0.05;
    return Rect(RoundCoordinate(area.x), RoundCoordinate(area.y), std::ceil(area.width - Rounding),
                std::ceil(area.height - Rounding));
}

} // namespace ambrel
