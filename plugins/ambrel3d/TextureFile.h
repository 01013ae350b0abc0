#pragma once

#include "engine/host/PicturePort.h"
#include "plugins/ambrel3d/MeshTexture.h"

namespace ambrel {

/// Reads a picture in the given size, or in its own if that is smaller, and creates smaller copies. May be
/// called on any thread. Does nothing once `stop` is requested.
ReadTexture ReadTextureFile(PicturePort& pictures, const WString& file, int size,
                            const std::stop_token& stop);

} // namespace ambrel
