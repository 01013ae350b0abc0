#pragma once

#include <cstdint>

struct AVFormatContext;
struct AVIOContext;

namespace ambrel::platform {

/// Opens the data of `reader` as a film or sound. Other files are never opened, even if the data is a
/// playlist that names them. `name` may help to recognise the format; null if there is none. The caller keeps
/// ownership of `reader`. If this returns false, `format` is null.
bool OpenMediaInput(AVFormatContext*& format, AVIOContext* reader, const char* name);

/// Reads the list of streams (pictures and sound) of a film. Returns false if there are none.
bool FindStreams(AVFormatContext& format);

/// Largest accepted number of pixels in a picture of a film. A damaged file can claim any size, and several
/// pictures are in memory at the same time.
constexpr int64_t MostFilmPixels = 1 << 26;

/// Highest accepted sample rate. If a damaged file states a higher one, the decoding library would abort the
/// program.
constexpr int MostSampleRate = 4'000'000;

} // namespace ambrel::platform
