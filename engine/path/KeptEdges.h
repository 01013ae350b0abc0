#pragma once

#include <span>

namespace ambrel {

class Spline;

/// Keeps an edge of a growing object in place. If the edge has the same position at two consecutive control
/// points (within half a pixel), it must not move between them. `values` are the interpolated values for the
/// current time; this function corrects the size in them.
void KeepCommonEdgesFixed(const Spline& curve, int from, int to, std::span<double> values);

} // namespace ambrel
