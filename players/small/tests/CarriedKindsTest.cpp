// Compares the media formats supported by the players' own libraries with those of the system, because
// players must support the same formats as the editor.

#include <gmock/gmock.h>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <dlfcn.h>
#include <set>
#include <string>

// These functions are null if the libraries were not built.
#pragma weak av_codec_iterate
#pragma weak av_codec_is_decoder
#pragma weak av_demuxer_iterate

namespace {

using Names = std::set<std::string>;

Names Decoders(decltype(av_codec_iterate)* next, decltype(av_codec_is_decoder)* isDecoder) {
    Names names;
    void* place = nullptr;
    while (const AVCodec* codec = next(&place)) {
        // Ignore decoders for hardware or additional libraries, because they duplicate others.
        const std::string name = codec->name;
        const bool isOwn = !codec->wrapper_name && !name.starts_with("lib");
        if (isDecoder(codec) && (isOwn || name == "libdav1d" || name.starts_with("libvpx")))
            names.insert(name);
    }
    return names;
}

Names Containers(decltype(av_demuxer_iterate)* next) {
    Names names;
    void* place = nullptr;
    while (const AVInputFormat* format = next(&place)) names.insert(format->name);
    return names;
}

template <class Function>
Function* Find(const char* library, const char* name) {
    void* handle = dlopen(library, RTLD_LAZY | RTLD_LOCAL);
    return handle ? reinterpret_cast<Function*>(dlsym(handle, name)) : nullptr;
}

Names Missing(const Names& wanted, const Names& there) {
    Names missing;
    for (const std::string& name : wanted)
        if (!there.contains(name)) missing.insert(name);
    return missing;
}

TEST(CarriedKinds, AreThoseThatTheEditorReads) {
    if (!av_codec_iterate || !av_codec_is_decoder || !av_demuxer_iterate)
        GTEST_SKIP() << "the players' own libraries were not built";
    constexpr char codecs[] = "libavcodec.so." AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR);
    constexpr char formats[] = "libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR);
    const auto next = Find<decltype(av_codec_iterate)>(codecs, "av_codec_iterate");
    const auto isDecoder = Find<decltype(av_codec_is_decoder)>(codecs, "av_codec_is_decoder");
    const auto nextFormat = Find<decltype(av_demuxer_iterate)>(formats, "av_demuxer_iterate");
    ASSERT_TRUE(next && isDecoder && nextFormat);
    EXPECT_THAT(Missing(Decoders(next, isDecoder), Decoders(av_codec_iterate, av_codec_is_decoder)),
                testing::IsEmpty());
    // Not needed: network streams, lists of other files, discs, and music of old games and computers.
    const Names needless = {"dash", "dvdvideo", "imf", "libgme", "libopenmpt", "rtp", "rtsp", "sap", "sdp"};
    EXPECT_THAT(Missing(Missing(Containers(nextFormat), Containers(av_demuxer_iterate)), needless),
                testing::IsEmpty());
}

} // namespace
