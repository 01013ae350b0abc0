#pragma once

#include "plugins/ambrel3d/MeshTexture.h"

#include <functional>

namespace ambrel {

/// A picture, from top to bottom. The first three bytes of a pixel are blue, green and red.
struct PixelLines {
    int width;
    int height;
    int bytesPerPixel;
    std::function<const uint8_t*(int y)> line;
};

/// Scales a picture to the size of the texture by averaging. At the edges, the picture continues with its
/// opposite side, because textures are repeated.
void Resample(const PixelLines& picture, TextureLevel& texture);

} // namespace ambrel
