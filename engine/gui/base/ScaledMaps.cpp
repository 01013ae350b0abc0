#include "engine/gui/base/ScaledMaps.h"

#include "engine/display/Bitmap.h"

#include <memory>
#include <vector>

namespace ambrel {

namespace {

struct ScaledMap {
    const Bitmap* source;
    WString fileName; // tells a new map from a freed one at the same address
    std::unique_ptr<Bitmap> bitmap;
};

std::vector<ScaledMap> cache;

/// Nearest neighbour in 8.8 fixed point.
void Resample(Bitmap& from, Bitmap& to) {
    const BitmapLock source(from, true), target(to);
    if (!source || !target) return;
    const int stepX = from.GetWidth() == 1 ? 0 : from.GetWidth() * 256 / to.GetWidth();
    const int stepY = from.GetHeight() == 1 ? 0 : from.GetHeight() * 256 / to.GetHeight();
    for (int y = 0; y < to.GetHeight(); ++y) {
        const uint8_t* in = from.GetPixelAddress(0, y * stepY / 256);
        uint8_t* out = to.GetPixelAddress(0, y);
        for (int x = 0; x < to.GetWidth(); ++x) out[x] = in[x * stepX / 256];
    }
}

} // namespace

const Bitmap* ScaledAlphaMap(const Bitmap& map, int width, int height) {
    if (map.GetWidth() == width && map.GetHeight() == height) return &map;
    for (const ScaledMap& entry : cache) {
        if (entry.source == &map && entry.fileName == map.GetFileName() &&
            entry.bitmap->GetWidth() == width && entry.bitmap->GetHeight() == height) {
            return entry.bitmap.get();
        }
    }
    auto scaled = std::make_unique<Bitmap>();
    if (!scaled->Create({.width = width, .height = height, .depth = 8})) return nullptr;
    Resample(const_cast<Bitmap&>(map), *scaled); // locking counts, the picture stays
    cache.push_back({&map, map.GetFileName(), std::move(scaled)});
    return cache.back().bitmap.get();
}

void EmptyBlitCache() {
    cache.clear();
}

} // namespace ambrel
