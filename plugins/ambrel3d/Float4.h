#pragma once

#include "engine/host/plugins/Mesh.h"

#include <cmath>

namespace ambrel {

/// Four numbers that are processed together: a position or direction (the fourth is unused), or a colour.
using Float4 = float __attribute__((vector_size(16)));

inline Float4 InAllComponents(float value) {
    return Float4{} + value;
}

inline Float4 PositionOf(const MeshVertex& vertex) {
    return Float4{vertex.x, vertex.y, vertex.z, 0};
}

/// Minimum and maximum of each component. If a value is not a number, the limit is used.
inline Float4 ComponentMinimum(Float4 a, Float4 limit) {
    return a < limit ? a : limit;
}
inline Float4 ComponentMaximum(Float4 a, Float4 limit) {
    return a > limit ? a : limit;
}

inline float Dot(Float4 a, Float4 b) {
    const Float4 product = a * b;
    return product[0] + product[1] + product[2];
}

inline Float4 Cross(Float4 a, Float4 b) {
    const Float4 turned =
        a * __builtin_shufflevector(b, b, 1, 2, 0, 3) - __builtin_shufflevector(a, a, 1, 2, 0, 3) * b;
    return __builtin_shufflevector(turned, turned, 1, 2, 0, 3);
}

/// Returns a vector of length 1, or zeros if `a` has no length.
inline Float4 Normalised(Float4 a) {
    const float square = Dot(a, a);
    return square > 0 ? a * (1 / std::sqrt(square)) : Float4{};
}

} // namespace ambrel
