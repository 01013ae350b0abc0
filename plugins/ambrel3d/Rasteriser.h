#pragma once

#include "engine/host/plugins/Veltro3D.h"
#include "plugins/ambrel3d/TriangleFiller.h"

#include <vector>

namespace ambrel {

/// Fills polygons in memory. The result is identical on all machines.
/// - A pixel belongs to the polygon that covers its centre. If the centre is on an edge, to the polygon on
/// the right or below.
/// - Nearer polygons hide farther ones. At equal distance, the last one is visible.
/// - Colours are interpolated on the screen, textures with correct perspective.
/// - The texture is multiplied by the colour. Transparency comes only from the corners.
/// - Pixels of polygons are never completely black, so that they differ from the background.
class Rasteriser final : public PolygonTarget {
public:
    void SetFiltering(bool on) { filtering_ = on; }
    void AllocateDepthBuffer(int width, int height);
    void FreeDepthBuffer() { nearness_ = {}; }

    void Begin(const RenderTarget& target, uint32_t clearColour, bool withDepth);
    /// Turns storing of distances on or off. It must be off while transparent polygons are drawn.
    void SetDepthWrites(bool on) { canvas_.writesNearness = on && hasDepth_; }
    void DrawPolygon(std::span<const ScreenVertex> corners, const PolygonLook& look) override;
    /// Finishes the picture. If the target has a different pixel format, converts the pixels and copies them
    /// to the target.
    void End();

private:
    bool IsInsidePicture(const ScreenVertex& corner) const;

    RenderTarget target_;
    Canvas canvas_; ///< memory to draw into: the target itself if its pixel format is suitable
    std::vector<uint32_t> pixels_;
    std::vector<float> nearness_;
    bool hasDepth_ = true;
    bool filtering_ = true;
};

} // namespace ambrel
