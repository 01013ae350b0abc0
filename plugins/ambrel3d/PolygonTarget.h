#pragma once

#include <cstdint>
#include <span>

namespace ambrel {

class MeshTexture;

/// A transformed and lit corner on the screen. Pixel centres have integer coordinates.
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
    uint32_t flags = 0; ///< flags of the material
};

/// Receives the finished polygons of a frame.
class PolygonTarget {
public:
    /// Draws a polygon. Its corners form a triangle fan.
    virtual void DrawPolygon(std::span<const ScreenVertex> corners, const PolygonLook& look) = 0;

protected:
    ~PolygonTarget() = default;
};

} // namespace ambrel
