/*
 * Runs the sending and receiving of one stream of pictures. The public calls only note under
 * mutex_ what is wanted and wake the driver, whose thread then calls serve(). That first lets
 * settle() make, change or drop the sender and the receiver, then moves packets and reports,
 * answers requests for whole pictures, and once a second measures how the line does. sender_ and
 * receiver_ belong to that thread, so what other threads want to know, such as the sent size, is
 * copied under mutex_.
 */
#include "platform/media/picture/picture_stream.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "common/h264_levels.h"
#include "common/text.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {
constexpr auto least_key_frame_gap = 300ms;

const char* name_of_profile(uint32_t h264_profile) {
    switch (h264_profile) {
        case h264_baseline:
            return "BP";
        case h264_main:
            return "MP";
        case h264_high:
            return "HP";
        case h264_scalable:
            return "SVC";
        default:
            return "";
    }
}
}  // namespace

PictureStream::PictureStream(uint32_t session, MediaType type, std::shared_ptr<RtpStream> stream,
                             std::shared_ptr<RtpStream> voice, PictureSource& source, Tell tell, SoundDelay sound_delay)
    : session_(session),
      type_(type),
      stream_(std::move(stream)),
      voice_(std::move(voice)),
      source_(source),
      tell_(std::move(tell)),
      sound_delay_(std::move(sound_delay)),
      seen_(session, type, source, tell_) {
    // The clock of RTP video: 90000 steps are a second, as PictureSender counts its timestamps.
    stream_->set_clock_rate(90000);
}

PictureStream::~PictureStream() {
    // The driver goes first, as serve() uses all the rest. The sender goes before the members are
    // destroyed, because its source may be the far pictures in seen_, from which it still has to
    // look away.
    driver_.reset();
    sender_.reset();
    if (preview_) source_.look_away(preview_);
}

// ---- What is asked for

template <class Change>
void PictureStream::change(Direction direction, Change change) {
    const std::lock_guard lock(mutex_);
    // A direction that is neither of the two changes both. `change` runs under the lock, so it may
    // set other guarded members but must not lock mutex_ itself.
    if (direction != media::receive) change(out_);
    if (direction != media::send) change(in_);
    has_news_ = true;
    if (driver_) driver_->wake();
}

bool PictureStream::open(Direction direction, const VideoParams& params, const PictureRules& rules) {
    if (!find_picture_codec(params.codec)) return false;
    change(direction, [&](Way& way) { way.params = params, way.rules = rules; });
    return true;
}

void PictureStream::start(Direction direction) {
    // Only a step from stopped to started counts, so a second start() adds nothing. By this number
    // receive_as() notices a new beginning even if stop() and start() both came between two calls
    // of settle().
    change(direction, [](Way& way) { way.starts += !std::exchange(way.is_started, true); });
    // change() has given the lock back by now. At the first start it found no driver to wake, but
    // has_news_ stays set until the new one serves.
    const std::lock_guard lock(mutex_);
    if (!driver_)
        driver_ = std::make_unique<StreamDriver>(stream_, [this](RtpStream& stream) { return serve(stream); });
}

void PictureStream::stop(Direction direction) {
    change(direction, [](Way& way) { way.is_started = false; });
}

void PictureStream::pause(Direction direction, Pause why, bool on) {
    const auto reason = static_cast<uint8_t>(why);
    // Each reason is a bit of its own: with 1 and 2 set it is 3, and taking 1 away leaves 2.
    // Nobody ends a pause that somebody else asked for.
    change(direction, [=](Way& way) { way.pauses = on ? way.pauses | reason : way.pauses & ~reason; });
}

void PictureStream::lead_back(Direction direction, bool on) {
    change(direction, [on](Way& way) { way.is_led_back = on; });
}

void PictureStream::send_key_frame() {
    change(media::send, [this](Way&) { wants_key_frame_ = true; });
}

void PictureStream::freeze(bool on) {
    // Unset means that nothing new was asked for; settle() takes the wish out, so that each is
    // carried out once.
    change(media::receive, [this, on](Way&) { wants_freeze_ = on; });
}

bool PictureStream::runs(Direction direction) const {
    const std::lock_guard lock(mutex_);
    return way(direction).runs();
}

uint32_t PictureStream::source(Direction direction) const {
    const std::lock_guard lock(mutex_);
    return way(direction).params.sources[0];
}

// ---- What the thread does

