#include "engine/display/Bitmap.h"
#include "tools/makegfx/Makers.h"
#include "tools/makegfx/Noise.h"

#include <algorithm>
#include <numbers>
#include <stdexcept>

void MakeWaterMap(const std::string& file) {
    constexpr int width = 400, height = 300;
    // Part of a pixel's colour that stays in each frame, from 0 to 255. The rest is replaced by the
    // background, so that moved pixels slowly disappear.
    constexpr uint8_t kept = 240;
    ambrel::Bitmap map;
    map.Create({.width = width, .height = height, .depth = 32});
    map.SetPixelOpacityEnabled(true);
    const ambrel::BitmapLock lock(map);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const double wave = y / 22.0 + Noise(x / 70.0, y / 50.0, 1);
            const int across = static_cast<int>(std::lround(0.6 * std::sin(2 * std::numbers::pi * wave)));
            const int down = std::min(y, 1); // the upper edge of the water does not move
            map.SetPixelColour(x, y, ambrel::Colour(128, 128 + down, 128 + across));
            map.GetPixelOpacityRow(y)[x] = kept;
        }
    }
    ambrel::WString name(file);
    if (!map.Save(name)) throw std::runtime_error("cannot write " + file);
}
