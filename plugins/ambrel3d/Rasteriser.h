#pragma once

#include "engine/host/Veltro3D.h"
#include "plugins/ambrel3d/TriangleFiller.h"

#include <vector>

namespace ambrel {

/// Fills polygons in memory. The same polygons give the same picture on every machine.
///
/// - A pixel belongs to the polygon that covers its centre; on an edge, to the one right of it or below.
/// - What is nearer hides what is farther; of equally near ones the last is seen.
/// - Colours run evenly across the screen, textures across the surface in space.
/// - A texture multiplies the colour. Alpha is the corners' alone.
/// - No pixel of a polygon is quite black, so that the background can be told from it.
class Rasteriser final : public PolygonTarget {
public:
    void SetFiltering(bool on) { filtering_ = on; }
    /// Takes the memory that frames of this size need.
    void Reserve(int width, int height);
    void FreeDepth() { nearness_ = {}; }

    void Begin(const RenderTarget& target, uint32_t clearColour, bool withDepth);
    /// Off while polygons are drawn that one can look through.
    void SetDepthWrites(bool on) { canvas_.writesNearness = on && hasDepth_; }
    void DrawPolygon(std::span<const ScreenVertex> corners, const PolygonLook& look) override;
    /// The picture is complete in the target only now.
    void End();

private:
    bool IsInside(const ScreenVertex& corner) const;

    RenderTarget target_;
    Canvas canvas_; ///< the target itself when its pixels are of the right kind
    std::vector<uint32_t> pixels_;
    std::vector<float> nearness_;
    bool hasDepth_ = true;
    bool filtering_ = true;
};

} // namespace ambrel
