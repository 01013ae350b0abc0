#pragma once

#include "platform/MediaDecoder.h"

namespace ambrel::platform {

/// Reads the sound of a wave file. Samples that are not compressed need no further library. Null, with a
/// reason, when the file is no wave or holds no sound.
///
/// Of an arriving file only the beginning is there, and the whole will take its place.
std::unique_ptr<MediaDecoder> OpenWave(const std::string& file, std::string& error, bool isArriving = false);
/// Whether its samples are not compressed, as far as the beginning tells.
bool IsPlainWave(const std::string& file);
/// Loads the libraries that a compressed wave needs while the program goes on, so that nothing has to wait
/// for them when it plays.
void PrepareWave(const std::string& file);

} // namespace ambrel::platform
