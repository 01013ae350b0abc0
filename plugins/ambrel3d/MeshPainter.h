#pragma once

#include "engine/host/plugins/Mesh.h"
#include "plugins/ambrel3d/Frame.h"

namespace ambrel {

/// Transforms a mesh into lit polygons on the screen. Its buffers are reused for the next mesh.
class MeshPainter {
public:
    struct Pose {
        float position[3];
        float rotation[3]; ///< angles in radians, applied around the x axis first, then z, then y
        float opacity = 1;
        bool withoutTextures = false;
    };

    void Paint(const Mesh& mesh, const Pose& pose, Frame& frame, PolygonTarget& target);

private:
    /// A transformed vertex, lit for the material of the current triangle.
    struct Vertex {
        Float4 position;
        Float4 normal;
        Float4 colour;        ///< blue, green, red and alpha from 0 to 1
        float x, y, nearness; ///< position on the screen
        uint32_t argb;
        uint32_t outside; ///< flags for the clipping planes that the vertex is behind
    };
    /// Smallest and largest values of the normals of all triangles around a vertex.
    struct NormalBox {
        Float4 least;
        Float4 greatest;
    };
    /// Tells for which material the light at a vertex was calculated: the number of the material, or one of
    /// these values.
    enum Progress : int16_t { Untouched = -2, Unlit = -1 };

    void SetPose(const Pose& pose);
    void FindVisibleTriangles(const Mesh& mesh);
    void DrawTriangle(const Mesh& mesh, const MeshTriangle& triangle);
    void TransformVertex(int index, const MeshVertex& source);
    void UseFaceNormal(const Mesh& mesh, const MeshTriangle& triangle);
    void Light(Vertex& vertex, const MeshMaterial& material, float alpha) const;
    void Project(Float4 position, float& x, float& y, float& nearness) const;
    void DrawClipped(const MeshTriangle& triangle, const PolygonLook& look, bool isOpaque);
    void Send(std::span<const ScreenVertex> corners, const PolygonLook& look, bool isOpaque);
    Float4 Rotate(Float4 point) const {
        return point[0] * rotation_[0] + point[1] * rotation_[1] + point[2] * rotation_[2];
    }

    Frame* frame_ = nullptr;
    PolygonTarget* target_ = nullptr;
    Float4 rotation_[3]; ///< directions of the axes of the mesh
    Float4 position_{};
    float opacity_ = 1;
    bool withoutTextures_ = false;
    std::vector<Vertex> vertices_;
    std::vector<int16_t> progress_;
    std::vector<NormalBox> normals_;
    std::vector<const MeshTriangle*> visible_;
};

} // namespace ambrel
