#include "engine/display/Bitmap.h"
#include "tools/makegfx/Makers.h"
#include "tools/makegfx/Noise.h"

#include <algorithm>
#include <numbers>
#include <stdexcept>
#include <vector>

namespace {

constexpr int Width = 800, Height = 600;
constexpr double Pi = std::numbers::pi;

/// Returns the value of a repeating pattern at the position `at`. The value falls slowly from 1 to 0 and
/// quickly rises again, so that there is no sharp edge.
double Slat(double at, double fall = 0.88) {
    const double part = at - std::floor(at);
    return part < fall ? 1 - part / fall : (part - fall) / (1 - fall);
}

double Clouds(double x, double y) {
    double sum = 0, size = 180;
    for (uint32_t seed = 1; seed < 6; ++seed, size /= 2) sum += size * Noise(x / size, y / size, seed);
    return sum;
}

/// Returns the size at which a growing five-pointed star reaches the point (x, y).
double Star(double x, double y) {
    constexpr double sector = 2 * Pi / 5, inner = 0.45;
    // Angle from the nearest tip of the star.
    const double angle = std::abs(std::remainder(std::atan2(x, -y), sector));
    // Position of the notch beside the nearest tip. The edge of the star is the line from the notch to the
    // tip, which is at distance 1 from the centre.
    const double notchX = inner * std::cos(sector / 2), notchY = inner * std::sin(sector / 2);
    return std::hypot(x, y) * (notchY * std::cos(angle) + (1 - notchX) * std::sin(angle)) / notchY;
}

/// Returns a pattern with two arms that wind outwards from the centre.
double Spiral(double x, double y) {
    const double radius = std::hypot(x, y);
    return std::cos(2 * std::atan2(y, x) - radius / 45) * std::min(radius / 60, 1.0) - radius / 300;
}

struct Map {
    const char* name;
    /// Returns a value that tells when a pixel appears. Pixels with higher values appear earlier. Coordinates
    /// are relative to the centre, with y pointing down.
    double (*order)(double x, double y);
    /// If true, each grey level is used for the same number of pixels, so that the fade has a constant speed.
    bool even = false;
};

constexpr Map Maps[] = {
    {"Across", [](double, double y) { return Slat((y + Height / 2) / 60); }},
    {"Down", [](double x, double) { return Slat((x + Width / 2) / 80); }},
    {"Side", [](double x, double) { return -x; }},
    {"Corner", [](double x, double y) { return -x / Width - y / Height; }},
    {"Middle", [](double x, double) { return -std::abs(x); }},
    {"Circle", [](double x, double y) { return -std::hypot(x, y); }},
    {"Diamond", [](double x, double y) { return -std::abs(x) - std::abs(y); }},
    {"Star", [](double x, double y) { return -Star(x, y); }},
    {"Noise", Clouds, true},
    {"Chequers", [](double x, double y) { return std::sin(x * Pi / 100) * std::sin(y * Pi / 100); }, true},
    {"Clock", [](double x, double y) { return Slat(std::atan2(-x, y) / (2 * Pi) + 0.5, 0.97); }},
    {"Spiral", Spiral, true},
};

} // namespace

void MakeAlphaMap(const std::string& name, const std::string& file) {
    const auto map = std::ranges::find(Maps, name, &Map::name);
    if (map == std::end(Maps)) throw std::runtime_error("there is no map " + name);
    std::vector<double> order;
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x)
            order.push_back(map->order(x + 0.5 - Width / 2, y + 0.5 - Height / 2));
    std::vector<double> sorted = order;
    std::ranges::sort(sorted);
    const double least = sorted.front(), range = sorted.back() - least;

    ambrel::Bitmap picture;
    picture.Create({.width = Width, .height = Height, .depth = 8});
    const ambrel::BitmapLock lock(picture);
    for (size_t i = 0; i < order.size(); ++i) {
        const double place =
            map->even ? double(std::ranges::lower_bound(sorted, order[i]) - sorted.begin()) / order.size()
                      : (order[i] - least) / range;
        // Store grey levels from 1 to 255. Pixels with the level 0 would be hidden before the fade begins.
        picture.SetPixel(i % Width, i / Width, static_cast<uint32_t>(std::lround(1 + 254 * place)));
    }
    ambrel::WString picturesName(file);
    if (!picture.Save(picturesName)) throw std::runtime_error("cannot write " + file);
}
