#include "plugins/shapeimport/Formats.h"

#include <algorithm>
#include <charconv>
#include <string_view>

namespace ambrel {

namespace {

using Point = std::array<double, 3>;
using Face = std::array<Point, 4>;

/// Splits a text file into lines.
class Lines {
public:
    explicit Lines(std::string_view text) : rest_(text) {}
    bool Next(std::string_view& line) {
        if (rest_.empty()) return false;
        const size_t end = rest_.find('\n');
        line = rest_.substr(0, end);
        rest_.remove_prefix(end == rest_.npos ? rest_.size() : end + 1);
        if (line.ends_with('\r')) line.remove_suffix(1);
        return true;
    }

private:
    std::string_view rest_;
};

/// Returns the number at the start of the text, or 0.
template <typename Number>
Number NumberAtStart(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    if (text.starts_with('+')) text.remove_prefix(1);
    Number number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

/// Returns a point that becomes the origin of the model. Drawings of buildings often use geographic
/// coordinates, which are too large for the precision of floats.
Point FarPlace(const std::vector<Face>& faces) {
    if (faces.empty()) return {};
    Point least = faces[0][0], most = faces[0][0];
    for (const Face& face : faces)
        for (const Point& corner : face)
            for (int axis = 0; axis < 3; ++axis) {
                least[axis] = std::min(least[axis], corner[axis]);
                most[axis] = std::max(most[axis], corner[axis]);
            }
    double size = 0;
    for (int axis = 0; axis < 3; ++axis) size = std::max(size, most[axis] - least[axis]);
    constexpr double far = 10;
    Point place{};
    for (int axis = 0; axis < 3; ++axis)
        if (std::max(least[axis], -most[axis]) > far * size) place[axis] = faces[0][0][axis];
    return place;
}

/// Adds a face to the model and reverses its z axis. In drawings, the height points towards the viewer, in
/// models away from the viewer.
void AddFace(MeshBuilder& mesh, const Face& corners, const Point& place) {
    const int64_t first = mesh.VertexCount();
    const int count = corners[3] == corners[2] ? 3 : 4;
    for (int i = 0; i < count; ++i)
        mesh.AddVertex(static_cast<float>(corners[i][0] - place[0]),
                       static_cast<float>(corners[i][1] - place[1]),
                       static_cast<float>(place[2] - corners[i][2]));
    mesh.AddTriangle({first + 2, first + 1, first}, {}, 0, MeshTriangle::Flat);
    if (count == 4) mesh.AddTriangle({first + 3, first + 2, first}, {}, 0, MeshTriangle::Flat);
}

} // namespace

/// Reads a drawing. The file consists of pairs of lines: a code, and the value that it describes.
void ReadDxf(std::span<const uint8_t> file, MeshBuilder& mesh) {
    constexpr int entityCode = 0;
    // Codes from 10 to 13 mean the x coordinates of the four corners, 20 to 23 the y and 30 to 33 the z
    // coordinates.
    constexpr int firstCoordinateCode = 10;
    constexpr float scale = 0.1f;
    // Drawings do not define the outer side of a face.
    mesh.AddMaterial({.flags = MeshMaterial::TwoSided});
    Lines lines({reinterpret_cast<const char*>(file.data()), file.size()});
    std::vector<Face> faces;
    Face corners{};
    bool isFace = false;
    for (std::string_view codeLine, value; lines.Next(codeLine) && lines.Next(value);) {
        const int code = NumberAtStart<int>(codeLine);
        if (code == entityCode) {
            if (isFace) faces.push_back(corners);
            isFace = value == "3DFACE";
        } else if (isFace && code >= firstCoordinateCode) {
            const int axis = code / 10 - 1;
            const int corner = code % 10;
            if (axis < 3 && corner < 4) corners[corner][axis] = NumberAtStart<double>(value);
        }
    }
    const Point place = FarPlace(faces);
    for (const Face& face : faces) AddFace(mesh, face, place);
    mesh->Scale(scale);
}

} // namespace ambrel
