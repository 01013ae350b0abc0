#pragma once

#include "engine/host/PicturePort.h"
#include "plugins/ambrel3d/MeshTexture.h"

namespace ambrel {

/// Fills the texture with a 24-bit picture, each pixel the mean of the area that it covers. At its edges the
/// picture goes on with its other side, as textures do.
void Resample(PicturePort& pictures, FIBITMAP* picture, MeshTexture& texture);

} // namespace ambrel
