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
    /// From here, a unit of a model is as large as one of the frame.
    static constexpr float ProjectionDistance = 240;
    /// From the point that it turns around to the farthest corner of a model that was fitted into its box.
    static constexpr float LargestReach = 174;

    /// How far away a model with this reach just fits into a frame of that size, whichever way it is turned.
    static float FitDistance(float reach, float width, float height);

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

    /// Sizes are in pixels, `scale` of which stand for a unit of the frame.
    void Begin(int width, int height, float scale = 1);
    void AddLight(float x, float y, float z, uint32_t colour);
    void Queue(std::span<const ScreenVertex> corners, const PolygonLook& look);
    /// Draws what was queued, the farthest first.
    void DrawQueue(PolygonTarget& target);

    const std::array<Plane, 6>& Planes() const { return planes_; }
    const std::vector<Light>& Lights() const { return lights_; }
    float CentreX() const { return centreX_; }
    float CentreY() const { return centreY_; }
    /// The distance at which a unit of a model is as large as a pixel.
    float Projection() const { return projection_; }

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
    float projection_ = ProjectionDistance;
};

} // namespace ambrel
