#pragma once

#include <cstdint>
#include <span>

namespace ambrel {

class MeshTexture;

/// A corner that was placed on the screen and lit. Pixel centres lie at whole coordinates.
struct ScreenVertex {
    float x;
    float y;
    float nearness; ///< 1 / distance from the eye
    uint32_t argb;
    float u;
    float v;
};

struct PolygonLook {
    MeshTexture* texture = nullptr;
    uint32_t flags = 0; ///< of the material
};

/// Where the finished polygons of a frame go.
class PolygonTarget {
public:
    /// A fan around its first corner.
    virtual void DrawPolygon(std::span<const ScreenVertex> corners, const PolygonLook& look) = 0;

protected:
    ~PolygonTarget() = default;
};

} // namespace ambrel
