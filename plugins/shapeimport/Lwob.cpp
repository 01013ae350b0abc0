/*
 * Reads LWOB chunks straight into the mesh, without a model in between. Reader::Read adds points
 * as vertices, polygons as faces and one material for each listed surface name. ReadSurface then
 * looks up a name to fill in its material. LayOn works on the triangles already in the mesh, so a
 * picture is laid only on polygons read before its surface chunk, and the name must have been
 * listed earlier too.
 */
#include "plugins/shapeimport/LightWave.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

enum class Projection { None, Planar, Cylindrical, Spherical };

/// Describes how a picture is projected on the surfaces of a material.
struct ImageMap {
    Projection projection = Projection::None;
    uint16_t flags = 0;
    float centre[3] = {0, 0, 0};
    // Zero means that the picture has no extent on this axis. LayOn then avoids the division.
    float size[3] = {0, 0, 0};
    WString file;
};

/// The model's axes for projecting a picture: 0 for x, 1 for y, 2 for z. A flat picture lies in the plane of
/// `u` and `v`. A cylindrical picture is wrapped around the axis `around`.
struct Axes {
    int u, v, around;
};

Axes AxesOf(const ImageMap& map) {
    constexpr uint16_t alongX = 1;
    constexpr uint16_t alongY = 2;
    // The x flag wins if both are set: flags 3 gives the same axes as 1. Without either flag, the
    // axis is z.
    if (map.flags & alongX) return {2, 1, 0};
    if (map.flags & alongY) return {0, 2, 1};
    return {0, 1, 2};
}

class Reader {
public:
    explicit Reader(MeshBuilder& mesh) : mesh_(mesh) {}

    void Read(ModelBytes in) {
        while (!in.IsAtEnd()) {
            const uint32_t tag = in.ReadTag();
            ModelBytes body = in.Take(in.Read<uint32_t>());
            switch (tag) {
            case ModelTag("PNTS"): ReadPoints(body); break;
            case ModelTag("POLS"): ReadPolygons(body); break;
            case ModelTag("SRFS"):
                while (!body.IsAtEnd()) {
                    surfaces_.push_back(body.ReadPaddedText());
                    mesh_.AddMaterial();
                }
                break;
            case ModelTag("SURF"): ReadSurface(body); break;
            default: break;
            }
        }
    }

private:
    void ReadPoints(ModelBytes in) {
        constexpr size_t pointSize = 3 * sizeof(float);
        while (in.RemainingBytes() >= pointSize) {
            float x, y, z;
            in.Read(x, y, z);
            mesh_.AddVertex(x, y, z);
        }
    }

    void ReadPolygons(ModelBytes in) {
        while (!in.IsAtEnd()) {
            const auto count = in.Read<uint16_t>();
            // Checked before the loop, so that a false count fails before corners are collected.
            in.ThrowIfTooFewBytes(count, sizeof(uint16_t));
            std::vector<int32_t> corners;
            for (int i = 0; i < count; ++i) corners.push_back(in.Read<uint16_t>());
            // Surface numbers start at 1, and the sign is only a marker: 1 selects material 0, and
            // -3 selects material 2.
            const int surface = in.Read<int16_t>();
            // A negative surface number means that detail polygons follow. They are read like normal ones.
            if (surface < 0) in.Skip(sizeof(uint16_t));
            // A polygon with surface 0 is dropped only now, since its corners had to be read to
            // reach the next polygon.
            if (surface != 0) mesh_.AddPolygon(std::move(corners), std::abs(surface) - 1);
        }
    }

    void ReadSurface(ModelBytes in) {
        const auto found = std::ranges::find(surfaces_, in.ReadPaddedText());
        if (found == surfaces_.end()) return;
        const int number = static_cast<int>(found - surfaces_.begin());
        ImageMap map;
        // True while the parts belong to a colour texture. Parts of other textures can have the
        // same tags, so in the sequence CTEX, TIMG, BTEX, TIMG only the first TIMG reaches the
        // map.
        bool isColourTexture = false;
        while (!in.IsAtEnd()) {
            const uint32_t tag = in.ReadTag();
            ModelBytes body = in.Take(in.Read<uint16_t>());
            switch (tag) {
            case ModelTag("COLR"):
                for (float& channel : mesh_->materials[number].diffuse)
                    channel = static_cast<float>(body.Read<uint8_t>()) / 255;
                break;
            case ModelTag("CTEX"): isColourTexture = ReadProjection(body, map); break;
            case ModelTag("BTEX"):
            case ModelTag("DTEX"):
            case ModelTag("LTEX"):
            case ModelTag("RTEX"):
            case ModelTag("STEX"):
            case ModelTag("TTEX"): isColourTexture = false; break;
            default:
                if (isColourTexture) ReadTextureValue(tag, body, map);
                break;
            }
        }
        // This waits until the whole chunk has been read, because the parts can come in different
        // orders. SetTexture is last in the condition, since it releases the old texture and loads
        // a file.
        if (map.projection != Projection::None && !map.file.IsEmpty() && mesh_.SetTexture(number, map.file))
            LayOn(map, number);
    }

