#pragma once

struct AVFormatContext;
struct AVIOContext;

namespace ambrel::platform {

/// Opens what the reader gives as a film or sound, and nothing else: a playlist would open what it names.
/// The name may tell the format, and may be null. The reader stays the caller's. False leaves no context.
bool OpenMediaInput(AVFormatContext*& format, AVIOContext* reader, const char* name);

} // namespace ambrel::platform