PictureStream::milliseconds PictureStream::serve(RtpStream& stream) {
    settle();
    const auto now = std::chrono::duration_cast<milliseconds>(picture_clock());
    if (receiver_) {
        receiver_->receive(stream, now);
        if (receiver_->needs_key_frame(now)) ask_far_end(stream);
    } else {
        stream.receive(no_event_type, [](auto&&...) {});
    }
    const milliseconds next_report = report(stream, now);
    answer_requests(stream, now);
    if (sender_ && sender_->turns()) {
        const std::lock_guard lock(mutex_);
        // sent() is called from other threads and reads this copy, not the sender.
        sent_size_ = sender_->size();
    }
    hear_far_rates(stream);
    if (sender_) line_.pass(now, stream.counters());
    if (now - heard_voice_at_ >= 50ms) hear_voice(stream, now);
    if (now - measured_at_ >= 1s) {
        measured_at_ = now;
        measure(stream);
    }
    constexpr milliseconds rarely = 100ms, next_look_at_line = 50ms;
    if (!sender_ && !receiver_) return rarely;
    // At most 50 ms, so that the line and the voice are looked at in time; less if a report or a
    // queued picture is due before.
    return std::min({next_report, next_look_at_line, receiver_ ? receiver_->next(now) : rarely});
}

// Brings what runs in line with what was asked for.
void PictureStream::settle() {
    Way out, in;
    std::optional<bool> wants_freeze;
    const bool line_has_changed = line_.has_changed();
    {
        const std::lock_guard lock(mutex_);
        if (!std::exchange(has_news_, false) && !line_has_changed) return;
        // Copies, so that the lock is free for the work below: send_as() takes it again.
        out = out_, in = in_;
        if (std::exchange(wants_key_frame_, false)) request_here_ = PictureRequest::order;
        wants_freeze = std::exchange(wants_freeze_, std::nullopt);
    }
    // Moves on for as long as nothing runs, so report() counts its first seconds from the real
    // beginning.
    if (!sender_ && !receiver_) begun_at_ = std::chrono::duration_cast<milliseconds>(picture_clock());
    const bool only_looks = out.runs() && out.params.is_video_preview;
    // A preview sends nothing. The look with an empty taker only makes its size and rate known to
    // the source.
    if (only_looks && !preview_) {
        const auto size = sending_order(out.params, out.rules).form.size;
        preview_ = source_.look({size, out.params.frame_rate}, [](auto&&) {});
    }
    if (!only_looks && preview_) source_.look_away(std::exchange(preview_, 0));
    seen_.look_at_ourselves(out.runs() && out.is_led_back);
    // When the far end is led back its own pictures are the source, and send_as() makes a new
    // sender for them.
    if (out.runs() && !only_looks)
        send_as(out, in.is_led_back ? seen_.far_pictures() : source_);
    else
        sender_.reset();
    if (in.runs())
        receive_as(in, wants_freeze);
    else
        receiver_.reset();
}

void PictureStream::send_as(const Way& out, PictureSource& source) {
    // A sender keeps its source for life: another source needs another sender, while all other
    // changes go through follow().
    if (!sender_ || &sender_->source() != &source) {
        sender_ = std::make_unique<PictureSender>(source, *stream_);
        tell_(SessionCodec{session_, type_, 0, std::string(out.params.codec->name)});
    }
    sender_->follow(sending_order(out.params, out.rules, line_.take(out.params, out.rules.corrections)));
    // Requests are answered no faster than this: an interval of 0 gives 300 ms, one of 1000 gives
    // 1000.
    key_frame_gap_ = std::max(milliseconds(out.params.fir_response_interval), least_key_frame_gap);
    const std::lock_guard lock(mutex_);
    sent_size_ = sender_->size();
}

void PictureStream::receive_as(const Way& in, std::optional<bool> freezes) {
    // A receiver that is still there from before a quick stop and start is kept, but what is seen
    // begins anew.
    const bool begins = std::exchange(seen_start_, in.starts) != in.starts;
    if (begins || !receiver_) seen_.begin();
    if (!receiver_) {
        receiver_ = std::make_unique<PictureReceiver>([this](const Picture& picture) { seen_.take(picture); },
                                                      [this](uint32_t time) { return wait_for_sound(time); });
        tell_(SessionCodec{session_, type_, 1, std::string(in.params.codec->name)});
    }
    receiver_->follow(receiving_order(in.params, in.rules), *stream_);
    // With FIR alone a picture is ordered; with PLI, or both, a loss is told. If neither was
    // agreed it is a loss as well, and the signalling asks along with it.
    request_ = in.params.rtcp_fir && !in.params.rtcp_pli ? PictureRequest::order : PictureRequest::loss;
    asks_in_signalling_ = in.rules.asks_in_signalling || !(in.params.rtcp_fir || in.params.rtcp_pli);
    can_tell_rate_ = in.params.rtcp_remb;
    line_in_.agree(in.params.max_data_rate, in.params.min_data_rate, in.params.remote_address);
    if (freezes)
        *freezes ? receiver_->freeze(std::chrono::duration_cast<milliseconds>(picture_clock())) : receiver_->unfreeze();
}

