// The sound of one call: what its far end says and what it is told, as the mixer wants it every 20 ms.
#pragma once

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "platform/media/media_notices.h"
#include "platform/media/passage.h"
#include "platform/media/rtp/rtp_stream.h"
#include "platform/media/sound/frame.h"
#include "platform/media/sound/listener.h"
#include "platform/media/sound/quality.h"
#include "platform/media/sound/talk_detector.h"
#include "platform/media/sound/talker.h"

namespace zan::media {

// How often what is told about a call's quality, in seconds; 0: never.
struct ReportTimes {
    uint32_t mos = 0;
    uint32_t qos = 0;
    QualityLimits limits;
};

class CallSound {
public:
    CallSound(uint32_t session, std::shared_ptr<RtpStream> stream) : session_(session), stream_(std::move(stream)) {}

    uint32_t session() const { return session_; }

    // Channels, called by the client's side. A direction that runs goes on while it is opened anew.
    bool open(Direction direction, const AudioParams& params);
    void start(Direction direction);
    void stop(Direction direction);
    void set_depth(const JitterBuffer::Depth& depth);
    bool send_digit(uint32_t digit, bool as_event);
    std::string dialled() const;
    StreamFigures sent() const;
    StreamFigures received() const;
    QosFigures means(const QualityLimits& limits);  // also of a call that is over within a second
    bool was_heard_lately() const;
    // From the far end's microphone to our loudspeaker, as far as its clock tells. Pictures wait as long.
    std::optional<std::chrono::nanoseconds> delay() const;

    // Switches that the mixer reads
    std::atomic<Passage> passage{};
    static_assert(std::atomic<Passage>::is_always_lock_free);
    std::atomic<bool> near_loop{false};  // what we say comes back to us
    std::atomic<bool> far_loop{false};   // the far end hears itself
    std::atomic<size_t> held_back{0};    // beats that its voice waits for its picture

    // For the beat
    TalkDetector talk;
    bool needs_microphone() const { return is_sending_; }
    bool reaches_far_end() const { return is_sending_ && stream_->has_far_end(); }
    Frame hear(std::chrono::milliseconds now, uint32_t rate);
    void speak(const Frame& frame);
    // In a conference: whose sound is mixed into what this one is told.
    void mix_in(std::span<const uint32_t> sources) { stream_->mix_in(sources); }
    uint32_t source() const { return stream_->far_ssrc(); }
    bool is_another_conference() const { return stream_->far_end_mixes(); }
    // Both lead to one telephone, which has them in a conference of its own.
    bool meets(const CallSound& other) const {
        return stream_->far_end_mixes(other.stream_->ssrc()) && other.stream_->far_end_mixes(stream_->ssrc());
    }
    void second(const ReportTimes& times, std::vector<Notice>& notices);

private:
    Quality::Sample sample() const;
    Frame delayed(const Frame& frame);
    void tell_unheard();
    void tell_quality(const ReportTimes& times, std::vector<Notice>& notices);

    const uint32_t session_;
    const std::shared_ptr<RtpStream> stream_;

    mutable std::mutex mutex_;
    Talker talker_;
    Listener listener_;
    std::atomic<bool> is_sending_{false};
    bool is_receiving_ = false;
    bool tells_encoder_ = false, tells_decoder_ = false;
    const Codec* sends_ = nullptr;
    const Codec* receives_ = nullptr;
    Quality quality_;
    std::deque<Frame> waits_for_picture_;
    uint32_t silent_beats_ = 0;
    uint32_t seconds_ = 0;
    uint32_t unheard_seconds_ = 0;  // in a row
    uint32_t net_level_ = 0;
    bool told_unheard_ = false;
    std::optional<std::chrono::nanoseconds> delay_;
};

}  // namespace zan::media
