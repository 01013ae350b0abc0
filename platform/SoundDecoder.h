#pragma once

#include "platform/SoundOut.h"

#include <cstddef>

namespace ambrel::platform {

/// Decodes a compressed sound file held in memory to 16-bit sounds of the file's channels and rate. False when
/// no decoder knows it.
bool DecodeSound(const uint8_t* file, size_t size, PcmSound& sound);

} // namespace ambrel::platform
