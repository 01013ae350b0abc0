#pragma once

#include "plugins/ambrel3d/Float4.h"
#include "plugins/ambrel3d/PolygonTarget.h"

#include <array>
#include <vector>

namespace ambrel {

/// Camera, lights and transparent polygons of a frame. Transparent polygons are drawn last.
class Frame {
public:
    /// At this distance from the eye, one unit of a model appears as large as one unit of the frame.
    static constexpr float ProjectionDistance = 240;
    /// Largest possible distance from the rotation centre of a model to its farthest corner, after it was
    /// scaled to its box.
    static constexpr float LargestReach = 174;

    /// Returns the distance at which a model fits into a frame in every rotation. `reach` is the distance
    /// from the model's rotation centre to its farthest corner.
    static float DistanceToFitModel(float reach, float width, float height);

    /// A clipping plane. Points with a distance of 0 or more are visible.
    struct Plane {
        Float4 normal{};
        float offset = 0;

        float Distance(Float4 point) const { return Dot(normal, point) + offset; }
    };
    struct Light {
        Float4 direction; ///< towards the light
        Float4 colour;    ///< blue, green and red from 0 to 1
    };

    /// Starts a new frame. `width` and `height` are in pixels. `scale` is the number of pixels per unit of
    /// the frame.
    void Begin(int width, int height, float scale = 1);
    void AddLight(float x, float y, float z, uint32_t colour);
    void QueueTransparentPolygon(std::span<const ScreenVertex> corners, const PolygonLook& look);
    /// Draws the transparent polygons, which were queued until now, from back to front.
    void DrawQueuedPolygons(PolygonTarget& target);

    const std::array<Plane, 6>& ClippingPlanes() const { return planes_; }
    const std::vector<Light>& Lights() const { return lights_; }
    float CentreX() const { return centreX_; }
    float CentreY() const { return centreY_; }
    /// Distance at which one unit of a model covers one pixel.
    float ProjectionScale() const { return projection_; }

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
