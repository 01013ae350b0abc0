#include "plugins/shapeimport/Formats.h"

#include <algorithm>
#include <optional>

namespace ambrel {

namespace {

enum Chunk : uint16_t {
    Main = 0x4D4D,
    Editor = 0x3D3D,
    Material = 0xAFFF,
    MaterialName = 0xA000,
    Ambient = 0xA010,
    Diffuse = 0xA020,
    Specular = 0xA030,
    Shininess = 0xA040,
    ShineStrength = 0xA041,
    Transparency = 0xA050,
    TwoSided = 0xA081,
    TextureMap = 0xA200,
    MapFile = 0xA300,
    ColourFloats = 0x0010,
    Colour24 = 0x0011,
    Percentage = 0x0030,
    PercentageFloat = 0x0031,
    Object = 0x4000,
    Triangles = 0x4100,
    Points = 0x4110,
    Faces = 0x4120,
    FaceMaterial = 0x4130,
    Mapping = 0x4140,
    LocalAxes = 0x4160,
};

struct ChunkBody {
    uint16_t id;
    ModelBytes body;
};

/// Returns the next chunk. Returns nothing at the end, or if the id of the chunk is 0.
std::optional<ChunkBody> NextChunk(ModelBytes& in) {
    constexpr uint32_t headerSize = 6;
    if (in.IsAtEnd()) return {};
    const auto id = in.Read<uint16_t>();
    if (id == 0) return {};
    const auto size = in.Read<uint32_t>();
    if (size < headerSize) throw ModelError("has a part that is smaller than its own head");
    return ChunkBody{id, in.Take(size - headerSize)};
}

/// Returns the contents of the first chunk with this id.
std::optional<ModelBytes> FindChunk(ModelBytes in, uint16_t id) {
    while (auto chunk = NextChunk(in))
        if (chunk->id == id) return chunk->body;
    return {};
}

class Reader {
public:
    explicit Reader(MeshBuilder& mesh) : mesh_(mesh) { AddMaterial(); }

    void ReadEditor(ModelBytes in) {
        while (auto chunk = NextChunk(in)) {
            if (chunk->id == Material) {
                ReadMaterial(chunk->body);
            } else if (chunk->id == Object) {
                chunk->body.ReadText();
                while (auto part = NextChunk(chunk->body))
                    if (part->id == Triangles) ReadTriangles(part->body);
            }
        }
        if (!origin_) return;
        // Move all vertices, so that the origin of the first object becomes the origin of the model.
        for (MeshVertex& vertex : mesh_->vertices) {
            vertex.x -= origin_->x;
            vertex.y -= origin_->height;
            vertex.z -= origin_->y;
        }
    }

private:
    void AddMaterial() {
        material_ = mesh_.AddMaterial();
        names_.emplace_back();
    }

    static void ReadColour(const ModelBytes& in, float (&colour)[3]) {
        if (auto bytes = FindChunk(in, Colour24)) {
            for (float& channel : colour) channel = static_cast<float>(bytes->Read<uint8_t>()) / 255;
        } else if (auto floats = FindChunk(in, ColourFloats)) {
            floats->Read(colour[0], colour[1], colour[2]);
        }
    }
    static std::optional<float> ReadPercentage(const ModelBytes& in) {
        if (auto bytes = FindChunk(in, Percentage)) return bytes->Read<int16_t>();
        auto bytes = FindChunk(in, PercentageFloat);
        if (!bytes) return {};
        // Some programs write a fraction from 0 to 1 instead of a percentage.
        const auto value = bytes->Read<float>();
        return value <= 1 ? value * 100 : value;
    }

    void ReadMaterial(ModelBytes in) {
        AddMaterial();
        while (auto chunk = NextChunk(in)) {
            MeshMaterial& material = mesh_->materials[material_];
            ModelBytes& body = chunk->body;
            switch (chunk->id) {
            case MaterialName: names_[material_] = body.ReadText(); break;
            case Ambient: ReadColour(body, material.ambient); break;
            case Diffuse: ReadColour(body, material.diffuse); break;
            case Specular: ReadColour(body, material.specular); break;
            case Shininess: material.power = ReadPercentage(body).value_or(material.power); break;
            case ShineStrength:
                if (const auto percentage = ReadPercentage(body))
                    for (float& channel : material.specular) channel *= *percentage * 0.01f;
                break;
            case Transparency:
                if (const auto percentage = ReadPercentage(body))
                    material.opacity = (100 - *percentage) / 100;
                break;
            case TwoSided: material.flags |= MeshMaterial::TwoSided; break;
            case TextureMap:
                if (auto file = FindChunk(body, MapFile)) mesh_.SetTexture(material_, file->ReadText());
                break;
            default: break;
            }
        }
    }

