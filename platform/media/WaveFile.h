#pragma once

#include "platform/media/MediaDecoder.h"

namespace ambrel::platform {

/// Opens the sound of a wave file. Compressed samples need the libav libraries. Returns null and sets `error`
/// if the file is not a wave file or has no sound.
///
/// If `isArriving` is true, only the beginning of the file has been unpacked yet, and the complete file will
/// replace it.
std::unique_ptr<MediaDecoder> OpenWave(const std::string& file, std::string& error, bool isArriving = false);
/// True if the samples are not compressed.
bool IsPlainWave(const std::string& file);
/// Starts loading the libraries for a compressed wave file in the background, so that the sound can start
/// without delay.
void PreloadWaveDecoder(const std::string& file);

} // namespace ambrel::platform
