#pragma once

#include <span>

namespace ambrel {

class Spline;

/// Corrects the size in `values`, the interpolated values for the current time, so that an edge of a growing
/// object stays in place. Does nothing if this edge has different positions at the control points `from` and
/// `to`.
void KeepCommonEdgesFixed(const Spline& curve, int from, int to, std::span<double> values);

} // namespace ambrel
