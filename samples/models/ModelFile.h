#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace ambrel {

/// Builds a model around the x axis and saves it as a LightWave object.
class ModelFile {
public:
    /// How a picture is projected on a surface.
    enum class Projection : uint16_t { Planar, Cylindrical, Spherical };

    /// Starts a surface. All polygons added afterwards belong to it. `width` is the length that the picture
    /// covers on the model, in units of the model.
    void StartSurface(const std::string& picture, Projection projection, double width);
    void StartSurface(const std::array<float, 3>& colour);

    /// Adds the surface that results from rotating an outline around the x axis. Each point consists of its x
    /// coordinate and its distance from the axis. The surface faces outwards if x decreases from point to
    /// point.
    void AddRotatedOutline(const std::vector<std::array<double, 2>>& outline, int steps);
    /// Adds a thin plate that points away from the axis at the given angle.
    void AddFin(const std::vector<std::array<double, 2>>& outline, double angle);

    void Save(const std::string& path) const;

private:
    struct Surface {
        std::string picture;
        Projection projection = Projection::Planar;
        float width = 1;
        std::array<float, 3> colour{1, 1, 1};
        bool isThin = false;
        std::vector<std::vector<uint16_t>> polygons;
    };

    uint16_t AddPointAroundAxis(double along, double reach, double angle);

    std::vector<std::array<float, 3>> points_;
    std::vector<Surface> surfaces_;
};

} // namespace ambrel
