#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <vector>

namespace fixture {

/// Creates files with 3D models from numbers in a given byte order, texts and nested chunks.
class ModelBytes : public std::string {
public:
    explicit ModelBytes(std::endian order = std::endian::little) : order_(order) {}

    template <typename T>
    ModelBytes& Add(T value) {
        char raw[sizeof(T)];
        std::memcpy(raw, &value, sizeof(T));
        if (order_ != std::endian::native) std::reverse(raw, raw + sizeof(T));
        append(raw, sizeof(T));
        return *this;
    }
    template <typename T>
    ModelBytes& Add(std::initializer_list<T> values) {
        for (const T value : values) Add<T>(value);
        return *this;
    }
    ModelBytes& Text(const std::string& text) {
        append(text).push_back('\0');
        return *this;
    }
    /// Adds a text that is padded to an even length, as in LightWave files.
    ModelBytes& Padded(const std::string& text) {
        Text(text);
        if (text.size() % 2 == 0) push_back('\0');
        return *this;
    }
    /// Adds a chunk of a LightWave file. `Size` is the type of its length, which has 16 bits inside other
    /// chunks.
    template <typename Size = uint32_t>
    ModelBytes& Chunk(const char* tag, const std::string& body) {
        append(tag);
        Add(static_cast<Size>(body.size()));
        append(body);
        return *this;
    }
    /// Adds a chunk of a 3D Studio file.
    ModelBytes& Chunk(uint16_t id, const std::string& body) {
        Add(id);
        Add(static_cast<uint32_t>(body.size() + 6));
        append(body);
        return *this;
    }

private:
    std::endian order_;
};

inline ModelBytes Big() {
    return ModelBytes(std::endian::big);
}

/// Returns a complete LightWave file.
inline std::string LightWave(const char* type, const std::string& chunks) {
    return Big().Chunk("FORM", type + chunks);
}
/// Returns a complete 3D Studio file with this editor section.
inline std::string ThreeDStudio(const std::string& editor) {
    return ModelBytes().Chunk(0x4D4D, ModelBytes().Chunk(2, std::string(4, '\3')).Chunk(0x3D3D, editor));
}

/// Returns a COB file. `order` is the byte order of its chunks: 'L' for little-endian, 'H' for big-endian.
inline std::string Cob(char order, const std::string& chunks) {
    return std::string("Geometry V00.01BLH             \n").replace(16, 1, 1, order).substr(0, 32) + chunks;
}
inline ModelBytes& AddCobChunk(ModelBytes& file, const char* tag, const std::string& body) {
    file.append(tag);
    return static_cast<ModelBytes&>(
        file.Add<uint16_t>({0, 4}).Add<uint32_t>({1, 0, uint32_t(body.size())}).append(body));
}

/// A slightly uneven sheet that consists of rows of squares. Its size can be chosen, e.g. to measure loading
/// times.
struct Sheet {
    int side = 10;

    template <typename Visit>
    void ForEachPoint(Visit&& visit) const {
        for (int y = 0; y <= side; ++y)
            for (int x = 0; x <= side; ++x) visit(float(x), float(y), float(x * y % 7) / 7);
    }
    /// Calls `visit` with the four corners of each square.
    template <typename Visit>
    void ForEachFace(Visit&& visit) const {
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                const int first = y * (side + 1) + x;
                visit(first, first + 1, first + side + 2, first + side + 1);
            }
    }

    std::string AsLightWave() const {
        ModelBytes points = Big();
        ModelBytes polygons = Big();
        ForEachPoint([&](float x, float y, float z) { points.Add({x, y, z}); });
        ForEachFace([&](int a, int b, int c, int d) {
            polygons.Add<uint16_t>({4, uint16_t(a), uint16_t(b), uint16_t(c), uint16_t(d), 1});
        });
        return LightWave(
            "LWOB", Big().Chunk("PNTS", points).Chunk("SRFS", Big().Padded("Sheet")).Chunk("POLS", polygons));
    }
    std::string AsLayeredLightWave() const {
        ModelBytes points = Big();
        ModelBytes polygons = Big();
        ModelBytes tags = Big();
        ForEachPoint([&](float x, float y, float z) { points.Add({x, y, z}); });
        polygons.append("FACE");
        tags.append("SURF");
        uint16_t number = 0;
        ForEachFace([&](int a, int b, int c, int d) {
            polygons.Add<uint16_t>({4, uint16_t(a), uint16_t(b), uint16_t(c), uint16_t(d)});
            tags.Add<uint16_t>({number++, 0});
        });
        return LightWave("LWO2", Big()
                                     .Chunk("TAGS", Big().Padded("Sheet"))
                                     .Chunk("PNTS", points)
                                     .Chunk("POLS", polygons)
                                     .Chunk("PTAG", tags)
                                     .Chunk("SURF", Big().Padded("Sheet").Padded("")));
    }
    std::string AsThreeDStudio() const {
        ModelBytes points;
        ModelBytes faces;
        points.Add(uint16_t((side + 1) * (side + 1)));
        faces.Add(uint16_t(side * side * 2));
        ForEachPoint([&](float x, float y, float z) { points.Add({x, y, z}); });
        ForEachFace([&](int a, int b, int c, int d) {
            faces.Add<uint16_t>(
                {uint16_t(a), uint16_t(b), uint16_t(c), 0, uint16_t(a), uint16_t(c), uint16_t(d), 0});
        });
        const std::string mesh = ModelBytes().Chunk(0x4110, points).Chunk(0x4120, faces);
        return ThreeDStudio(ModelBytes().Chunk(0x4000, ModelBytes().Text("Sheet").Chunk(0x4100, mesh)));
    }
    std::string AsCob() const {
        ModelBytes body;
        body.Add<uint16_t>({0, 0}).append(96, '\0');
        body.Add((side + 1) * (side + 1));
        ForEachPoint([&](float x, float y, float z) { body.Add({x, y, z}); });
        body.Add(0).Add(side * side);
        ForEachFace([&](int a, int b, int c, int d) {
            body.Add(uint8_t(0)).Add<uint16_t>({4, 0}).Add({a, 0, b, 0, c, 0, d, 0});
        });
        ModelBytes chunks;
        AddCobChunk(chunks, "PolH", body);
        AddCobChunk(chunks, "END ", "");
        return Cob('L', chunks);
    }
    std::string AsDxf() const {
        std::vector<std::string> points;
        ForEachPoint([&](float x, float y, float z) {
            points.push_back("\n" + std::to_string(x) + "\n2%\n" + std::to_string(y) + "\n3%\n" +
                             std::to_string(z) + "\n");
        });
        std::string file = "  0\nSECTION\n  2\nENTITIES\n";
        ForEachFace([&](int a, int b, int c, int d) {
            file += "  0\n3DFACE\n  8\n0\n";
            char corner = '0';
            for (const int point : {a, b, c, d}) {
                std::string text = points[point];
                std::replace(text.begin(), text.end(), '%', corner);
                file += " 1";
                file += corner++ + text;
            }
        });
        return file + "  0\nENDSEC\n  0\nEOF\n";
    }
};

} // namespace fixture
