#pragma once

#include "platform/MediaDecoder.h"

namespace ambrel::platform {

/// Reads the sound of a wave file. Samples that are not compressed need no further library. Null, with a
/// reason, when the file is no wave or holds no sound.
std::unique_ptr<MediaDecoder> OpenWave(const std::string& file, std::string& error);

} // namespace ambrel::platform
