#pragma once

#include <span>

namespace ambrel {

class Spline;

/// Corrects the size of an object that grows while it moves from one control point of its path to the next.
/// If one of its edges is at the same place at both points (within half a pixel), that edge must not move in
/// between. `values` are the interpolated values for the current time.
void KeepCommonEdgesFixed(const Spline& curve, int from, int to, std::span<double> values);

} // namespace ambrel
