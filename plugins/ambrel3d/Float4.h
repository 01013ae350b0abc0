#pragma once

#include "engine/host/Mesh.h"

#include <cmath>

namespace ambrel {

/// Four numbers that the processor works on at once: a point or direction with a free fourth lane, or a
/// colour.
using Float4 = float __attribute__((vector_size(16)));

inline Float4 Spread(float value) {
    return Float4{} + value;
}

inline Float4 PlaceOf(const MeshVertex& vertex) {
    return Float4{vertex.x, vertex.y, vertex.z, 0};
}

/// Lane by lane. Where a value is no number, the limit holds.
inline Float4 Least(Float4 a, Float4 limit) {
    return a < limit ? a : limit;
}
inline Float4 Greatest(Float4 a, Float4 limit) {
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

/// What has no length stays as it is.
inline Float4 Normalised(Float4 a) {
    const float square = Dot(a, a);
    return square > 0 ? a * (1 / std::sqrt(square)) : Float4{};
}

} // namespace ambrel