    static bool ReadProjection(ModelBytes& in, ImageMap& map) {
        static constexpr struct {
            const char16_t* name;
            Projection projection;
        } projections[] = {
            {u"planar image map", Projection::Planar},
            {u"cylindrical image map", Projection::Cylindrical},
            {u"spherical image map", Projection::Spherical},
        };
        // Lower case makes the comparison ignore case. An unknown name leaves the map unchanged,
        // and the result false makes ReadSurface ignore the values that follow.
        const WString name = in.ReadPaddedText().Lowered();
        const auto found =
            std::ranges::find_if(projections, [&](const auto& known) { return name == known.name; });
        if (found == std::end(projections)) return false;
        map.projection = found->projection;
        return true;
    }

    static void ReadTextureValue(uint32_t tag, ModelBytes& in, ImageMap& map) {
        switch (tag) {
        case ModelTag("TFLG"): map.flags = in.Read<uint16_t>(); break;
        case ModelTag("TCTR"): in.Read(map.centre[0], map.centre[1], map.centre[2]); break;
        case ModelTag("TSIZ"): in.Read(map.size[0], map.size[1], map.size[2]); break;
        case ModelTag("TIMG"): map.file = in.ReadPaddedText(); break;
        default: break;
        }
    }

    void LayOn(const ImageMap& map, int material) {
        if (map.projection == Projection::Spherical) return;
        const Axes axes = AxesOf(map);
        for (MeshTriangle& triangle : mesh_->triangles) {
            if (triangle.material != material) continue;
            // Starts again at 0 for each triangle. After that, each corner follows the one before
            // it.
            float previous = 0;
            for (int i = 0; i < 3; ++i) {
                const MeshVertex& vertex = mesh_->vertices[triangle.vertex[i]];
                const float place[3] = {vertex.x, vertex.y, vertex.z};
                const auto along = [&](int axis) {
                    // Measures from the centre in units of the picture's size. With centre 1 and
                    // size 4, place 3 gives 0.5 and thus a planar u of 1, while place -1 gives
                    // -0.5 and thus 0.
                    return map.size[axis] != 0 ? (place[axis] - map.centre[axis]) / map.size[axis] : 0;
                };
                MeshTriangle::Corner& corner = triangle.corner[i];
                if (map.projection == Projection::Planar) {
                    corner = {along(axes.u) + 0.5f, 0.5f - along(axes.v), 1};
                } else {
                    previous = Around(axes.around, AngleAsFraction(place[axes.u], place[axes.v]), previous);
                    corner = {previous, 0.5f - along(axes.around), std::hypot(place[axes.u], place[axes.v])};
                }
            }
        }
    }

    /// Returns a texture coordinate for an angle. Whole turns make no difference for an angle, so several
    /// coordinates are possible. Uses the one nearest to the previous corner. Otherwise, a triangle could
    /// show the whole picture backwards.
    static float Around(int axis, float part, float previous) {
        // With axis 2 and a previous value of 0.45, a part of 0.05 gives 0.55, which first becomes
        // -0.45. That is 0.9 away, so 1 is added again and the result is 0.55.
        float u = axis == 0 ? 0.5f - part : axis == 1 ? -part : part + 0.5f;
        if (u > 0.5f) u -= 1;
        if (u - previous > 0.5f) u -= 1;
        if (u - previous < -0.5f) u += 1;
        return u;
    }

    MeshBuilder& mesh_;
    std::vector<WString> surfaces_; ///< names of the surfaces; the index is also the number of the material
};

} // namespace

void ReadLwob(ModelBytes in, MeshBuilder& mesh) {
    Reader(mesh).Read(in);
}

} // namespace ambrel
