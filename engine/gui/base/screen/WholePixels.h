#pragma once

#include "engine/host/Geometry.h"

#include <cmath>

namespace ambrel {

/// Rounds an area to whole pixels. The rounded size does not depend on the position, so it does not change
/// while an object moves. Adjacent areas have no gaps between them.
inline Rect RoundToWholePixels(const Rect& area) {
    constexpr double Rounding = 0.05;
    return Rect(RoundCoordinate(area.x), RoundCoordinate(area.y), std::ceil(area.width - Rounding),
                std::ceil(area.height - Rounding));
}

} // namespace ambrel
