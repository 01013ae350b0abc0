#pragma once

#include <functional>
#include <string>

namespace ambrel::platform {

class MediaDecoder;

/// Writes the sound of a media file as an Ogg file, which all players can read and repeat without a gap.
/// `step` is called after each piece of sound and may throw to cancel. Returns false if writing failed; the
/// file is then incomplete.
bool WriteOggFile(MediaDecoder& sound, const std::string& file, const std::function<void()>& step);

} // namespace ambrel::platform
