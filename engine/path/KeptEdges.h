#pragma once

#include <span>

namespace ambrel {

class Spline;

/// What grows on its way from one point to another may have an edge that stands in the same place at both, up
/// to half a pixel. Then its size in that direction, one of the `values` between them, changes as its place
/// does: the edge stays.
void KeepEdges(const Spline& curve, int from, int to, std::span<double> values);

} // namespace ambrel
