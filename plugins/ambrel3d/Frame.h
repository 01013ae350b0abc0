#pragma once

#include "plugins/ambrel3d/Float4.h"
#include "plugins/ambrel3d/PolygonTarget.h"

#include <array>
#include <vector>

namespace ambrel {

/// The view and the lights of one picture, and the polygons that one can look through: these wait until all
/// others are drawn.
class Frame {
public:
    static constexpr float ProjectionDistance = 240;

    /// Points with a distance of 0 or more lie inside.
    struct Plane {
        Float4 normal{};
        float offset = 0;

        float Distance(Float4 point) const { return Dot(normal, point) + offset; }
    };
    struct Light {
        Float4 direction; ///< towards the light
        Float4 colour;    ///< blue, green, red from 0 to 1
    };

    void Begin(int width, int height);
    void AddLight(float x, float y, float z, uint32_t colour);
    void Queue(std::span<const ScreenVertex> corners, const PolygonLook& look);
    /// Draws what was queued, the farthest first.
    void DrawQueue(PolygonTarget& target);

    const std::array<Plane, 6>& Planes() const { return planes_; }
    const std::vector<Light>& Lights() const { return lights_; }
    float CentreX() const { return centreX_; }
    float CentreY() const { return centreY_; }

private:
    struct QueuedPolygon {
        float farthest;
        size_t firstCorner;
        size_t cornerCount;
        PolygonLook look;
    };

    std::array<Plane, 6> planes_;
    std::vector<Light> lights_;
    std::vector<QueuedPolygon> queue_;
    std::vector<ScreenVertex> queuedCorners_;
    float centreX_ = 0;
    float centreY_ = 0;
};

} // namespace ambrel
