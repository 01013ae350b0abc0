#include "plugins/shapeimport/Formats.h"

#include <cmath>
#include <optional>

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

/// Reads a signed number of items. Negative numbers count as 0.
template <typename Count>
int64_t ReadCount(ModelBytes& in, size_t leastBytesPerItem) {
    const int64_t count = std::max<int64_t>(0, in.Read<Count>());
    in.ThrowIfTooFewBytes(count, leastBytesPerItem);
    return count;
}

void ReadFace(ModelBytes& in, int firstVertex, MeshBuilder& mesh) {
    constexpr uint8_t hole = 8;
    constexpr size_t cornerSize = 8;
    const auto flags = in.Read<uint8_t>();
    const int64_t count = std::max<int64_t>(0, in.Read<int16_t>());
    if (!(flags & hole)) in.Skip(sizeof(uint16_t)); // skip the material
    in.ThrowIfTooFewBytes(count, cornerSize);
    std::vector<int32_t> corners;
    bool isWhole = true;
    for (int64_t i = 0; i < count; ++i) {
        const auto vertex = in.Read<uint32_t>();
        in.Skip(sizeof(uint32_t)); // skip the texture coordinates
        if (vertex < Mesh::MostVertices)
            corners.push_back(static_cast<int32_t>(vertex) + firstVertex);
        else
            isWhole = false;
    }
    if (!(flags & hole) && isWhole) mesh.AddPolygon(std::move(corners), 0);
}

/// Rotation, scale and position of an object as a matrix.
struct Placement {
    double row[3][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};

    double Determinant() const {
        double sum = 0;
        for (int i = 0; i < 3; ++i) sum += row[0][i] * Minor(0, i);
        return sum;
    }
    /// Returns the inverse of the matrix. Its determinant must not be 0.
    Placement Inverse() const {
        Placement inverse;
        const double determinant = Determinant();
        for (int i = 0; i < 3; ++i) {
            for (int j = 0; j < 3; ++j) inverse.row[i][j] = Minor(j, i) / determinant;
            inverse.row[i][3] = 0;
            for (int j = 0; j < 3; ++j) inverse.row[i][3] -= inverse.row[i][j] * row[j][3];
        }
        return inverse;
    }
    /// Combines two placements into one that applies `first`, and then this placement.
    Placement operator*(const Placement& first) const {
        Placement both;
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 4; ++j) {
                both.row[i][j] = j == 3 ? row[i][3] : 0;
                for (int k = 0; k < 3; ++k) both.row[i][j] += row[i][k] * first.row[k][j];
            }
        return both;
    }
    float Place(int axis, float x, float y, float z) const {
        return static_cast<float>(row[axis][0] * x + row[axis][1] * y + row[axis][2] * z + row[axis][3]);
    }

private:
    /// Returns the cofactor of an element of the matrix, which is needed for its inverse.
    double Minor(int i, int j) const {
        const auto& a = row[(i + 1) % 3];
        const auto& b = row[(i + 2) % 3];
        return a[(j + 1) % 3] * b[(j + 2) % 3] - a[(j + 2) % 3] * b[(j + 1) % 3];
    }
};

Placement ReadPlacement(ModelBytes& in) {
    Placement placement;
    for (auto& row : placement.row)
        for (double& value : row) value = in.Read<float>();
    const double determinant = placement.Determinant();
    return determinant != 0 && std::isfinite(determinant) ? placement : Placement();
}

/// Reads an object. `origin` is the placement of the first object in the file. All other objects are placed
/// relative to it.
void ReadPolygons(ModelBytes in, MeshBuilder& mesh, std::optional<Placement>& origin) {
    constexpr size_t axesSize = 4 * 3 * sizeof(float);
    in.Skip(sizeof(uint16_t)); // skip a number that distinguishes objects with equal names
    in.Skip(in.Read<uint16_t>());
    in.Skip(axesSize);
    const Placement own = ReadPlacement(in);
    const Placement placement = origin ? origin->Inverse() * own : Placement();
    if (!origin) origin = own;

    const int firstVertex = mesh.VertexCount();
    for (int64_t count = ReadCount<int32_t>(in, 3 * sizeof(float)); count > 0; --count) {
        float x, y, z;
        in.Read(x, y, z);
        mesh.AddVertex(placement.Place(0, x, y, z), placement.Place(1, x, y, z),
                       -placement.Place(2, x, y, z));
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
    constexpr size_t unusedHeaderSize = 12; // bytes for versions, number and parent of the object
    ModelBytes in(file, ByteOrder(file));
    in.Skip(HeaderSize);
    mesh.AddMaterial();
    std::optional<Placement> origin;
    for (;;) {
        const uint32_t tag = in.ReadTag();
        in.Skip(unusedHeaderSize);
        ModelBytes body = in.Take(in.Read<uint32_t>());
        if (tag == ModelTag("END ")) break;
        if (tag == ModelTag("PolH")) ReadPolygons(body, mesh, origin);
    }
    mesh->Scale(scale);
}

} // namespace ambrel
