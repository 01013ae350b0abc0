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

    /// Starts a surface to which the following polygons belong. `width` is the part of the model that the
    /// picture covers.
    void StartSurface(const std::string& picture, Projection projection, double width);
    void StartSurface(const std::array<float, 3>& colour);

    /// Rotates an outline around the axis. Each point consists of its position on the axis and its distance
    /// from it. If the outline runs down the axis, the surface faces outwards.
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
