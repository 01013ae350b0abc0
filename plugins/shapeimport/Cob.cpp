#include "plugins/shapeimport/Formats.h"

namespace ambrel {

namespace {

constexpr size_t HeaderSize = 32;

std::endian ByteOrder(std::span<const uint8_t> file) {
    if (file.size() < HeaderSize || file[9] != 'V' || file[31] != '\n') throw ModelError("is no COB object");
    if (file[15] != 'B') throw ModelError("is a COB object in text form; only binary ones can be read");
    if (file[16] == 'L') return std::endian::little;
    if (file[16] == 'H') return std::endian::big;
    throw ModelError("has an unknown byte order");
}

/// Counts are signed: what is below zero stands for nothing.
template <typename Count>
int64_t ReadCount(ModelBytes& in, size_t leastBytesPerItem) {
    const int64_t count = std::max<int64_t>(0, in.Read<Count>());
    in.CheckCount(count, leastBytesPerItem);
    return count;
}

void ReadFace(ModelBytes& in, int firstVertex, MeshBuilder& mesh) {
    constexpr uint8_t hole = 8;
    constexpr size_t cornerSize = 8;
    const auto flags = in.Read<uint8_t>();
    const int64_t count = std::max<int64_t>(0, in.Read<int16_t>());
    if (!(flags & hole)) in.Skip(sizeof(uint16_t)); // material
    in.CheckCount(count, cornerSize);
    std::vector<int32_t> corners;
    bool isWhole = true;
    for (int64_t i = 0; i < count; ++i) {
        const auto vertex = in.Read<uint32_t>();
        in.Skip(sizeof(uint32_t)); // its place in a texture
        if (vertex < Mesh::MostVertices) corners.push_back(static_cast<int32_t>(vertex) + firstVertex);
        else isWhole = false;
    }
    if (!(flags & hole) && isWhole) mesh.AddPolygon(std::move(corners), 0);
}

void ReadPolygons(ModelBytes in, MeshBuilder& mesh) {
    constexpr size_t axesSize = 4 * 3 * sizeof(float);
    constexpr size_t placeSize = 3 * 4 * sizeof(float);
    in.Skip(sizeof(uint16_t)); // which of several equal names
    in.Skip(in.Read<uint16_t>());
    in.Skip(axesSize + placeSize);

    const int firstVertex = mesh.VertexCount();
    for (int64_t count = ReadCount<int32_t>(in, 3 * sizeof(float)); count > 0; --count) {
        float x, y, z;
        in.Read(x, y, z);
        mesh.AddVertex(x, y, -z);
    }
    constexpr size_t mappingSize = 2 * sizeof(float);
    in.Skip(ReadCount<int32_t>(in, mappingSize) * mappingSize);
    constexpr size_t leastFaceSize = 3;
    for (int64_t count = ReadCount<int32_t>(in, leastFaceSize); count > 0; --count)
        ReadFace(in, firstVertex, mesh);
}

} // namespace

void ReadCob(std::span<const uint8_t> file, MeshBuilder& mesh) {
    constexpr float scale = 1000;
    constexpr size_t unusedHeaderSize = 12; // versions, number, parent
    ModelBytes in(file, ByteOrder(file));
    in.Skip(HeaderSize);
    mesh.AddMaterial();
    for (;;) {
        const uint32_t tag = in.ReadTag();
        in.Skip(unusedHeaderSize);
        ModelBytes body = in.Take(in.Read<uint32_t>());
        if (tag == ModelTag("END ")) break;
        if (tag == ModelTag("PolH")) ReadPolygons(body, mesh);
    }
    mesh->Scale(scale);
}

} // namespace ambrel
