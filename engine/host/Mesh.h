#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace ambrel {

class MeshTexture;

struct MeshVertex {
    float x = 0;
    float y = 0;
    float z = 0;
    uint32_t tag = 0; ///< the loader's own
};

struct MeshMaterial {
    enum Flags : uint32_t { ClampU = 2, ClampV = 4, TwoSided = 0x100 };

    uint32_t flags = 0;
    float opacity = 1;
    float ambient[3] = {0, 0, 0};
    float diffuse[3] = {1, 1, 1};
    float specular[3] = {0, 0, 0};
    float power = 1;
    MeshTexture* texture = nullptr; ///< one reference belongs to the material
};

struct MeshTriangle {
    struct Corner {
        float u = 0;
        float v = 0;
        float w = 0;
    };

    /// Flat triangles are as light from behind as from the front: their outer side is not known.
    enum Shading : uint16_t { Smooth, Flat };

    int16_t vertex[3] = {0, 0, 0};
    uint16_t shading = Smooth;
    Corner corner[3];
    int16_t material = 0;
    uint16_t sourcePolygon = 0;
};

// Plug-ins built apart exchange these records.
static_assert(sizeof(MeshVertex) == 16 && sizeof(MeshMaterial) == 56 && sizeof(MeshTriangle) == 48);

struct MeshBox {
    float minimum[3];
    float maximum[3];
};

/// A model: made by the 3D plug-in, filled by a model loader, drawn by the plug-in. Loaders append through
/// their host and may change elements in place. Indices are 16-bit.
class Mesh {
public:
    static constexpr size_t MostVertices = 32767;

    virtual ~Mesh() = default;
    /// Centres the model in the box, as large as fits.
    virtual void FitToBox(const MeshBox& box) = 0;
    virtual void Scale(float factor) = 0;
    /// Cuts a polygon into triangles. One with a corner that is no vertex is left out.
    virtual void AddPolygon(std::vector<int32_t> corners, int16_t material, uint16_t sourcePolygon) = 0;
    /// Makes one vertex of those that lie no further apart; answers their number less one.
    virtual int WeldVertices(float tolerance) = 0;
    virtual void RemoveSmallTriangles(float maximumArea) = 0;
    /// Turns the triangles of each connected part the same way round, outwards where that is clear.
    virtual void OrientTriangles() = 0;

    std::vector<MeshVertex> vertices;
    std::vector<MeshMaterial> materials;
    std::vector<MeshTriangle> triangles;
};

} // namespace ambrel
