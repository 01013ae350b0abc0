#include "engine/path/KeptEdges.h"

#include "engine/host/Geometry.h"
#include "engine/path/Spline.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

void KeepCommonEdgesFixed(const Spline& curve, int from, int to, std::span<double> values) {
    constexpr double SamePlace = 0.5;
    constexpr int FirstSize = 3;
    for (int axis = 0; axis < 2 && FirstSize + axis < static_cast<int>(values.size()); ++axis) {
        const double place = curve.Value(from, axis), size = curve.Value(from, FirstSize + axis);
        const double way = curve.Value(to, axis) - place, growth = curve.Value(to, FirstSize + axis) - size;
        const double moved = std::min(std::abs(way - growth / 2), std::abs(way + growth / 2));
        if (moved > SamePlace || NearlyEqual(way, 0)) continue;
        // Fraction of the way between the two points that the object has covered. It is limited, because the
        // curve can swing far beyond two points that are close together. The object would then become huge.
        const double share = std::clamp((values[axis] - place) / way, -1.0, 2.0);
        values[FirstSize + axis] = std::max(size + growth * share, 0.0);
    }
}

} // namespace ambrel
