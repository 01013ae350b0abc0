#pragma once

#include <cstdint>

struct AVFormatContext;
struct AVIOContext;

namespace ambrel::platform {

/// Opens what the reader gives as a film or sound, and nothing else: a playlist would open what it names.
/// The name may tell the format, and may be null. The reader stays the caller's. False leaves no context.
bool OpenMediaInput(AVFormatContext*& format, AVIOContext* reader, const char* name);

/// Finds out what the file holds; false when that is nothing.
bool FindStreams(AVFormatContext& format);

/// Of a film. A few bytes can claim any size, and several pictures are in memory at a time.
constexpr int64_t MostFilmPixels = 1 << 26;

/// Of sounds. The library ends the program over what some broken files state.
constexpr int MostSampleRate = 4'000'000;

} // namespace ambrel::platform
