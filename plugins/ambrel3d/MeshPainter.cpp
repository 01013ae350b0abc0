#include "plugins/ambrel3d/MeshPainter.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

Float4 ColourOf(const float (&colour)[3]) {
    return Float4{colour[2], colour[1], colour[0], 0};
}

uint32_t ToArgb(Float4 colour) {
    using Int4 = int32_t __attribute__((vector_size(16)));
    const Int4 whole = __builtin_convertvector(colour * 255, Int4);
    return uint32_t(whole[3]) << 24 | whole[2] << 16 | whole[1] << 8 | whole[0];
}

/// Largest possible number of corners after a triangle was clipped by six planes.
constexpr size_t MostCorners = 9;

struct ClipCorner {
    Float4 position;
    Float4 colour;
    Float4 texture;

    /// Returns the point between this corner and `other` at which their edge leaves the visible area. Must be
    /// called for the visible corner, so that neighbouring triangles get exactly the same point.
    ClipCorner Towards(const ClipCorner& other, float part) const {
        return {position + (other.position - position) * part, colour + (other.colour - colour) * part,
                texture + (other.texture - texture) * part};
    }
};

size_t Clip(ClipCorner* corners, size_t count, const Frame::Plane& plane) {
    ClipCorner kept[MostCorners];
    size_t keptCount = 0;
    const ClipCorner* previous = &corners[count - 1];
    float previousDistance = plane.Distance(previous->position);
    for (size_t i = 0; i < count; ++i) {
        const ClipCorner* current = &corners[i];
        const float distance = plane.Distance(current->position);
        const bool isInside = distance >= 0;
        if (isInside != (previousDistance >= 0) && keptCount < MostCorners)
            kept[keptCount++] =
                isInside ? current->Towards(*previous, distance / (distance - previousDistance))
                         : previous->Towards(*current, previousDistance / (previousDistance - distance));
        if (isInside && keptCount < MostCorners) kept[keptCount++] = *current;
        previous = current;
        previousDistance = distance;
    }
    std::copy_n(kept, keptCount, corners);
    return keptCount;
}

} // namespace

void MeshPainter::Paint(const Mesh& mesh, const Pose& pose, Frame& frame, PolygonTarget& target) {
    frame_ = &frame;
    target_ = &target;
    SetPose(pose);
    FindVisibleTriangles(mesh);
    vertices_.resize(mesh.vertices.size());
    progress_.assign(mesh.vertices.size(), Untouched);
    for (const MeshTriangle* triangle : visible_) DrawTriangle(mesh, *triangle);
}

void MeshPainter::SetPose(const Pose& pose) {
    double sine[3];
    double cosine[3];
    for (int i = 0; i < 3; ++i) {
        sine[i] = std::sin(double(pose.rotation[i]));
        cosine[i] = std::cos(double(pose.rotation[i]));
    }
    for (int axis = 0; axis < 3; ++axis) {
        double x = axis == 0;
        double y = axis == 1;
        double z = axis == 2;
        const auto turn = [&](double& a, double& b, int about) {
            const double turned = a * cosine[about] + b * sine[about];
            b = b * cosine[about] - a * sine[about];
            a = turned;
        };
        turn(y, z, 0);
        turn(x, y, 2);
        turn(z, x, 1);
        rotation_[axis] = Float4{float(x), float(y), float(z), 0};
    }
    position_ = Float4{pose.position[0], pose.position[1], pose.position[2], 0};
    opacity_ = pose.opacity;
    withoutTextures_ = pose.withoutTextures;
}

/// Collects the visible triangles and the normals around each vertex. Skips triangles with an invalid vertex
/// or material.
void MeshPainter::FindVisibleTriangles(const Mesh& mesh) {
    constexpr float beyond = 1e7f;
    normals_.assign(mesh.vertices.size(), {Float4{} + beyond, Float4{} - beyond});
    visible_.clear();
    const Float4 eye{-Dot(rotation_[0], position_), -Dot(rotation_[1], position_),
                     -Dot(rotation_[2], position_), 0};
    for (const MeshTriangle& triangle : mesh.triangles) {
        const size_t a = triangle.vertex[0];
        const size_t b = triangle.vertex[1];
        const size_t c = triangle.vertex[2];
        const size_t material = triangle.material;
        if (std::max({a, b, c}) >= mesh.vertices.size() || material >= mesh.materials.size()) continue;
        const Float4 middle = PositionOf(mesh.vertices[b]);
        const Float4 normal =
            Normalised(Cross(middle - PositionOf(mesh.vertices[a]), PositionOf(mesh.vertices[c]) - middle));
        for (const size_t vertex : {a, b, c}) {
            NormalBox& box = normals_[vertex];
            box.least = ComponentMinimum(normal, box.least);
            box.greatest = ComponentMaximum(normal, box.greatest);
        }
        if (Dot(normal, eye - middle) > 0 || mesh.materials[material].flags & MeshMaterial::TwoSided)
            visible_.push_back(&triangle);
    }
}