// A full line has to show before the voice breaks off. And the more is told at the beginning, the sooner the far end
// sends all that the line carries.
PictureStream::milliseconds PictureStream::report(RtpStream& stream, milliseconds now) {
    constexpr milliseconds beginning = 3s;
    stream.report_every(now - begun_at_ < beginning ? 50ms : 100ms);
    return stream.exchange_reports();
}

// Pictures that leave the voice no room have to learn of it soon.
void PictureStream::hear_voice(const RtpStream& stream, milliseconds now) {
    heard_voice_at_ = now;
    voice_->report_every(receiver_ ? 500ms : 5s);
    voice_->exchange_reports();
    if (sender_) line_.hear_voice(now, voice_->counters(), stream.counters());
}

// Many may look at what is sent: those who ask shortly after another share the next whole picture.
void PictureStream::answer_requests(RtpStream& stream, milliseconds now) {
    // Both are taken out, so that neither is answered again later; the one from here counts first.
    const auto request_there = stream.take_picture_request(), request_here = std::exchange(request_here_, std::nullopt);
    if (!sender_) owes_key_frame_ = false;
    if (const auto request = request_here ? request_here : request_there; request && sender_) {
        const bool lacks_something = !is_key_frame_coming(stream, now);
        if (lacks_something) line_.hear_wish(now);
        // An order is always owed a picture, a loss only if none is on its way.
        owes_key_frame_ |= request == PictureRequest::order || lacks_something;
        // A whole picture of a rate that was too much would take seconds.
        settle();
    }
    // settle() may just have dropped the sender, so it is checked again. What is owed is kept
    // until the gap is over: with 300 ms, and the last one sent at 1000, a request at 1100 is
    // answered from 1300 on.
    if (!sender_ || !owes_key_frame_ || now - sent_key_frame_at_ < key_frame_gap_) return;
    owes_key_frame_ = false;
    sent_key_frame_at_ = now;
    sender_->ask_for_key_frame();
}

// Who has lost something asks until a whole picture is there: it may be on its way already. But who hasn't asked for
// long lacks a part of that one.
bool PictureStream::is_key_frame_coming(RtpStream& stream, milliseconds now) {
    constexpr milliseconds long_ago = 2s, gathering = 200ms;  // of packets, before the far end shows them
    const auto left_at = sender_->key_frame_left_at();
    // The time of the request is noted in any case, as it stands before the other condition.
    const bool is_new = now - std::exchange(heard_request_at_, now) > long_ago && left_at != PictureSender::not_yet;
    const std::chrono::duration<double, std::milli> trip(stream.counters().round_trip_ms);
    // One that left at 5000 with a round trip of 80 ms answers all requests before 5280. While it
    // hasn't left yet left_at is a hundred years, so it counts as coming.
    return !is_new && now < left_at + trip + gathering;
}

// Where RTCP wasn't agreed the signalling can ask, too.
void PictureStream::ask_far_end(RtpStream& stream) {
    stream.ask_for_picture(request_);
    if (asks_in_signalling_) tell_(KeyFrameRequest{session_, type_});
}

void PictureStream::hear_far_rates(RtpStream& stream) {
    // What was asked and granted is only told to others; what the line carried steers our own
    // rate.
    const auto [asked, granted, carried] = stream.take_far_rates();
    if (asked) tell_(FlowControlRequested{session_, type_, *asked});
    if (granted) tell_(FlowControlIndicated{session_, type_, *granted});
    if (carried) line_.hear_estimate(*carried);
}

// Lips and voice belong together. Sound is usually later: it is gathered first, so that it never breaks off.
PictureStream::milliseconds PictureStream::wait_for_sound(uint32_t timestamp) {
    constexpr double longest_wait = 400, jump = 200;
    using Ms = std::chrono::duration<double, std::milli>;
    const auto sound = sound_delay_ ? sound_delay_() : std::nullopt;
    const auto picture = stream_->age_of(timestamp, wall_clock());
    // Without sound, or without knowing how old the picture is, nothing is gained by waiting.
    if (!sound || !picture) return 0ms;
    const double delay = Ms(*sound).count();
    // The delay follows slowly, so that pictures don't jerk: from 160 towards 176 it goes to 161.
    // A jump of 200 ms or more is taken over at once.
    delay_ = delay_ && std::abs(*delay_ - delay) < jump ? *delay_ + (delay - *delay_) / 16 : delay;
    // With sound 180 ms late and a picture 60 ms old it waits 120 ms; a picture that is later than
    // the sound doesn't wait.
    return milliseconds(std::lround(std::clamp(*delay_ - Ms(*picture).count(), 0.0, longest_wait)));
}

