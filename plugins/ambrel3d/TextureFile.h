#pragma once

#include "engine/host/plugins/PicturePort.h"
#include "plugins/ambrel3d/MeshTexture.h"

namespace ambrel {

/// Reads a picture file and creates copies of it in smaller sizes. A picture larger than `size` is reduced.
/// Can be called on any thread. Does nothing once `stop` is requested.
ReadTexture ReadTextureFile(PicturePort& pictures, const WString& file, int size,
                            const std::stop_token& stop);

} // namespace ambrel