void MeshPainter::DrawTriangle(const Mesh& mesh, const MeshTriangle& triangle) {
    const MeshMaterial& material = mesh.materials[triangle.material];
    const float alpha = opacity_ * material.opacity;
    if (triangle.shading == MeshTriangle::Flat) UseFaceNormal(mesh, triangle);
    uint32_t outsideAll = ~0u;
    uint32_t outsideAny = 0;
    for (const int16_t index : triangle.vertex) {
        if (progress_[index] == Untouched) TransformVertex(index, mesh.vertices[index]);
        if (progress_[index] != triangle.material) {
            Light(vertices_[index], material, alpha);
            progress_[index] = triangle.material;
        }
        outsideAll &= vertices_[index].outside;
        outsideAny |= vertices_[index].outside;
    }
    if (outsideAll) return;
    const PolygonLook look{withoutTextures_ ? nullptr : material.texture, material.flags};
    if (outsideAny) return DrawClipped(triangle, look, alpha >= 1);
    ScreenVertex corners[3];
    for (int i = 0; i < 3; ++i) {
        const Vertex& vertex = vertices_[triangle.vertex[i]];
        corners[i] = {
            vertex.x, vertex.y, vertex.nearness, vertex.argb, triangle.corner[i].u, triangle.corner[i].v};
    }
    Send(corners, look, alpha >= 1);
}

void MeshPainter::TransformVertex(int index, const MeshVertex& source) {
    Vertex& vertex = vertices_[index];
    vertex.position = Rotate(PositionOf(source)) + position_;
    // The normal of a vertex is the middle between the smallest and the greatest normal of the adjacent
    // triangles, separately for x, y and z. It is zero if the triangles face in opposite directions.
    vertex.normal = Normalised(Rotate((normals_[index].least + normals_[index].greatest) / 2));
    vertex.outside = 0;
    for (size_t i = 0; i < frame_->ClippingPlanes().size(); ++i)
        vertex.outside |= uint32_t(!(frame_->ClippingPlanes()[i].Distance(vertex.position) >= 0)) << i;
    Project(vertex.position, vertex.x, vertex.y, vertex.nearness);
    progress_[index] = Unlit;
}

/// Gives all corners of a triangle the same normal, directed towards the eye, so that the triangle looks
/// flat. Their light must then be calculated again.
void MeshPainter::UseFaceNormal(const Mesh& mesh, const MeshTriangle& triangle) {
    for (const int16_t index : triangle.vertex)
        if (progress_[index] == Untouched) TransformVertex(index, mesh.vertices[index]);
    const auto& [a, b, c] = triangle.vertex;
    const Float4 middle = vertices_[b].position;
    const Float4 normal = Normalised(Cross(middle - vertices_[a].position, vertices_[c].position - middle));
    for (const int16_t index : triangle.vertex) {
        vertices_[index].normal = Dot(normal, middle) > 0 ? -normal : normal;
        progress_[index] = Unlit;
    }
}

void MeshPainter::Project(Float4 position, float& x, float& y, float& nearness) const {
    nearness = 1 / position[2];
    x = frame_->CentreX() + frame_->ProjectionScale() * position[0] * nearness;
    y = frame_->CentreY() - frame_->ProjectionScale() * position[1] * nearness;
}

void MeshPainter::Light(Vertex& vertex, const MeshMaterial& material, float alpha) const {
    constexpr float ambientLight = 0.25f;
    constexpr float strength = 1.1f;
    const Float4 diffuse = ColourOf(material.diffuse);
    const Float4 specular = ColourOf(material.specular);
    const bool isShiny = material.specular[0] != 0 || material.specular[1] != 0 || material.specular[2] != 0;
    Float4 colour = ambientLight * ColourOf(material.ambient);
    for (const Frame::Light& light : frame_->Lights()) {
        const float facing = Dot(vertex.normal, light.direction);
        if (facing > 0) colour += strength * facing * light.colour * diffuse;
        if (!isShiny) continue;
        const Float4 reflected = light.direction - 2 * facing * vertex.normal;
        const float shine = Dot(Normalised(vertex.position), reflected);
        if (shine > 0)
            colour += float(std::pow(double(shine), double(material.power))) * light.colour * specular;
    }
    colour[3] = alpha;
    vertex.colour = ComponentMaximum(ComponentMinimum(colour, InAllComponents(1)), Float4{});
    vertex.argb = ToArgb(vertex.colour);
}

void MeshPainter::DrawClipped(const MeshTriangle& triangle, const PolygonLook& look, bool isOpaque) {
    ClipCorner corners[MostCorners];
    size_t count = 3;
    for (size_t i = 0; i < count; ++i) {
        const Vertex& vertex = vertices_[triangle.vertex[i]];
        corners[i] = {vertex.position, vertex.colour,
                      Float4{triangle.corner[i].u, triangle.corner[i].v, 0, 0}};
    }
    for (const Frame::Plane& plane : frame_->ClippingPlanes()) {
        count = Clip(corners, count, plane);
        if (count < 3) return;
    }
    ScreenVertex finished[MostCorners];
    for (size_t i = 0; i < count; ++i) {
        ScreenVertex& vertex = finished[i];
        Project(corners[i].position, vertex.x, vertex.y, vertex.nearness);
        vertex.argb = ToArgb(corners[i].colour);
        vertex.u = corners[i].texture[0];
        vertex.v = corners[i].texture[1];
    }
    Send({finished, count}, look, isOpaque);
}

void MeshPainter::Send(std::span<const ScreenVertex> corners, const PolygonLook& look, bool isOpaque) {
    isOpaque ? target_->DrawPolygon(corners, look) : frame_->QueueTransparentPolygon(corners, look);
}

} // namespace ambrel
