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
    /// A number that model loaders may use as they like. It does not affect the picture.
    uint32_t tag = 0;
};

struct MeshMaterial {
    enum Flags : uint32_t { ClampU = 2, ClampV = 4, TwoSided = 0x100 };

    uint32_t flags = 0;
    float opacity = 1;
    float ambient[3] = {0, 0, 0};
    float diffuse[3] = {1, 1, 1};
    float specular[3] = {0, 0, 0};
    float power = 1;
    /// Null if the material has no texture. The material holds one reference to the texture.
    MeshTexture* texture = nullptr;
};

struct MeshTriangle {
    struct Corner {
        float u = 0;
        float v = 0;
        float w = 0;
    };

    /// Smooth triangles look like parts of a round surface, flat ones have visible edges. Flat triangles are
    /// lit equally from both sides, because it is not known which side is outside.
    enum Shading : uint16_t { Smooth, Flat };

    int16_t vertex[3] = {0, 0, 0};
    uint16_t shading = Smooth;
    Corner corner[3];
    int16_t material = 0;
    uint16_t sourcePolygon = 0;
};

// Plug-ins compiled separately exchange these structures, so their sizes must not change.
static_assert(sizeof(MeshVertex) == 16 && sizeof(MeshMaterial) == 56 && sizeof(MeshTriangle) == 48);

struct MeshBox {
    float minimum[3];
    float maximum[3];
};

/// A 3D model. A plug-in for the file format loads it, and the 3D plug-in draws it. Vertices, materials and
/// triangles are added with functions of Veltro3D, and can then be changed directly.
class Mesh {
public:
    static constexpr size_t MostVertices = 32767;

    virtual ~Mesh() = default;
    /// Moves the model to the centre of the box and scales it to fit.
    virtual void FitToBox(const MeshBox& box) = 0;
    virtual void Scale(float factor) = 0;
    /// Splits a polygon into triangles. Does nothing if a corner is not a valid vertex index.
    virtual void AddPolygon(std::vector<int32_t> corners, int16_t material, uint16_t sourcePolygon) = 0;
    /// Merges vertices that are no further apart than `tolerance`. Returns the index of the last vertex that
    /// remains.
    virtual int WeldVertices(float tolerance) = 0;
    virtual void RemoveSmallTriangles(float maximumArea) = 0;
    /// Gives the triangles of each connected part the same orientation, with the front outside if it is clear
    /// which side that is.
    virtual void OrientTriangles() = 0;

    std::vector<MeshVertex> vertices;
    std::vector<MeshMaterial> materials;
    std::vector<MeshTriangle> triangles;
};

} // namespace ambrel
