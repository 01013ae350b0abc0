#pragma once

#include "plugins/shapeimport/ModelBytes.h"

#include <array>
#include <map>
#include <optional>
#include <vector>

namespace ambrel::lwo2 {

using Point = std::array<float, 3>;

/// Texture coordinates of points.
struct VertexMap {
    uint32_t type = 0;
    WString name;
    std::map<uint32_t, std::array<float, 2>> points;
    /// Texture coordinates that apply to a point in only one polygon. The key consists of the numbers of the
    /// point and the polygon.
    std::map<std::pair<uint32_t, uint32_t>, std::array<float, 2>> corners;
};

struct Polygon {
    std::vector<int32_t> points;
    WString surface;
};

struct Layer {
    std::vector<Point> points;
    std::vector<Polygon> polygons;
    std::vector<VertexMap> maps;
    std::vector<VertexMap> discontinuousMaps;
};

enum class Projection : uint16_t { Planar, Cylindrical, Spherical, Cubic, Front, Uv };

/// A picture on a surface.
struct Block {
    bool isImageMap = false;
    bool hasPlacement = false;
    std::optional<Point> centre;
    std::optional<Point> size;
    std::optional<Point> rotation; ///< heading, pitch and bank
    Projection projection = Projection::Planar;
    uint16_t axis = 0;
    uint32_t clip = 0;
    uint16_t wrapWidth = 1; ///< 0: the picture is not repeated
    uint16_t wrapHeight = 1;
    float widthAmount = 1;
    float heightAmount = 1;
    WString vertexMap;
};

struct Surface {
    WString name;
    float colour[3] = {1, 1, 1};
    uint16_t sides = 1; ///< 1: only the front is visible; 3: both sides are
    std::vector<Block> blocks;
};

struct Clip {
    uint32_t index = 0;
    WString file;
};

/// The contents of a file before they are converted to a mesh.
struct Model {
    std::vector<Layer> layers;
    std::vector<Surface> surfaces;
    std::vector<Clip> clips;
};

Model ReadModel(ModelBytes in);

} // namespace ambrel::lwo2
