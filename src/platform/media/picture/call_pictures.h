// The pictures of one call, both ways. Whoever asks for something only notes it down: a thread of the call's own opens,
// changes and closes what is needed, so that neither the caller nor the sound ever waits for a picture.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>

#include "platform/media/media_figures.h"
#include "platform/media/media_notices.h"
#include "platform/media/picture/line_adaptation.h"
#include "platform/media/picture/picture_receiver.h"
#include "platform/media/picture/picture_sender.h"
#include "platform/media/rtp/stream_driver.h"

namespace zan::media {

// What holds for the pictures of all calls
struct PictureRules {
    uint32_t key_frame_gap = 10;  // seconds
    uint32_t patience = 0;        // ms that a missing packet is waited for, 0: as long as it takes
    uint32_t largest_packet = 0;  // bytes, 0: what fits everywhere
    // Key frames are also asked for there, as some far ends want it, though RTCP was agreed on.
    bool asks_in_signalling = false;
    Adapts adapts;
    CorrectionRules corrections;
};

class CallPictures {
public:
    using Tell = std::function<void(const Notice&)>;
    // How late the far end's sound is heard, if it is; pictures come no earlier.
    using SoundDelay = std::function<std::optional<std::chrono::nanoseconds>()>;
    CallPictures(uint32_t session, MediaType type, std::shared_ptr<RtpStream> stream, PictureSource& source, Tell tell,
                 SoundDelay sound_delay);
    // Waits for the thread: leave it to a worker.
    ~CallPictures();

    // False: no such codec is installed. A direction that runs goes on in the new way.
    bool open(Direction direction, const VideoParams& params, const PictureRules& rules);
    void start(Direction direction);
    void stop(Direction direction);
    // Covered by another call for a while: nothing is coded, the channel stays.
    void pause(Direction direction, bool on);

    // To test them: what we send is seen here in place of the far end, or the far end gets its own pictures back.
    void lead_back(Direction direction, bool on);

    void send_key_frame();
    void freeze(bool on);
    // In kbit/s: what the far end is to send at most, and what we send since it asked for less.
    bool ask_for_rate(uint32_t kbits) { return stream_->ask_for_rate(kbits); }
    void tell_rate(uint32_t kbits) { stream_->tell_rate(kbits); }
    // Gets every picture of the far end, one at a time.
    void show_to(PictureTaker taker);
    // For whoever looks along.
    PictureSource& far_pictures() { return far_pictures_; }
    // Where the far end sends several pictures beside each other: each but the first is decoded only while somebody
    // looks. False: there is no such source.
    bool show_source_to(uint32_t ssrc, PictureTaker taker);

    VideoRealTime sent() const;
    VideoRealTime received() const;
    void describe(VideoStatistic& statistic) const;
    void describe_all(VideoStatistics& statistics) const;  // by source

private:
    using milliseconds = std::chrono::milliseconds;
    struct Way {
        VideoParams params;
        PictureRules rules;
        bool is_started = false, is_paused = false, is_led_back = false;

        bool runs() const { return is_started && !is_paused; }
    };
    struct Figures {
        uint64_t bytes = 0;
        uint32_t pictures = 0;
        uint32_t bit_rate = 0;  // kbit/s
        uint32_t frame_rate = 0;

        void second(uint64_t bytes_now, uint32_t pictures_now, double seconds);
    };

    void wake();
    milliseconds serve(RtpStream& stream);
    void settle(RtpStream& stream);
    void ask_far_end(RtpStream& stream);
    void answer_far_end(RtpStream& stream, milliseconds now);
    void hear_far_rates(RtpStream& stream);
    milliseconds wait_for_sound(uint32_t timestamp);
    void measure(RtpStream& stream, milliseconds now);
    void tell_carried(RtpStream& stream, const StreamCounters& now);
    void tell_quality(const StreamCounters& counters);
    void open_further(Direction direction, const VideoParams& params, const PictureRules& rules);
    void run_further(Direction direction);
    uint32_t source_of(Direction direction) const { return (direction == media::send ? out_ : in_).params.sources[0]; }
    void look_at_ourselves(bool on);
    void see(const Picture& picture);
    void show(const Picture& picture);

    const uint32_t session_;
    const MediaType type_;
    const std::shared_ptr<RtpStream> stream_;
    PictureSource& source_;
    PassedPictures far_pictures_;
    const Tell tell_;
    const SoundDelay sound_delay_;

    mutable std::mutex mutex_;
    Way out_, in_;
    bool has_news_ = false;  // for the thread
    bool wants_key_frame_ = false;
    std::optional<bool> wants_freeze_;
    Figures sent_, received_;
    PictureSize sent_size_;

    // Our picture in smaller sizes, and what the far end shows beside its first one
    std::vector<std::unique_ptr<CallPictures>> further_;

    std::mutex taker_mutex_;
    PictureTaker taker_, source_taker_;
    PictureSize seen_size_;
    std::atomic<uint32_t> seen_{0}, seen_width_{0}, seen_height_{0};
    std::atomic<bool> sees_ourselves_{false};

    // Of the thread alone
    std::unique_ptr<PictureSender> sender_;
    uint32_t preview_ = 0;  // a look at the camera while nothing is to be sent yet
    uint32_t own_look_ = 0;
    std::unique_ptr<PictureReceiver> receiver_;
    PictureRequest request_ = PictureRequest::loss;
    bool asks_in_signalling_ = false, can_tell_rate_ = false;
    bool is_picture_wanted_ = false;  // by the far end
    milliseconds answered_at_{0}, answer_gap_{0};
    milliseconds measured_at_{0};
    std::optional<double> delay_;  // of the sound, evened out, in ms
    LineAdaptation line_out_, line_in_;
    LineCorrection correction_;
    StreamCounters heard_, told_, second_ago_;  // when the far end reported, when people were told ...
    uint32_t seconds_ = 0, told_level_ = 0;

    std::unique_ptr<StreamDriver> driver_;
};

}  // namespace zan::media
