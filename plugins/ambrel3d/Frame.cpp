#include "plugins/ambrel3d/Frame.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

float Frame::DistanceToFitModel(float reach, float width, float height) {
    // Distance from the centre of the picture to the nearest edge of the visible area, see Begin().
    const float room = std::max(std::min(width, height) / 2 - 1.5f, 0.5f);
    return reach * std::hypot(1.0f, ProjectionDistance / room);
}

void Frame::Begin(int width, int height, float scale) {
    lights_.clear();
    queue_.clear();
    queuedCorners_.clear();
    centreX_ = static_cast<float>(width) / 2;
    centreY_ = static_cast<float>(height) / 2;
    projection_ = ProjectionDistance * scale;

    // Edges of the visible area, measured from the centre of the picture. They are half a pixel inside the
    // centres of the outermost pixels, so nothing is drawn in these pixels. The clipping planes go through
    // these edges and the eye.
    const float left = 0.5f - centreX_;
    const float right = centreX_ - 1.5f;
    const float top = centreY_ - 0.5f;
    const float bottom = 1.5f - centreY_;
    const Float4 a{left, top, projection_, 0};
    const Float4 b{right, top, projection_, 0};
    const Float4 c{right, bottom, projection_, 0};
    const Float4 d{left, bottom, projection_, 0};
    constexpr float nearest = 1;
    // Models beyond this distance are not drawn. To fit into a small frame, a model must be far away, so the
    // distance is larger for small frames.
    const float farthest =
        std::max(1000.0f, DistanceToFitModel(LargestReach, float(width) / scale, float(height) / scale) +
                              LargestReach);
    planes_ = {Plane{Normalised(Cross(a, d - a)), 0}, Plane{Normalised(Cross(c, b - c)), 0},
               Plane{Normalised(Cross(b, a - b)), 0}, Plane{Normalised(Cross(d, c - d)), 0},
               Plane{{0, 0, 1, 0}, -nearest},         Plane{{0, 0, -1, 0}, farthest}};
}

void Frame::AddLight(float x, float y, float z, uint32_t colour) {
    const Float4 channels{float(colour & 0xFF), float(colour >> 8 & 0xFF), float(colour >> 16 & 0xFF), 0};
    lights_.push_back({-Normalised(Float4{x, y, z, 0}), channels / 255});
}

void Frame::QueueTransparentPolygon(std::span<const ScreenVertex> corners, const PolygonLook& look) {
    const float farthest = std::ranges::min(corners, {}, &ScreenVertex::nearness).nearness;
    queue_.push_back({farthest, queuedCorners_.size(), corners.size(), look});
    queuedCorners_.insert(queuedCorners_.end(), corners.begin(), corners.end());
}

void Frame::DrawQueuedPolygons(PolygonTarget& target) {
    std::ranges::stable_sort(queue_, {}, &QueuedPolygon::farthest);
    for (const QueuedPolygon& polygon : queue_)
        target.DrawPolygon({&queuedCorners_[polygon.firstCorner], polygon.cornerCount}, polygon.look);
    queue_.clear();
    queuedCorners_.clear();
}

} // namespace ambrel
