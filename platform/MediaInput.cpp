/*
 * Sets up a demuxer over the caller's reader.
 */
#include "platform/MediaInput.h"

extern "C" {
#include <libavformat/avformat.h>
}

bool ambrel::platform::OpenMediaInput(AVFormatContext*& format, AVIOContext* reader, const char* name) {
    format = avformat_alloc_context();
    if (!format) return false;
    format->pb = reader;
    AVDictionary* options = nullptr;
    // No protocol has this name, so nested opens fail.
    av_dict_set(&options, "protocol_whitelist", "none", 0);
    // On failure this frees the context and nulls the pointer.
    const int result = avformat_open_input(&format, name, nullptr, &options);
    av_dict_free(&options);
    return result >= 0;
}
