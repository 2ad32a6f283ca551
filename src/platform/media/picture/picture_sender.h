// Pictures on their way to the far end: brought to the agreed form, coded and sent.
#pragma once

#include <atomic>
#include <memory>
#include <thread>

#include "platform/media/picture/codecs.h"
#include "platform/media/picture/halving.h"
#include "platform/media/picture/line_correction.h"
#include "platform/media/picture/picture_source.h"
#include "platform/media/picture/pipeline.h"
#include "platform/media/rtp/rtp_stream.h"

namespace zan::media {

class PictureSender {
public:
    struct Order {
        const PictureCodec* codec = nullptr;
        uint8_t payload_type = 0;
        uint32_t rate = 0;        // kbit/s, with corrections
        uint8_t resent_type = 0;  // of packets that are sent again, 0: as they were
        uint32_t copies = 0;      // of each packet
        CorrectionTypes correction_types{};
        CorrectionRules::Amounts corrections{};
        PictureForm form;

        bool operator==(const Order&) const = default;
    };

    PictureSender(PictureSource& source, RtpStream& stream) : source_(source), stream_(stream) {}
    ~PictureSender();

    const PictureSource& source() const { return source_; }

    // Begins, or goes on in another way.
    void follow(const Order& order);
    void ask_for_key_frame();
    // When all of the last one has left, or will have.
    static constexpr std::chrono::nanoseconds not_yet = std::chrono::hours(24 * 365 * 100);
    std::chrono::nanoseconds key_frame_left_at() const { return key_frame_left_at_; }
    // What really left in the last second, in kbit/s: some codecs must be told how coarse their pictures have to be.
    void keep_rate(uint32_t kbits);

    uint32_t pictures() const { return pictures_; }
    // True when the source's pictures became upright or wide, as the telephone is held: ours do, too.
    bool turns();
    PictureSize size() const;  // of what is sent

private:
    void begin();
    void fit_size();
    void take(const Picture& picture);
    void announce(GstCaps* caps, uint32_t rate, PictureSize wanted);
    void send(GstSample* coded, const PictureCodec& codec);

    PictureSource& source_;
    RtpStream& stream_;
    Order order_;
    bool is_upright_ = false;
    uint32_t coarseness_ = 10, first_picture_ = 0;
    uint32_t counted_pictures_ = 0, counted_left_out_ = 0;  // a second ago
    uint32_t look_ = 0;
    std::unique_ptr<PictureCoder> coder_;  // behind the pipeline, for codecs that have one
    std::unique_ptr<Pipeline> encoder_;
    bool is_key_frame_ = false;  // what is just being sent
    std::atomic<uint32_t> payload_type_{0}, frame_rate_{0}, pictures_{0}, left_out_{0};
    std::atomic<std::chrono::nanoseconds> key_frame_left_at_{not_yet};
    std::thread sending_;  // what waits for its turn
    std::atomic<PictureSize> wanted_{};

    // Of the source's thread
    std::chrono::nanoseconds next_picture_{0};
    GstCaps* source_caps_ = nullptr;
    GstCaps* caps_ = nullptr;
    uint32_t caps_rate_ = 0;
    PictureSize caps_wanted_;
    GstVideoInfo source_form_{};
    uint32_t halvings_ = 0;  // of its pictures, before they are scaled to what is wanted
};

}  // namespace zan::media
