#pragma once

#include <span>

namespace ambrel {

class Spline;

/// If an edge of an object has the same position at the control points `from` and `to`, keeps this edge in
/// place between them. For this, corrects the size in `values`, which contains the position and size at a
/// time between these points.
void KeepCommonEdgesFixed(const Spline& curve, int from, int to, std::span<double> values);

} // namespace ambrel
