/*
 * Decodes with libavcodec and hands out the pictures as GStreamer samples without copying their
 * planes. decode() sends one packet, then takes out all frames that are ready; show() wraps each
 * in caps and a buffer and calls the taker on the same thread. Every wrapped plane holds a
 * reference to the decoder's memory, so a picture may outlive the frame it came in.
 */
#include "platform/media/picture/picture_decoder.h"

#include <gst/video/video.h>

#include <algorithm>

extern "C" {
#include <libavcodec/avcodec.h>
}

namespace zan::media {

namespace {

constexpr int planes = 3;

struct FreePacket {
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
};
struct FreeFrame {
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
};

// A few bytes can announce pictures that fill the memory, and take seconds each.
int room_for(AVCodecContext* context, AVFrame* picture, int flags) {
    // In pixels: 3840 x 2160 makes 8294400 and passes, 4096 x 4096 is refused before any memory is
    // taken. The product is formed in 64 bits, as two large sides would overflow an int.
    constexpr int64_t largest = 4096 * 2304;
    if (int64_t{picture->width} * picture->height > largest) return AVERROR(ENOMEM);
    return avcodec_default_get_buffer2(context, picture, flags);
}

GstCaps* caps_of(const AVFrame& frame) {
    GstVideoInfo info;
    gst_video_info_set_format(&info, GST_VIDEO_FORMAT_I420, static_cast<guint>(frame.width),
                              static_cast<guint>(frame.height));
    // Otherwise the format's default range stays, and full-range pictures would be shown with
    // wrong contrast.
    if (frame.color_range == AVCOL_RANGE_JPEG) info.colorimetry.range = GST_VIDEO_COLOR_RANGE_0_255;
    // A numerator of 0 means that the shape of the pixels is unknown; they then stay square.
    if (frame.sample_aspect_ratio.num > 0 && frame.sample_aspect_ratio.den > 0) {
        info.par_n = frame.sample_aspect_ratio.num;
        info.par_d = frame.sample_aspect_ratio.den;
    }
    return gst_video_info_to_caps(&info);
}

// The planes stay where the decoder has put them. Nobody may draw in them: later pictures build on them.
GstBuffer* buffer_of(AVFrame& frame) {
    GstBuffer* buffer = gst_buffer_new();
    gsize offsets[GST_VIDEO_MAX_PLANES]{};
    gint strides[GST_VIDEO_MAX_PLANES]{};
    for (int plane = 0; plane < planes; ++plane) {
        // Colour planes have half the lines, rounded up: a height of 5 gives 3.
        const auto lines = static_cast<gsize>(plane == 0 ? frame.height : (frame.height + 1) / 2);
        const gsize size = lines * static_cast<gsize>(frame.linesize[plane]);
        // One reference for each plane, even where planes share a buffer: let_go gives back
        // exactly one when GStreamer frees that memory.
        AVBufferRef* held = av_buffer_ref(av_frame_get_plane_buffer(&frame, plane));
        // Read before the plane is appended, so it is the sum of the planes before it. For 640 x
        // 480 with line sizes 704, 352 and 352 the offsets are 0, 337920 and 422400.
        offsets[plane] = gst_buffer_get_size(buffer);
        strides[plane] = frame.linesize[plane];
        const auto let_go = [](gpointer held) {
            auto* buffer = static_cast<AVBufferRef*>(held);
            av_buffer_unref(&buffer);
        };
        gst_buffer_append_memory(
            buffer, gst_memory_new_wrapped(GST_MEMORY_FLAG_READONLY, frame.data[plane], size, 0, size, held, let_go));
    }
    // The decoder pads its lines, so offsets and strides can't be derived from the caps; readers
    // must find them here.
    gst_buffer_add_video_meta_full(buffer, GST_VIDEO_FRAME_FLAG_NONE, GST_VIDEO_FORMAT_I420,
                                   static_cast<guint>(frame.width), static_cast<guint>(frame.height), planes, offsets,
                                   strides);
    GST_BUFFER_PTS(buffer) = static_cast<GstClockTime>(frame.pts);
    return buffer;
}

// Other forms are never offered.
bool can_be_shown(const AVFrame& frame) {
    return frame.format == AV_PIX_FMT_YUV420P || frame.format == AV_PIX_FMT_YUVJ420P;
}

void show(AVFrame& frame, const PictureTaker& taker) {
    GstCaps* caps = caps_of(frame);
    GstBuffer* buffer = buffer_of(frame);
    // The sample holds references of its own, so ours are dropped at once. A taker that wants to
    // keep the picture copies the Picture, which holds the sample.
    GstSample* sample = gst_sample_new(buffer, caps, nullptr, nullptr);
    gst_buffer_unref(buffer);
    gst_caps_unref(caps);
    taker(Picture(sample));
    gst_sample_unref(sample);
}

}  // namespace

void PictureDecoder::Destroy::operator()(AVCodecContext* context) const { avcodec_free_context(&context); }

bool PictureDecoder::is_installed(const char* codec) { return avcodec_find_decoder_by_name(codec); }

std::unique_ptr<PictureDecoder> PictureDecoder::make(const char* name) {
    const AVCodec* codec = avcodec_find_decoder_by_name(name);
    AVCodecContext* context = codec ? avcodec_alloc_context3(codec) : nullptr;
    if (!context) return nullptr;
    // Owns the context from here on: if opening fails below, it is freed on return.
    std::unique_ptr<PictureDecoder> decoder(new PictureDecoder(context));
    // With several threads the library may hold pictures back until later packets arrive.
    context->thread_count = 1;
    // Some far ends never send a picture that stands alone: theirs become whole bit by bit.
    context->flags |= AV_CODEC_FLAG_OUTPUT_CORRUPT;
    context->get_buffer2 = room_for;
    // The library would write what it thinks of broken pictures to the client's terminal.
    constexpr int below_all_levels = 100;
    context->log_level_offset = below_all_levels;
    return avcodec_open2(context, codec, nullptr) == 0 ? std::move(decoder) : nullptr;
}

PictureDecoder::Outcome PictureDecoder::decode(std::span<const uint8_t> coded, std::chrono::nanoseconds time,
                                               const PictureTaker& taker) {
    Outcome outcome;
    const std::unique_ptr<AVPacket, FreePacket> packet(av_packet_alloc());
    const std::unique_ptr<AVFrame, FreeFrame> frame(av_frame_alloc());
    // The library reads a little further than the end.
    if (av_new_packet(packet.get(), static_cast<int>(coded.size())) != 0) return outcome;
    std::ranges::copy(coded, packet->data);
    packet->pts = time.count();
    // After a failure the loop still runs. It empties the decoder on each call, so the next packet
    // isn't turned away for waiting frames.
    outcome.is_damaged = avcodec_send_packet(context_.get(), packet.get()) != 0;
    while (avcodec_receive_frame(context_.get(), frame.get()) == 0) {
        // A damaged picture is reported, but still shown. This stands before the check of the
        // format, so damage counts even in a picture that is passed over.
        if (frame->decode_error_flags || frame->flags & AV_FRAME_FLAG_CORRUPT) outcome.is_damaged = true;
        if (!can_be_shown(*frame)) continue;
        show(*frame, taker);
        ++outcome.shown;
    }
    return outcome;
}

}  // namespace zan::media
