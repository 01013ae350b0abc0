#pragma once

#include "engine/host/PicturePort.h"
#include "plugins/ambrel3d/MeshTexture.h"

namespace ambrel {

/// Reads the picture in this size, or in its own when it has no more, and makes the smaller ones. On any
/// thread; once `stop` is requested, nothing is begun.
ReadTexture ReadTextureFile(PicturePort& pictures, const WString& file, int size,
                            const std::stop_token& stop);

} // namespace ambrel
