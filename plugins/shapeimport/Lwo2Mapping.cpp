#include "plugins/shapeimport/Lwo2Mapping.h"

#include "engine/host/Geometry.h"
#include "plugins/shapeimport/LightWave.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace ambrel::lwo2 {

namespace {

enum Axis : uint16_t { X, Y, Z };

using Corner = MeshTriangle::Corner;

void Rotate(float& across, float& along, float angle) {
    if (angle == 0) return;
    const double reach = std::hypot(double(across), double(along));
    const double turned = std::atan2(double(along), double(across)) - angle;
    across = static_cast<float>(reach * std::cos(turned));
    along = static_cast<float>(reach * std::sin(turned));
}

Corner PlanarCorner(const Point& place, uint16_t axis) {
    const auto& [x, y, z] = place;
    if (axis == X) return {z + 0.5f, 0.5f - y, 1};
    if (axis == Y) return {x + 0.5f, 0.5f - z, 1};
    return {x + 0.5f, 0.5f - y, 1};
}

/// Returns the angle around an axis as a value from 0 to less than 1.
float Around(const Point& place, uint16_t axis) {
    const auto& [x, y, z] = place;
    const float part = axis == X   ? AngleAsFraction(y, z)
                       : axis == Y ? AngleAsFraction(x, z)
                                   : AngleAsFraction(y, x);
    const float u = 0.5f - part;
    return u == 1 ? 0 : u;
}

Corner CylindricalCorner(const Point& place, const Block& block) {
    const uint16_t axis = std::min<uint16_t>(block.axis, Z);
    return {Around(place, axis) * block.widthAmount, 0.5f - place[axis], 1};
}

Corner SphericalCorner(const Point& place, const Block& block) {
    const uint16_t axis = std::min<uint16_t>(block.axis, Z);
    const double reach = std::hypot(double(place[(axis + 1) % 3]), double(place[(axis + 2) % 3]));
    const auto fromPole = static_cast<float>(std::atan2(reach, double(place[axis])) / std::numbers::pi);
    return {Around(place, axis) * block.widthAmount, fromPole * block.heightAmount, 1};
}

/// Corrects the texture coordinates of triangles at the poles of a sphere. The angle of a pole is undefined,
/// so it becomes the mean of the angles at the other two corners.
void MendPoles(Corner (&corner)[3], float height) {
    for (int i = 0; i < 3; ++i)
        if (corner[i].v == 0 || corner[i].v > 0.99f * height)
            corner[i].u = (corner[(i + 1) % 3].u + corner[(i + 2) % 3].u) / 2;
}

/// Corrects the texture coordinates of a triangle that crosses the seam, where the right and left edge of the
/// picture meet. The coordinates then continue beyond the right edge. Otherwise, the triangle would show the
/// whole picture backwards.
void MendSeam(Corner (&corner)[3], float width) {
    const auto isLate = [width](const Corner& c) { return c.u > 0.75f * width; };
    if (std::ranges::none_of(corner, isLate)) return;
    for (Corner& c : corner)
        if (c.u < 0.25f * width) c.u += width;
}

const VertexMap* FindMap(const std::vector<VertexMap>& maps, const WString& name) {
    const auto isIt = [&name](const VertexMap& map) {
        return map.type == ModelTag("TXUV") && map.name == name;
    };
    const auto found = std::ranges::find_if(maps, isIt);
    return found == maps.end() ? nullptr : &*found;
}

} // namespace

void Mapping::Apply(const Block& block, MeshTriangle& triangle) const {
    if (!block.hasPlacement) return;
    if (block.projection == Projection::Uv) return ApplyVertexMaps(block, triangle);
    for (int i = 0; i < 3; ++i) {
        const Point place = PositionInTextureSpace(block, mesh_.vertices[triangle.vertex[i]]);
        Corner& corner = triangle.corner[i];
        switch (block.projection) {
        case Projection::Planar: corner = PlanarCorner(place, block.axis); break;
        case Projection::Cylindrical: corner = CylindricalCorner(place, block); break;
        case Projection::Spherical: corner = SphericalCorner(place, block); break;
        case Projection::Cubic: corner = CubeTextureCoordinates(triangle, place); break;
        default: break;
        }
    }
    if (block.projection == Projection::Spherical) MendPoles(triangle.corner, block.heightAmount);
    if (block.projection == Projection::Spherical || block.projection == Projection::Cylindrical)
        MendSeam(triangle.corner, block.widthAmount);
}

/// Transforms a vertex into the coordinate system of the picture.
Point Mapping::PositionInTextureSpace(const Block& block, const MeshVertex& vertex) const {
    Point place{vertex.x, vertex.y, vertex.z};
    if (block.centre)
        for (int i = 0; i < 3; ++i) place[i] -= (*block.centre)[i];
    if (block.rotation && block.projection == Projection::Planar) {
        const auto& [heading, pitch, bank] = *block.rotation;
        Rotate(place[X], place[Z], heading);
        Rotate(place[Y], place[Z], pitch);
        Rotate(place[X], place[Y], bank);
    }
    if (block.size)
        for (int i = 0; i < 3; ++i) place[i] = (*block.size)[i] != 0 ? place[i] / (*block.size)[i] : 0;
    return place;
}

/// Returns the texture coordinates of a corner if the picture is projected on all six sides of a cube. The
/// triangle shows the side that it faces.
Corner Mapping::CubeTextureCoordinates(const MeshTriangle& triangle, const Point& place) const {
    const MeshVertex& a = mesh_.vertices[triangle.vertex[0]];
    const MeshVertex& b = mesh_.vertices[triangle.vertex[1]];
    const MeshVertex& c = mesh_.vertices[triangle.vertex[2]];
    const Vector3 normal = Vector3{a.x - b.x, a.y - b.y, a.z - b.z}.Cross({c.x - b.x, c.y - b.y, c.z - b.z});
    const double nx = std::fabs(normal.x);
    const double ny = std::fabs(normal.y);
    const double nz = std::fabs(normal.z);
    const auto& [x, y, z] = place;
    if (nz > nx && nz > ny) return {normal.z < 0 ? 0.5f - x : x + 0.5f, 0.5f - y, 1};
    if (ny > nx && ny > nz) return {normal.y > 0 ? 0.5f - x : x + 0.5f, 0.5f - z, 1};
    return {normal.x > 0 ? 0.5f - z : z + 0.5f, 0.5f - y, 1};
}

void Mapping::ApplyVertexMaps(const Block& block, MeshTriangle& triangle) const {
    const VertexMap* ofPoints = FindMap(layer_.maps, block.vertexMap);
    const VertexMap* ofCorners = FindMap(layer_.discontinuousMaps, block.vertexMap);
    for (int i = 0; i < 3; ++i) {
        const uint32_t point = mesh_.vertices[triangle.vertex[i]].tag;
        const auto take = [&corner = triangle.corner[i]](const auto& entries, const auto& key) {
            const auto entry = entries.find(key);
            if (entry != entries.end()) corner = {entry->second[0], 1 - entry->second[1], 1};
        };
        if (ofPoints) take(ofPoints->points, point);
        if (ofCorners) take(ofCorners->corners, std::pair<uint32_t, uint32_t>(point, triangle.sourcePolygon));
    }
}

} // namespace ambrel::lwo2
