#pragma once

#include "plugins/ambrel3d/MeshTexture.h"

#include <functional>

namespace ambrel {

/// Lines from the top down. Of the bytes of a pixel, the first three are its blue, green and red.
struct PixelLines {
    int width;
    int height;
    int bytesPerPixel;
    std::function<const uint8_t*(int y)> line;
};

/// Fills the texture with a picture, each pixel the mean of the area that it covers. At its edges the picture
/// goes on with its other side, as textures do.
void Resample(const PixelLines& picture, TextureLevel& texture);

} // namespace ambrel
