#include "platform/LazyLibav.h"

#ifndef __x86_64__

bool ambrel::platform::HasLibav() {
    return true; // linked as usual
}

#else

extern "C" {
#include <libavcodec/version.h>
#include <libavformat/version.h>
#include <libavutil/version.h>
#include <libswresample/version.h>
#include <libswscale/version.h>
}

#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>

// The libraries of the libav family bring more than a hundred others with them, which would double the time
// that programs take to start. So each of their functions is a jump through a slot here. The slot leads to the
// loader at first, and from the first call on to the function itself.

// clang-format off
#define LIBAV_FUNCTIONS(F) \
    F(av_channel_layout_copy) F(av_channel_layout_default) F(av_channel_layout_uninit) \
    F(av_codec_get_id) F(av_dict_free) F(av_dict_set) F(av_find_best_stream) F(av_find_input_format) F(av_frame_alloc) \
    F(av_frame_free) F(av_frame_get_buffer) F(av_frame_make_writable) F(av_frame_move_ref) \
    F(av_frame_unref) F(av_free) F(av_freep) F(av_guess_frame_rate) F(av_guess_sample_aspect_ratio) F(av_interleaved_write_frame) \
    F(av_log_default_callback) F(av_log_set_callback) F(av_log_set_level) F(av_malloc) \
    F(av_new_packet) F(av_opt_find) F(av_opt_set_double) F(av_packet_alloc) F(av_packet_free) \
    F(av_packet_rescale_ts) F(av_packet_unref) F(av_pix_fmt_desc_get) F(av_probe_input_format) \
    F(av_read_frame) F(av_seek_frame) F(av_write_frame) F(av_write_trailer) \
    F(avcodec_alloc_context3) F(avcodec_find_best_pix_fmt_of_list) F(avcodec_find_decoder) \
    F(avcodec_find_encoder) F(avcodec_flush_buffers) F(avcodec_free_context) F(avcodec_open2) \
    F(avcodec_parameters_from_context) F(avcodec_parameters_to_context) F(avcodec_receive_frame) \
    F(avcodec_receive_packet) F(avcodec_send_frame) F(avcodec_send_packet) F(avformat_alloc_context) \
    F(avformat_alloc_output_context2) F(avformat_close_input) F(avformat_find_stream_info) \
    F(avformat_free_context) F(avformat_get_mov_video_tags) F(avformat_get_riff_video_tags) \
    F(avformat_new_stream) F(avformat_open_input) F(avformat_seek_file) F(avformat_write_header) \
    F(avio_alloc_context) F(avio_close_dyn_buf) F(avio_closep) F(avio_context_free) F(avio_open) \
    F(avio_open_dyn_buf) F(swr_alloc_set_opts2) F(swr_convert) F(swr_free) F(swr_get_out_samples) \
    F(swr_init) F(sws_freeContext) F(sws_getCachedContext) F(sws_getCoefficients) F(sws_getContext) \
    F(sws_scale) F(sws_setColorspaceDetails)

#define LAZY_FUNCTION(name) \
    ".globl " #name "\n.hidden " #name "\n.type " #name ", @function\n" \
    #name ": jmp *slot_" #name "(%rip)\n" \
    "load_" #name ": lea slot_" #name "(%rip), %r11\n" \
    "jmp loadAndCall\n" \
    ".pushsection .rodata\ntext_" #name ": .asciz \"" #name "\"\n.popsection\n" \
    ".pushsection .data\n.balign 8\nslot_" #name ": .quad load_" #name ", text_" #name "\n.popsection\n"

// All registers that may hold arguments outlive the loading.
asm(".text\n"
    "loadAndCall:\n"
    "push %r11\npush %rdi\npush %rsi\npush %rdx\npush %rcx\npush %r8\npush %r9\npush %rax\n"
    "sub $136, %rsp\n"
    "movups %xmm0, (%rsp)\nmovups %xmm1, 16(%rsp)\nmovups %xmm2, 32(%rsp)\nmovups %xmm3, 48(%rsp)\n"
    "movups %xmm4, 64(%rsp)\nmovups %xmm5, 80(%rsp)\nmovups %xmm6, 96(%rsp)\nmovups %xmm7, 112(%rsp)\n"
    "mov %r11, %rdi\n"
    "call FillLibavSlot\n"
    "movups (%rsp), %xmm0\nmovups 16(%rsp), %xmm1\nmovups 32(%rsp), %xmm2\nmovups 48(%rsp), %xmm3\n"
    "movups 64(%rsp), %xmm4\nmovups 80(%rsp), %xmm5\nmovups 96(%rsp), %xmm6\nmovups 112(%rsp), %xmm7\n"
    "add $136, %rsp\n"
    "pop %rax\npop %r9\npop %r8\npop %rcx\npop %rdx\npop %rsi\npop %rdi\npop %r11\n"
    "jmp *(%r11)\n"
    LIBAV_FUNCTIONS(LAZY_FUNCTION));
// clang-format on

namespace {

struct Slot {
    void* function;
    const char* name;
};

constexpr const char* Libraries[] = {
    "libavutil.so." AV_STRINGIFY(LIBAVUTIL_VERSION_MAJOR),
    "libavcodec.so." AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR),
    "libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR),
    "libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR),
    "libswresample.so." AV_STRINGIFY(LIBSWRESAMPLE_VERSION_MAJOR),
};
constexpr int LibraryCount = sizeof Libraries / sizeof *Libraries;

/// The open libraries; null when one is missing.
void* const* Open() {
    static void* handles[LibraryCount];
    static const bool complete = [] {
        for (int i = 0; i < LibraryCount; ++i)
            if (!(handles[i] = dlopen(Libraries[i], RTLD_LAZY | RTLD_LOCAL))) return false;
        return true;
    }();
    return complete ? handles : nullptr;
}

} // namespace

extern "C" __attribute__((visibility("hidden"), used)) void FillLibavSlot(Slot* slot) {
    void* const* handles = Open();
    for (int i = 0; handles && i < LibraryCount; ++i) {
        if (void* function = dlsym(handles[i], slot->name)) {
            slot->function = function;
            return;
        }
    }
    std::fprintf(stderr, "%s is missing\n", slot->name);
    std::abort(); // HasLibav was not asked
}

bool ambrel::platform::HasLibav() {
    return Open() != nullptr;
}

#endif
