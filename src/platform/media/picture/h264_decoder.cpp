/*
 * Turns coded H.264 pictures into GStreamer samples by means of OpenH264. Each decode() first
 * looks for a sequence set in the coded bytes, then decodes, copies the planes into a new buffer
 * and hands it to the taker, with caps that tell the range of brightness and the shape of the
 * pixels. The range is remembered between calls, since a picture may come without a sequence set.
 * A decoder must be initialised before its first picture, which make_h264_decoder() sees to.
 */
#include "platform/media/picture/h264_decoder.h"

#include <gst/video/video.h>
#include <wels/codec_api.h>

#include <algorithm>
#include <atomic>

#include "common/log.h"
#include "platform/media/picture/h264_sequence.h"

namespace zan::media {

namespace {

class H264Decoder : public PictureDecoder {
public:
    explicit H264Decoder(ISVCDecoder* decoder) : decoder_(decoder) {}

private:
    // What WelsCreateDecoder() made has to go back to the library, a plain delete won't do.
    struct Destroy {
        void operator()(ISVCDecoder* decoder) const { WelsDestroyDecoder(decoder); }
    };

    Outcome decode(std::span<const uint8_t> coded, std::chrono::nanoseconds time, const PictureTaker& taker) override;

    const std::unique_ptr<ISVCDecoder, Destroy> decoder_;
    // As the last sequence set said; it holds until another one comes.
    bool has_full_range_ = false;
};

// The decoder draws the next picture where this one is, so it is copied.
GstBuffer* copied(const SSysMEMBuffer& form, const uint8_t* const (&planes)[3], const GstVideoInfo& info) {
    GstBuffer* buffer = gst_buffer_new_allocate(nullptr, GST_VIDEO_INFO_SIZE(&info), nullptr);
    GstVideoFrame frame;
    if (!gst_video_frame_map(&frame, &info, buffer, GST_MAP_WRITE)) return buffer;
    for (guint plane = 0; plane < std::size(planes); ++plane) {
        const uint8_t* from = planes[plane];
        auto* to = static_cast<uint8_t*>(GST_VIDEO_FRAME_PLANE_DATA(&frame, plane));
        const int width = GST_VIDEO_FRAME_COMP_WIDTH(&frame, plane);
        // Line by line, because both sides may have unused bytes behind each line, and not equally
        // many: a picture 642 wide has a stride of 644 in the buffer. The decoder gives one stride
        // for brightness and one for both colours.
        for (int line = GST_VIDEO_FRAME_COMP_HEIGHT(&frame, plane); line > 0; --line) {
            std::copy_n(from, width, to);
            from += form.iStride[plane ? 1 : 0];
            to += GST_VIDEO_FRAME_PLANE_STRIDE(&frame, plane);
        }
    }
    gst_video_frame_unmap(&frame);
    return buffer;
}

PictureDecoder::Outcome H264Decoder::decode(std::span<const uint8_t> coded, std::chrono::nanoseconds time,
                                            const PictureTaker& taker) {
    if (const auto sequence = sequence_in(coded)) {
        has_full_range_ = sequence->has_full_range;
        // One flag for all decoders of the process; exchange() lets just one of them write the
        // warning, even when several threads come here at once.
        static std::atomic<bool> was_told = false;
        if (sequence->is_interlaced && !was_told.exchange(true))
            LOG_WARNING("pictures: the far end's are interlaced, which can't be decoded here");
    }
    uint8_t* planes[3]{};
    SBufferInfo shown{};
    // The time passes through the decoder as a mere number and comes back in uiOutYuvTimeStamp, so
    // the buffer gets the time of the picture that is shown.
    shown.uiInBsTimeStamp = static_cast<unsigned long long>(time.count());
    // The state is a set of bits. Concealment alone doesn't count as damage below, but together
    // with another error it does.
    const int state = decoder_->DecodeFrameNoDelay(coded.data(), static_cast<int>(coded.size()), planes, &shown);
    // It would keep the picture until the next one has come, which may build on one between them. Nobody calls so.
    if (shown.iBufferStatus != 1) decoder_->FlushFrame(planes, &shown);
    // That something was made up is also said of the picture after a broken one.
    Outcome outcome{.is_damaged = (state & ~(dsFramePending | dsDataErrorConcealed)) != 0};
    // Without a picture the taker isn't called, yet the outcome still tells of damage.
    if (shown.iBufferStatus != 1 || !planes[0]) return outcome;

    const SSysMEMBuffer& form = shown.UsrData.sSystemBuffer;
    GstVideoInfo info;
    gst_video_info_set_format(&info, GST_VIDEO_FORMAT_I420, static_cast<guint>(form.iWidth),
                              static_cast<guint>(form.iHeight));
    // Must come after gst_video_info_set_format(), which fills in the whole structure, with the
    // narrow range for I420.
    if (has_full_range_) info.colorimetry.range = GST_VIDEO_COLOR_RANGE_0_255;
    SVuiSarInfo shape{};
    decoder_->GetOption(DECODER_OPTION_GET_SAR_INFO, &shape);
    // Zeros mean that no shape is known: the pixels remain square. With 4 to 3, a picture 1440
    // wide is shown as if it had 1920.
    if (shape.uiSarWidth && shape.uiSarHeight) {
        info.par_n = static_cast<gint>(shape.uiSarWidth);
        info.par_d = static_cast<gint>(shape.uiSarHeight);
    }
    GstBuffer* buffer = copied(form, planes, info);
    GST_BUFFER_PTS(buffer) = shown.uiOutYuvTimeStamp;
    GstCaps* caps = gst_video_info_to_caps(&info);
    GstSample* sample = gst_sample_new(buffer, caps, nullptr, nullptr);
    // The sample holds references of its own to buffer and caps, so ours are given back.
    gst_buffer_unref(buffer);
    gst_caps_unref(caps);
    taker(Picture(sample));
    gst_sample_unref(sample);
    outcome.shown = 1;
    return outcome;
}

}  // namespace

std::unique_ptr<PictureDecoder> make_h264_decoder() {
    ISVCDecoder* made = nullptr;
    if (WelsCreateDecoder(&made) != 0) return nullptr;
    // Owned from here on: if Initialize() fails below, the return destroys the decoder.
    auto decoder = std::make_unique<H264Decoder>(made);
    int quiet = WELS_LOG_QUIET;
    made->SetOption(DECODER_OPTION_TRACE_LEVEL, &quiet);
    SDecodingParam parameters{};
    parameters.sVideoProperty.eVideoBsType = VIDEO_BITSTREAM_AVC;
    // Some far ends never send a picture that stands alone: theirs become whole bit by bit.
    parameters.eEcActiveIdc = ERROR_CON_SLICE_COPY_CROSS_IDR;
    if (made->Initialize(&parameters) != cmResultSuccess) return nullptr;
    return decoder;
}

}  // namespace zan::media