// What is sent follows the line.
void PictureStream::measure(RtpStream& stream) {
    const StreamCounters counters = stream.counters();
    // Has to come before the rest, which uses what the meter has gathered.
    meter_.measure(counters, sender_ ? sender_->pictures() : 0, seen_.count());
    if (const auto loss = meter_.take_loss_there(); loss && sender_) line_.hear_loss(*loss, counters);
    if (sender_) {
        sender_->keep_rate(meter_.sent_rate());
        line_.pass_second();
    }
    // Some senders know no other way to find out what the line bears.
    if (receiver_ && can_tell_rate_) {
        line_in_.hear(meter_.loss_here());
        stream.tell_carried(line_in_.rate());
    }
    constexpr uint32_t seconds_between_reports = 5;
    // Seconds are only counted for the main video, so each fifth measurement there is told.
    if (type_ == main_video && ++seconds_ % seconds_between_reports == 0) tell_quality(counters);
}

// How the line has been since the last time, for people who wonder about their picture.
void PictureStream::tell_quality(const StreamCounters& counters) {
    const auto rounded = [](double value) { return static_cast<uint32_t>(std::lround(value)); };
    const auto [here, there] = meter_.take_loss(counters);
    // Half the round trip stands for the way in either direction.
    const uint32_t trip = rounded(counters.round_trip_ms / 2);
    tell_(VideoNetwork{session_, rounded(here.value_or(0)), trip, rounded(counters.jitter_ms),
                       rounded(there.value_or(0)), trip, rounded(counters.far_jitter_ms)});
    // Of a line on which nothing comes nobody knows how good it is.
    if ((receiver_ && !here) || !(here || there)) return;

    // 5 is best; lost packets show at once in a picture.
    const double loss = std::max(here.value_or(0), there.value_or(0));
    // The worse direction decides: losses of 5 and 1 give level 3, and from 20 on it is 1.
    const uint32_t level = loss < 1 ? 5 : loss < 3 ? 4 : loss < 8 ? 3 : loss < 20 ? 2 : 1;
    // Told only when the level changes; below 3 it is also marked as poor.
    if (level != std::exchange(told_level_, level)) tell_(VideoQuality{session_, level < 3, level});
}

// ---- Figures

VideoRealTime PictureStream::sent() const {
    const StreamCounters counters = stream_->counters();
    const std::lock_guard lock(mutex_);
    if (!out_.runs()) return {};
    // Stands in until the first sender has given its size.
    const auto agreed_size = [&] { return sending_order(out_.params, out_.rules).form.size; };
    return meter_.sent(counters, sent_size_ ? sent_size_ : agreed_size());
}

VideoRealTime PictureStream::received() const {
    const StreamCounters counters = stream_->counters();
    const std::lock_guard lock(mutex_);
    return in_.runs() ? meter_.received(counters, seen_.size()) : VideoRealTime();
}

void PictureStream::describe(VideoStatistic& statistic) const {
    // Both lock mutex_ themselves, so they have to be called before it is locked here.
    const VideoRealTime out = sent(), in = received();
    const std::lock_guard lock(mutex_);
    const auto name = [](const Way& way, auto& text) {
        copy_text(text.data(), text.size(), way.runs() ? way.params.codec->name : "");
    };
    name(out_, statistic.encode_name);
    name(in_, statistic.decode_name);
    const auto profile = [](const Way& way, uint32_t h264_profile, auto& text) {
        // Other codecs get an empty text, as the names are those of H264 profiles.
        const bool has_one = way.runs() && way.params.codec == &codec_named("H264");
        copy_text(text.data(), text.size(), has_one ? name_of_profile(h264_profile) : "");
    };
    profile(out_, h264_baseline, statistic.encoder_profile);  // whatever was agreed on: every decoder reads it
    profile(in_, in_.params.h264profile, statistic.decoder_profile);
    statistic.is_srtp = stream_->is_encrypted();
    statistic.encoder_size = out.frame_size;
    statistic.decoder_size = in.frame_size;
    statistic.send_frame_rate = out.frame_rate;
    statistic.receive_frame_rate = in.frame_rate;
    statistic.send = out.figures;
    statistic.receive = in.figures;
    statistic.width = in.width;
    statistic.height = in.height;
    statistic.ssrc = in_.params.sources[0];
}

}  // namespace zan::media
