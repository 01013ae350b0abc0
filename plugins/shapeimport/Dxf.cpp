#include "plugins/shapeimport/Formats.h"

#include <algorithm>
#include <charconv>
#include <string_view>

namespace ambrel {

namespace {

using Point = std::array<float, 3>;

/// The lines of a text file, without their ends.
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

/// The number that the text begins with, or 0.
template <typename Number>
Number NumberAtStart(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    if (text.starts_with('+')) text.remove_prefix(1);
    Number number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

void AddFace(MeshBuilder& mesh, const Point (&corners)[4]) {
    const int64_t first = mesh.VertexCount();
    const int count = corners[3] == corners[2] ? 3 : 4;
    for (int i = 0; i < count; ++i) mesh.AddVertex(corners[i][0], corners[i][1], corners[i][2]);
    mesh.AddTriangle({first, first + 1, first + 2}, {}, 0);
    if (count == 4) mesh.AddTriangle({first, first + 2, first + 3}, {}, 0);
}

} // namespace

/// A drawing is a row of pairs: a line with a code, and a line with the value that it announces.
void ReadDxf(std::span<const uint8_t> file, MeshBuilder& mesh) {
    constexpr int entityCode = 0;
    constexpr int firstCoordinateCode = 10; // tens: x, y, z; ones: the corner
    constexpr float scale = 0.1f;
    mesh.AddMaterial();
    Lines lines({reinterpret_cast<const char*>(file.data()), file.size()});
    Point corners[4]{};
    bool isFace = false;
    for (std::string_view codeLine, value; lines.Next(codeLine) && lines.Next(value);) {
        const int code = NumberAtStart<int>(codeLine);
        if (code == entityCode) {
            if (isFace) AddFace(mesh, corners);
            isFace = value == "3DFACE";
        } else if (isFace && code >= firstCoordinateCode) {
            const int axis = code / 10 - 1;
            const int corner = code % 10;
            if (axis < 3 && corner < 4) corners[corner][axis] = NumberAtStart<float>(value);
        }
    }
    mesh->Scale(scale);
}

} // namespace ambrel
