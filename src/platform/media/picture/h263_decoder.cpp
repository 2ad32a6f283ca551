/*
 * Decodes one H.263 picture per call by running it through a single GStreamer element, which is
 * kept between calls because later pictures build on earlier ones.
 */
#include "platform/media/picture/h263_decoder.h"

#include "platform/media/picture/lone_element.h"

namespace zan::media {

namespace {

class H263Decoder : public PictureDecoder {
    Outcome decode(std::span<const uint8_t> coded, std::chrono::nanoseconds time, const PictureTaker& taker) override {
        Outcome outcome;
        GstBuffer* buffer = gst_buffer_new_memdup(coded.data(), coded.size());
        GST_BUFFER_PTS(buffer) = static_cast<GstClockTime>(time.count());
        const bool is_understood = element_.run(buffer, [&](GstBuffer* made, GstCaps* form) {
            outcome.is_damaged |= GST_BUFFER_FLAG_IS_SET(made, GST_BUFFER_FLAG_CORRUPTED);
            ++outcome.shown;
            GstSample* sample = gst_sample_new(made, form, nullptr, nullptr);
            taker(Picture(sample));
            gst_sample_unref(sample);
        });
        // A run that succeeds but shows nothing counts as damaged, too.
        outcome.is_damaged |= !is_understood || !outcome.shown;
        return outcome;
    }

    // With max-errors=-1 no number of broken pictures makes the element give up; without qos it
    // skips none for being late.
    LoneElement element_{"avdec_h263 max-errors=-1 qos=false", gst_caps_from_string("video/x-h263,variant=itu")};
};

}  // namespace

std::unique_ptr<PictureDecoder> make_h263_decoder() { return std::make_unique<H263Decoder>(); }

}  // namespace zan::media
