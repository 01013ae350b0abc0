#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace ambrel {

/// A model that stands around the x axis, to be saved as a LightWave object.
class ModelFile {
public:
    /// How a picture lies on a surface.
    enum class Projection : uint16_t { Planar, Cylindrical, Spherical };

    /// What is added next belongs to this surface. `width` is the part of the model that the picture covers.
    void StartSurface(const std::string& picture, Projection projection, double width);
    void StartSurface(const std::array<float, 3>& colour);

    /// Turns an outline around the axis; each point is its place on the axis and its distance from it. One
    /// that runs down the axis looks outwards.
    void AddTurned(const std::vector<std::array<double, 2>>& outline, int steps);
    /// A thin plate that stands out from the axis, at an angle around it.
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

    uint16_t AddPoint(double along, double reach, double angle);

    std::vector<std::array<float, 3>> points_;
    std::vector<Surface> surfaces_;
};

} // namespace ambrel
