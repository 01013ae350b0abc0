#pragma once

#include "plugins/ambrel3d/Float4.h"
#include "plugins/ambrel3d/MeshTexture.h"
#include "plugins/ambrel3d/PolygonTarget.h"

namespace ambrel {

/// Memory for drawing triangles: 32-bit pixels and the depth of each pixel.
struct Canvas {
    uint32_t* pixels = nullptr;
    size_t rowLength = 0;
    float* nearness = nullptr;
    int width = 0;
    int height = 0;
    bool writesNearness = true;
};

/// Fills the triangles of a polygon.
class TriangleFiller {
public:
    /// Prepares filling triangles. `flags` are those of the material. If `texture` is null, only colours are
    /// drawn.
    TriangleFiller(const Canvas& canvas, const TextureLevel* texture, uint32_t flags, bool filtering);

    void FillConvexPolygon(std::span<const ScreenVertex> corners);

private:
    /// `place` contains the texture coordinates u and v, and the number 1. All three are divided by the
    /// distance. The results change linearly on the screen, so they can be interpolated.
    struct Corner {
        float x;
        float y;
        Float4 place;
        Float4 colour;
    };
    class Edge;

    Corner Prepare(const ScreenVertex& vertex) const;
    template <bool Textured, bool Blended>
    void Fill(std::span<const ScreenVertex> corners);
    template <bool Textured, bool Blended>
    void FillTriangle(const Corner& a, const Corner& b, const Corner& c);
    template <bool Textured, bool Blended>
    void FillRows(int from, int to, const Edge& left, const Edge& right, const Corner& origin);
    template <bool Textured, bool Blended>
    void FillSpan(uint32_t* pixel, float* nearest, int count, Float4 place, Float4 colour) const;

    const Canvas& canvas_;
    const uint32_t* texels_ = nullptr;
    int pitch_ = 0;
    uint32_t size_ = 1;
    uint32_t mixMask_ = 0; ///< 0 disables interpolation between texture pixels
    Float4 scale_{};       ///< converts texture coordinates into positions in the texture
    Float4 shift_{0, 0, 1, 0};
    Float4 lowest_{};
    Float4 highest_{};
    Float4 placeAlongX_{};
    Float4 placeAlongY_{};
    Float4 colourAlongX_{};
    Float4 colourAlongY_{};
};

} // namespace ambrel
