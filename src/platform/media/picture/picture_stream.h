// A stream of pictures, both ways. Whoever asks for something only notes it down: a thread of the stream's own opens,
// changes and closes what is needed, so that neither the caller nor the sound ever waits for a picture.
#pragma once

#include <memory>
#include <mutex>

#include "platform/media/picture/line_share.h"
#include "platform/media/picture/picture_meter.h"
#include "platform/media/picture/picture_orders.h"
#include "platform/media/picture/seen_pictures.h"
#include "platform/media/rtp/stream_driver.h"

namespace zan::media {

// Why nothing is coded for a while though the channel stays. Each reason comes and goes by itself.
enum class Pause : uint8_t {
    wanted = 1,     // by the client
    kept_away = 2,  // the two sides don't see each other
};

class PictureStream {
public:
    using Tell = SeenPictures::Tell;
    // How late the far end's sound is heard, if it is; pictures come no earlier.
    using SoundDelay = std::function<std::optional<std::chrono::nanoseconds>()>;
    // `voice`: beside the pictures, on the same line.
    PictureStream(uint32_t session, MediaType type, std::shared_ptr<RtpStream> stream, std::shared_ptr<RtpStream> voice,
                  PictureSource& source, Tell tell, SoundDelay sound_delay);
    // Waits for the thread: leave it to a worker.
    ~PictureStream();

    // False: no such codec is installed. A direction that runs goes on in the new way.
    bool open(Direction direction, const VideoParams& params, const PictureRules& rules);
    void start(Direction direction);
    void stop(Direction direction);
    void pause(Direction direction, Pause why, bool on);
    bool runs(Direction direction) const;
    // Among several pictures on the same ports; 0: there is but one.
    uint32_t source(Direction direction) const;

    // To test them: what we send is seen here in place of the far end, or the far end gets its own pictures back.
    void lead_back(Direction direction, bool on);

    void send_key_frame();
    void freeze(bool on);
    // In kbit/s: what we send since the far end asked for less.
    void tell_rate(uint32_t kbits) { stream_->tell_rate(kbits); }

    SeenPictures& seen() { return seen_; }

    VideoRealTime sent() const;
    VideoRealTime received() const;
    void describe(VideoStatistic& statistic) const;

private:
    using milliseconds = std::chrono::milliseconds;
    struct Way {
        VideoParams params;
        PictureRules rules;
        bool is_started = false, is_led_back = false;
        uint8_t pauses = 0;   // each Pause a bit
        uint32_t starts = 0;  // how often it began

        bool runs() const { return is_started && !pauses; }
    };

    template <class Change>
    void change(Direction direction, Change change);
    const Way& way(Direction direction) const { return direction == media::send ? out_ : in_; }

    milliseconds serve(RtpStream& stream);
    void settle();
    void send_as(const Way& out, PictureSource& source);
    void receive_as(const Way& in, std::optional<bool> freezes);
    milliseconds report(RtpStream& stream, milliseconds now);
    void hear_voice(const RtpStream& stream, milliseconds now);
    void answer_requests(RtpStream& stream, milliseconds now);
    bool is_key_frame_coming(RtpStream& stream, milliseconds now);
    void ask_far_end(RtpStream& stream);
    void hear_far_rates(RtpStream& stream);
    milliseconds wait_for_sound(uint32_t timestamp);
    void measure(RtpStream& stream);
    void tell_quality(const StreamCounters& counters);

    const uint32_t session_;
    const MediaType type_;
    const std::shared_ptr<RtpStream> stream_, voice_;
    PictureSource& source_;
    const Tell tell_;
    const SoundDelay sound_delay_;
    SeenPictures seen_;
    PictureMeter meter_;

    mutable std::mutex mutex_;
    Way out_, in_;
    bool has_news_ = false;  // for the thread
    bool wants_key_frame_ = false;
    std::optional<bool> wants_freeze_;
    PictureSize sent_size_;

    // Of the thread alone
    milliseconds begun_at_{0};
    std::unique_ptr<PictureSender> sender_;
    std::optional<PictureRequest> request_here_{};  // by the signalling or the client
    bool owes_key_frame_ = false;
    milliseconds key_frame_gap_{0}, sent_key_frame_at_{0}, heard_request_at_{0};
    uint32_t preview_ = 0;  // a look at the camera while nothing is to be sent yet
    std::unique_ptr<PictureReceiver> receiver_;
    uint32_t seen_start_ = 0;  // of receiving, whose first picture was told or is awaited
    PictureRequest request_ = PictureRequest::loss;
    bool asks_in_signalling_ = false, can_tell_rate_ = false;
    std::optional<double> delay_;  // of the sound, evened out, in ms
    LineShare line_;
    LineAdaptation line_in_;
    milliseconds measured_at_{0}, heard_voice_at_{0};
    uint32_t seconds_ = 0, told_level_ = 0;

    std::unique_ptr<StreamDriver> driver_;
};

}  // namespace zan::media
