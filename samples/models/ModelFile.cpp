#include "samples/models/ModelFile.h"

#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <numbers>

namespace ambrel {

namespace {

/// A chunk of the file, which may contain other chunks. Numbers are stored with the highest byte first.
class Chunk {
public:
    template <typename... T>
    Chunk& Add(T... values) {
        (AddOne(values), ...);
        return *this;
    }
    Chunk& Letters(const char* letters) {
        bytes_ += letters;
        return *this;
    }
    /// Adds a text with a zero byte at the end, padded to an even length.
    Chunk& Name(const std::string& name) {
        bytes_ += name;
        bytes_.append(2 - name.size() % 2, '\0');
        return *this;
    }
    template <typename Size = uint16_t>
    Chunk& Put(const char* tag, const Chunk& body) {
        Letters(tag).Add(static_cast<Size>(body.bytes_.size()));
        bytes_ += body.bytes_;
        return *this;
    }
    const std::string& Bytes() const { return bytes_; }

private:
    template <typename T>
    void AddOne(T value) {
        char raw[sizeof(T)];
        std::memcpy(raw, &value, sizeof(T));
        for (size_t i = sizeof(T); i-- > 0;) bytes_ += raw[i];
    }

    std::string bytes_;
};

} // namespace

void ModelFile::StartSurface(const std::string& picture, Projection projection, double width) {
    Surface& surface = surfaces_.emplace_back();
    surface.picture = picture;
    surface.projection = projection;
    surface.width = static_cast<float>(width);
}

void ModelFile::StartSurface(const std::array<float, 3>& colour) {
    surfaces_.emplace_back().colour = colour;
}

uint16_t ModelFile::AddPointAroundAxis(double along, double reach, double angle) {
    points_.push_back({float(along), float(reach * std::cos(angle)), float(reach * std::sin(angle))});
    return static_cast<uint16_t>(points_.size() - 1);
}

void ModelFile::AddRotatedOutline(const std::vector<std::array<double, 2>>& outline, int steps) {
    const auto first = static_cast<uint16_t>(points_.size());
    const auto count = static_cast<uint16_t>(outline.size());
    for (int step = 0; step < steps; ++step)
        for (const auto& [along, reach] : outline)
            AddPointAroundAxis(along, reach, 2 * std::numbers::pi * step / steps);
    for (int step = 0; step < steps; ++step)
        for (uint16_t i = 0; i + 1 < count; ++i) {
            const auto here = static_cast<uint16_t>(first + step * count + i);
            const auto next = static_cast<uint16_t>(first + (step + 1) % steps * count + i);
            surfaces_.back().polygons.push_back({here, uint16_t(here + 1), uint16_t(next + 1), next});
        }
}

void ModelFile::AddFin(const std::vector<std::array<double, 2>>& outline, double angle) {
    std::vector<uint16_t>& polygon = surfaces_.back().polygons.emplace_back();
    for (const auto& [along, reach] : outline) polygon.push_back(AddPointAroundAxis(along, reach, angle));
    surfaces_.back().isThin = true;
}

void ModelFile::Save(const std::string& path) const {
    Chunk file, names, points, polygons, uses;
    file.Letters("LWO2");
    polygons.Letters("FACE");
    uses.Letters("SURF");
    for (const auto& [x, y, z] : points_) points.Add(x, y, z);
    uint16_t polygonNumber = 0;
    uint16_t number = 0;
    for (const Surface& surface : surfaces_) {
        names.Name(std::to_string(number));
        for (const std::vector<uint16_t>& corners : surface.polygons) {
            polygons.Add(static_cast<uint16_t>(corners.size()));
            for (const uint16_t corner : corners) polygons.Add(corner);
            uses.Add(polygonNumber++, number);
        }
        ++number;
    }
    file.Put<uint32_t>("TAGS", names).Put<uint32_t>("PNTS", points).Put<uint32_t>("POLS", polygons);
    file.Put<uint32_t>("PTAG", uses);

    number = 0;
    for (const Surface& surface : surfaces_) {
        constexpr uint16_t noEnvelope = 0;
        constexpr uint16_t bothSides = 3;
        Chunk body;
        body.Name(std::to_string(number)).Name("");
        body.Put("COLR", Chunk().Add(surface.colour[0], surface.colour[1], surface.colour[2], noEnvelope));
        if (surface.isThin) body.Put("SIDE", Chunk().Add(bothSides));
        if (!surface.picture.empty()) {
            const auto clip = static_cast<uint16_t>(number + 1);
            file.Put<uint32_t>("CLIP",
                               Chunk().Add(uint32_t{clip}).Put("STIL", Chunk().Name(surface.picture)));
            Chunk place;
            place.Put("SIZE", Chunk().Add(surface.width, surface.width, surface.width, noEnvelope));
            Chunk block;
            block.Put("IMAP", Chunk().Name("1")).Put("TMAP", place).Put("IMAG", Chunk().Add(clip));
            block.Put("PROJ", Chunk().Add(static_cast<uint16_t>(surface.projection)));
            constexpr uint16_t aroundX = 0;
            block.Put("AXIS", Chunk().Add(aroundX));
            body.Put("BLOK", block);
        }
        file.Put<uint32_t>("SURF", body);
        ++number;
    }
    std::ofstream(path, std::ios::binary) << Chunk().Put<uint32_t>("FORM", file).Bytes();
}

} // namespace ambrel