    void ReadTriangles(ModelBytes in) {
        const int firstVertex = mesh_.VertexCount();
        mapping_.clear();
        faces_.clear();
        while (auto chunk = NextChunk(in)) {
            switch (chunk->id) {
            case Points: ReadPoints(chunk->body); break;
            case Mapping: ReadMapping(chunk->body); break;
            case LocalAxes: ReadOrigin(chunk->body); break;
            case Faces: ReadFaces(chunk->body, firstVertex); break;
            default: break;
            }
        }
    }

    /// Reads the vertices of an object. The height is the third coordinate in the file, but the second one in
    /// the mesh.
    void ReadPoints(ModelBytes in) {
        for (int count = in.Read<uint16_t>(); count > 0; --count) {
            float x, y, height;
            in.Read(x, y, height);
            mesh_.AddVertex(x, height, y);
        }
    }

    void ReadMapping(ModelBytes in) {
        for (int count = in.Read<uint16_t>(); count > 0; --count) {
            float u, v;
            in.Read(u, v);
            mapping_.push_back({u, 1 - v, 1});
        }
    }

    void ReadOrigin(ModelBytes in) {
        if (origin_) return;
        constexpr size_t directionsSize = 9 * sizeof(float);
        in.Skip(directionsSize);
        Origin& origin = origin_.emplace();
        in.Read(origin.x, origin.y, origin.height);
    }

    void ReadFaces(ModelBytes in, int firstVertex) {
        const auto mapping = [this](uint16_t vertex) {
            return vertex < mapping_.size() ? mapping_[vertex] : MeshTriangle::Corner();
        };
        for (int count = in.Read<uint16_t>(); count > 0; --count) {
            uint16_t a, b, c, flags;
            in.Read(a, b, c, flags);
            const bool isAdded = mesh_.AddTriangle({firstVertex + c, firstVertex + b, firstVertex + a},
                                                   {mapping(c), mapping(b), mapping(a)}, material_);
            faces_.push_back(isAdded ? static_cast<int>(mesh_->triangles.size()) - 1 : Missing);
        }
        while (auto chunk = NextChunk(in))
            if (chunk->id == FaceMaterial) AssignMaterial(chunk->body);
    }

    void AssignMaterial(ModelBytes in) {
        const WString name = in.ReadText();
        const auto found = std::ranges::find(names_, name);
        if (name.IsEmpty() || found == names_.end()) return;
        for (int count = in.Read<uint16_t>(); count > 0; --count) {
            const auto face = in.Read<uint16_t>();
            if (face < faces_.size() && faces_[face] != Missing)
                mesh_->triangles[faces_[face]].material = static_cast<int16_t>(found - names_.begin());
        }
    }

    struct Origin {
        float x, y, height;
    };
    static constexpr int Missing = -1;

    MeshBuilder& mesh_;
    std::optional<Origin> origin_; ///< origin of the first object
    int material_ = 0;             ///< number of the material that was read last
    std::vector<WString> names_;   ///< names of the materials
    // The following members belong to the object that is being read.
    std::vector<MeshTriangle::Corner> mapping_;
    std::vector<int> faces_; ///< triangles of the object, as indices in the mesh
};

} // namespace

void Read3DStudio(std::span<const uint8_t> file, MeshBuilder& mesh) {
    ModelBytes in(file, std::endian::little);
    if (in.RemainingBytes() < 2 || in.Read<uint16_t>() != Main) throw ModelError("is no 3D Studio mesh");
    in.Skip(sizeof(uint32_t)); // skip the file size, which some programs write incorrectly
    const std::optional<ModelBytes> editor = FindChunk(in, Editor);
    if (!editor) throw ModelError("holds no objects");
    Reader(mesh).ReadEditor(*editor);
}

} // namespace ambrel
