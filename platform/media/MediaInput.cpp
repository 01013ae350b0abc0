#include "platform/media/MediaInput.h"

extern "C" {
#include <libavformat/avformat.h>
}

#include <string>
#include <vector>

namespace ambrel::platform {

bool OpenMediaInput(AVFormatContext*& format, AVIOContext* reader, const char* name) {
    format = avformat_alloc_context();
    if (!format) return false;
    format->pb = reader;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "none", 0);
    const int result = avformat_open_input(&format, name, nullptr, &options);
    av_dict_free(&options);
    return result >= 0;
}

bool FindStreams(AVFormatContext& format) {
    // To find out the format, the library decodes some pictures. Set the largest accepted size for these
    // pictures, too.
    std::vector<AVDictionary*> options(format.nb_streams);
    for (AVDictionary*& option : options)
        av_dict_set(&option, "max_pixels", std::to_string(MostFilmPixels).c_str(), 0);
    const int result = avformat_find_stream_info(&format, options.data());
    for (AVDictionary*& option : options) av_dict_free(&option);
    return result >= 0 && format.nb_streams > 0;
}

} // namespace ambrel::platform
