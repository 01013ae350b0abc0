/*
 * Turns a parsed LWO2 model into materials, vertices and triangles of a mesh. Builder adds the
 * surfaces first and the layers afterwards, because a polygon finds its material by surface name
 * in the table that AddSurface fills. The points of a layer go in before its polygons, whose point
 * numbers are shifted by the number of vertices already present. Mapping then calculates the
 * texture coordinates of the triangles just made.
 */
#include "plugins/shapeimport/LightWave.h"
#include "plugins/shapeimport/Lwo2Mapping.h"

#include <algorithm>
#include <map>

namespace ambrel {

namespace {

using namespace lwo2;

class Builder {
public:
    Builder(const Model& model, MeshBuilder& mesh) : model_(model), mesh_(mesh) {}

    void Build() {
        for (const Surface& surface : model_.surfaces) AddSurface(surface);
        // Without surfaces, AddPolygon uses material 0, and MeshBuilder::Finish would remove the
        // triangles if that material did not exist.
        if (model_.surfaces.empty()) mesh_.AddMaterial();
        for (const Layer& layer : model_.layers) AddLayer(layer);
    }

private:
    void AddSurface(const Surface& surface) {
        MeshMaterial material;
        std::ranges::copy(surface.colour, material.ambient);
        std::ranges::copy(surface.colour, material.diffuse);
        const Block* block = surface.blocks.empty() ? nullptr : &surface.blocks.front();
        if (block && block->wrapWidth == 0) material.flags |= MeshMaterial::ClampU;
        if (block && block->wrapHeight == 0) material.flags |= MeshMaterial::ClampV;
        const int number = mesh_.AddMaterial(material);
        byName_.emplace(surface.name, number);
        if (!block || !block->isImageMap) return;
        const auto clip = std::ranges::find(model_.clips, block->clip, &Clip::index);
        if (clip != model_.clips.end()) mesh_.SetTexture(number, clip->file);
    }

    void AddLayer(const Layer& layer) {
        const int firstVertex = mesh_.VertexCount();
        uint32_t number = 0;
        // The tag is the number of the point within its layer, which Mapping::ApplyVertexMaps uses
        // as the key into the vertex maps.
        for (const auto& [x, y, z] : layer.points) mesh_.AddVertex(x, y, z, number++);
        const Mapping mapping(layer, *mesh_);
        for (size_t i = 0; i < layer.polygons.size(); ++i) AddPolygon(layer, i, firstVertex, mapping);
    }

    void AddPolygon(const Layer& layer, size_t number, int firstVertex, const Mapping& mapping) {
        constexpr uint16_t bothSides = 3;
        const Polygon& polygon = layer.polygons[number];
        // A negative number becomes a huge size_t and fails the same comparison. The limit is the
        // layer's own point count, since a higher number could reach a copy made by BackOf.
        const auto isPoint = [&layer](int32_t point) {
            return static_cast<size_t>(point) < layer.points.size();
        };
        if (!std::ranges::all_of(polygon.points, isPoint)) return;
        std::vector<int32_t> corners = polygon.points;
        for (int32_t& corner : corners) corner += firstVertex;
        const auto named = byName_.find(polygon.surface);
        // An unknown surface name selects the last surface, so with three surfaces the result is
        // 2.
        const int last = std::max<int>(0, static_cast<int>(model_.surfaces.size()) - 1);
        const int material = named == byName_.end() ? last : named->second;
        const Surface* surface = model_.surfaces.empty() ? nullptr : &model_.surfaces[material];

        const size_t firstTriangle = mesh_->triangles.size();
        mesh_.AddPolygon(corners, material, static_cast<uint16_t>(number));
        if (surface && surface->sides == bothSides) {
            // The opposite order of corners makes the polygon face the other way: 0, 1, 2 becomes
            // copies of 2, 1, 0.
            std::ranges::reverse(corners);
            for (int32_t& corner : corners) corner = BackOf(corner);
            mesh_.AddPolygon(std::move(corners), material, static_cast<uint16_t>(number));
        }
        if (!surface || surface->blocks.empty()) return;
        for (size_t i = firstTriangle; i < mesh_->triangles.size(); ++i)
            mapping.Apply(surface->blocks.front(), mesh_->triangles[i]);
    }

    /// Returns a copy of the vertex for the back of a surface, because light falls on it from the other side.
    int32_t BackOf(int32_t vertex) {
        // The map is shared by the polygons, so a vertex gets at most one copy. The vertex count
        // is the number that the copy receives if it is added next.
        const auto [back, isNew] = backs_.emplace(vertex, mesh_.VertexCount());
        if (isNew) {
            const MeshVertex front = mesh_->vertices[vertex];
            // Pass a tag, so that the copy is not merged with the original vertex.
            mesh_.AddVertex(front.x, front.y, front.z, front.tag);
        }
        return back->second;
    }

    const Model& model_;
    MeshBuilder& mesh_;
    std::map<int32_t, int32_t> backs_;
    /// Index of the first surface with each name. The material of a surface has the same index.
    std::map<WString, int> byName_;
};

} // namespace

void ReadLwo2(ModelBytes in, MeshBuilder& mesh) {
    // The model is a temporary that Builder only refers to. It lives until the end of this
    // statement, so Build must be called within it.
    Builder(ReadModel(in), mesh).Build();
}

} // namespace ambrel
