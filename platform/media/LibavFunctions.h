#pragma once

// clang-format off
/// All libav functions that the project calls.
#define LIBAV_FUNCTIONS(F) \
    F(av_channel_layout_copy) F(av_channel_layout_default) F(av_channel_layout_uninit) \
    F(av_codec_get_id) F(av_dict_free) F(av_dict_get) F(av_dict_set) F(av_find_best_stream) F(av_find_input_format) F(av_frame_alloc) \
    F(av_frame_free) F(av_frame_get_buffer) F(av_frame_make_writable) F(av_frame_move_ref) \
    F(av_frame_unref) F(av_free) F(av_freep) F(av_guess_frame_rate) F(av_guess_sample_aspect_ratio) F(av_interleaved_write_frame) \
    F(av_log_default_callback) F(av_log_set_callback) F(av_log_set_level) F(av_malloc) \
    F(av_new_packet) F(av_opt_find) F(av_opt_set_double) F(av_packet_alloc) F(av_packet_free) \
    F(av_packet_rescale_ts) F(av_packet_unref) F(av_pix_fmt_desc_get) F(av_probe_input_format) \
    F(av_read_frame) F(av_seek_frame) F(av_write_frame) F(av_write_trailer) \
    F(avcodec_alloc_context3) F(avcodec_find_best_pix_fmt_of_list) F(avcodec_find_decoder) F(avcodec_find_decoder_by_name) \
    F(avcodec_find_encoder) F(avcodec_flush_buffers) F(avcodec_free_context) F(avcodec_get_name) F(avcodec_open2) \
    F(avcodec_parameters_from_context) F(avcodec_parameters_to_context) F(avcodec_receive_frame) \
    F(avcodec_receive_packet) F(avcodec_send_frame) F(avcodec_send_packet) F(avformat_alloc_context) \
    F(avformat_alloc_output_context2) F(avformat_close_input) F(avformat_find_stream_info) \
    F(avformat_free_context) F(avformat_get_mov_video_tags) F(avformat_get_riff_video_tags) \
    F(avformat_new_stream) F(avformat_open_input) F(avformat_seek_file) F(avformat_write_header) \
    F(avio_alloc_context) F(avio_close_dyn_buf) F(avio_closep) F(avio_context_free) F(avio_open) \
    F(avio_open_dyn_buf) F(swr_alloc_set_opts2) F(swr_convert) F(swr_free) F(swr_get_out_samples) \
    F(swr_init) F(sws_freeContext) F(sws_getCachedContext) F(sws_getCoefficients) F(sws_getContext) \
    F(sws_scale) F(sws_setColorspaceDetails)
// clang-format on
