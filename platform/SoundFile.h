#pragma once

#include <functional>
#include <string>

namespace ambrel::platform {

class MediaDecoder;

/// Writes all the sound of a media file into one that every player reads: compressed, without a gap where it
/// starts over. `step` hears of each piece, and may throw to end it. False when nothing complete has been
/// written.
bool WriteOggFile(MediaDecoder& sound, const std::string& file, const std::function<void()>& step);

} // namespace ambrel::platform
