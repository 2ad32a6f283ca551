#include "platform/media/picture/call_pictures.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "common/text.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {

constexpr uint32_t usual_packet = 1200, largest_packet = 1400, smallest_packet = 200;

PictureSender::Order order_of(const VideoParams& params, const PictureRules& rules) {
    PictureSender::Order order;
    order.codec = find_picture_codec(params.codec);
    order.payload_type = static_cast<uint8_t>(params.payload_type);
    order.resent_type = static_cast<uint8_t>(params.resent_payload_type);
    order.correction_types = params.corrections;
    order.form.size = order.codec->possible_size({params.frame_width, params.frame_height}, params.has_custom_sizes);
    order.form.frame_rate = std::clamp(params.frame_rate, 1u, 60u);
    order.form.bit_rate = std::clamp(params.max_data_rate, 32u, 20000u);
    order.form.key_frame_gap = rules.key_frame_gap;
    order.form.whole_units = params.packet_mode == 0 && params.codec == &codec_named("H264");
    order.form.largest_payload =
        rules.largest_packet ? std::clamp(rules.largest_packet, smallest_packet, largest_packet) : usual_packet;
    // A correction is as long as the longest packet, and says which ones it corrects.
    if (params.corrections.payload_type) order.form.largest_payload -= PacketSum::longest_head + 1;
    if (params.slice_size) {
        order.form.whole_units = params.codec == &codec_named("H264");
        order.form.largest_payload = std::clamp<size_t>(params.slice_size, smallest_packet, order.form.largest_payload);
    }
    return order;
}

// The far end may switch among all that were agreed.
PictureReceiver::Order payloads_of(const VideoParams& params, const PictureRules& rules) {
    PictureReceiver::Order order{.patience = std::chrono::milliseconds(rules.patience),
                                 .gets_packets_again = params.rtcp_nack,
                                 .correction_type = static_cast<uint8_t>(params.corrections.payload_type),
                                 .decoder_setup = params.decoder_setup};
    const auto add = [&](uint32_t payload_type, const Codec* codec) {
        if (const PictureCodec* found = find_picture_codec(codec))
            order.codecs.emplace_back(static_cast<uint8_t>(payload_type), found);
    };
    add(params.payload_type, params.codec);
    for (size_t i = 0; i < std::min<size_t>(params.payload_type_number, params.decode_payload_type.size()); ++i)
        add(params.decode_payload_type[i].payload_type, params.decode_payload_type[i].codec);
    return order;
}

RtpStream::ResentTypes resent_types(const VideoParams& params) {
    RtpStream::ResentTypes types;
    const auto add = [&](uint32_t resent, uint32_t payload_type) {
        if (resent) types.emplace_back(static_cast<uint8_t>(resent), static_cast<uint8_t>(payload_type));
    };
    add(params.resent_payload_type, params.payload_type);
    add(params.corrections.resent_as, params.corrections.wrapped_as);
    for (size_t i = 0; i < std::min<size_t>(params.payload_type_number, params.decode_payload_type.size()); ++i)
        add(params.decode_payload_type[i].resent_payload_type, params.decode_payload_type[i].payload_type);
    return types;
}

std::string text_of(PictureSize size) { return std::to_string(size.width) + "x" + std::to_string(size.height); }

uint32_t rounded(double value) { return static_cast<uint32_t>(std::lround(value)); }

StreamFigures figures_of(uint32_t packets, uint32_t bit_rate, uint32_t lost, double loss, double jitter, double trip) {
    const uint32_t percent = rounded(loss);
    return {packets, bit_rate, lost, percent, percent, rounded(jitter), rounded(trip / 2)};
}

// Of several sizes each has half the width and height of the one before, and the bits that so many pixels need.
VideoParams in_size(VideoParams params, size_t step) {
    const auto share = [](size_t size) { return std::pow(0.25, size); };
    double all = 0;
    for (size_t size = 0; size < std::max(params.source_count, 1u); ++size) all += share(size);
    params.max_data_rate = rounded(params.max_data_rate * share(step) / all);
    params.min_data_rate = std::min(params.min_data_rate, params.max_data_rate);
    params.frame_width >>= step;
    params.frame_height >>= step;
    return params;
}

// In percent of what was sent meanwhile. The far end doesn't count what it lost and then got after all.
double lost_on_the_way(const StreamCounters& before, const StreamCounters& now) {
    const uint32_t again = now.repeated_packets - before.repeated_packets;
    const uint32_t never = now.far_lost_packets - std::min(now.far_lost_packets, before.far_lost_packets);
    const uint32_t all = now.sent_packets - before.sent_packets;
    return all ? std::min(100.0 * std::max(again, never) / all, 100.0) : 0;
}

double lost_here(const StreamCounters& before, const StreamCounters& now) {
    const uint32_t expected = now.expected_packets - before.expected_packets;
    const uint32_t lost = now.lost_packets - std::min(now.lost_packets, before.lost_packets);
    return expected ? 100.0 * std::min(lost, expected) / expected : 0;
}

constexpr uint32_t seconds_between_reports = 5;

// 5 is best; lost packets show at once in a picture.
uint32_t level_of(double loss) { return loss < 1 ? 5 : loss < 3 ? 4 : loss < 8 ? 3 : loss < 20 ? 2 : 1; }

}  // namespace

CallPictures::CallPictures(uint32_t session, MediaType type, std::shared_ptr<RtpStream> stream, PictureSource& source,
                           Tell tell, SoundDelay sound_delay)
    : session_(session),
      type_(type),
      stream_(std::move(stream)),
      source_(source),
      tell_(std::move(tell)),
      sound_delay_(std::move(sound_delay)) {
    stream_->set_clock_rate(90000);
}

CallPictures::~CallPictures() {
    driver_.reset();
    sender_.reset();
    look_at_ourselves(false);
    if (preview_) source_.look_away(preview_);
}

bool CallPictures::open(Direction direction, const VideoParams& params, const PictureRules& rules) {
    if (!find_picture_codec(params.codec)) return false;
    {
        const std::lock_guard lock(mutex_);
        for (Way* way : {direction != receive ? &out_ : nullptr, direction != send ? &in_ : nullptr})
            if (way) way->params = in_size(params, 0), way->rules = rules;
        has_news_ = true;
    }
    wake();
    open_further(direction, params, rules);
    return true;
}

void CallPictures::open_further(Direction direction, const VideoParams& params, const PictureRules& rules) {
    const size_t count = std::min<size_t>(params.source_count, params.sources.size());
    if (count && direction == media::send) stream_->speak_as(params.sources[0]);
    while (further_.size() + 1 < count)
        further_.push_back(std::make_unique<CallPictures>(
            session_, type_, stream_->branch(), source_, [](const Notice&) {}, sound_delay_));
    for (size_t i = 0; i < further_.size(); ++i) {
        CallPictures& one = *further_[i];
        const uint32_t ssrc = i + 1 < count ? params.sources[i + 1] : 0;
        direction == media::send ? one.stream_->speak_as(ssrc) : one.stream_->follow(ssrc);
        VideoParams its_own = in_size(params, i + 1);
        its_own.sources = {ssrc};
        its_own.source_count = 0;
        one.open(direction, its_own, rules);
    }
    run_further(direction);
}

// Those that are sent go along with the first one; of the far end's only those that somebody looks at.
void CallPictures::run_further(Direction direction) {
    for (const Direction one : {media::send, media::receive}) {
        if (direction != send_receive && direction != one) continue;
        const bool runs = (one == media::send ? out_ : in_).is_started;
        for (const auto& further : further_) {
            if (runs && further->source_of(one) && (one == media::send || further->source_taker_))
                further->start(one);
            else
                further->stop(one);
        }
    }
}

bool CallPictures::show_source_to(uint32_t ssrc, PictureTaker taker) {
    const auto its_own =
        std::ranges::find(further_, ssrc, [](const auto& one) { return one->source_of(media::receive); });
    CallPictures* const found = its_own != further_.end()                   ? its_own->get()
                                : ssrc && ssrc == source_of(media::receive) ? this
                                                                            : nullptr;
    if (!found) return false;
    {
        const std::lock_guard lock(found->taker_mutex_);
        found->source_taker_.swap(taker);
    }
    run_further(media::receive);
    return true;
}

void CallPictures::start(Direction direction) {
    const std::lock_guard lock(mutex_);
    if (direction != receive) out_.is_started = true;
    if (direction != send) in_.is_started = true;
    has_news_ = true;
    if (driver_)
        driver_->wake();
    else
        driver_ = std::make_unique<StreamDriver>(stream_, [this](RtpStream& stream) { return serve(stream); });
    run_further(direction);
}

void CallPictures::stop(Direction direction) {
    {
        const std::lock_guard lock(mutex_);
        if (direction != receive) out_.is_started = false;
        if (direction != send) in_.is_started = false;
        has_news_ = true;
    }
    wake();
    run_further(direction);
}

void CallPictures::pause(Direction direction, bool on) {
    {
        const std::lock_guard lock(mutex_);
        if (direction != receive) out_.is_paused = on;
        if (direction != send) in_.is_paused = on;
        has_news_ = true;
    }
    wake();
    for (const auto& one : further_) one->pause(direction, on);
}

void CallPictures::lead_back(Direction direction, bool on) {
    {
        const std::lock_guard lock(mutex_);
        (direction == media::send ? out_ : in_).is_led_back = on;
        has_news_ = true;
    }
    wake();
}

void CallPictures::send_key_frame() {
    {
        const std::lock_guard lock(mutex_);
        wants_key_frame_ = true;
    }
    wake();
    for (const auto& one : further_) one->send_key_frame();
}

void CallPictures::freeze(bool on) {
    {
        const std::lock_guard lock(mutex_);
        wants_freeze_ = on;
    }
    wake();
}

void CallPictures::show_to(PictureTaker taker) {
    const std::lock_guard lock(taker_mutex_);
    taker_ = std::move(taker);
}

void CallPictures::wake() {
    const std::lock_guard lock(mutex_);
    if (driver_) driver_->wake();
}

CallPictures::milliseconds CallPictures::serve(RtpStream& stream) {
    settle(stream);
    const auto now = std::chrono::duration_cast<milliseconds>(picture_clock());
    if (receiver_) {
        receiver_->receive(stream, now);
        if (receiver_->needs_key_frame(now)) ask_far_end(stream);
    } else {
        stream.receive(no_event_type, [](auto&&...) {});
    }
    stream.exchange_reports();
    answer_far_end(stream, now);
    if (sender_ && sender_->turns()) {
        const std::lock_guard lock(mutex_);
        sent_size_ = sender_->size();
    }
    hear_far_rates(stream);
    if (now - measured_at_ >= 1s) measure(stream, now);
    return receiver_ ? receiver_->next(now) : 100ms;
}

// Brings what runs in line with what was asked for.
void CallPictures::settle(RtpStream&) {
    Way out, in;
    bool wants_key_frame = false;
    std::optional<bool> wants_freeze;
    {
        const std::lock_guard lock(mutex_);
        if (!has_news_ && !wants_key_frame_ && !wants_freeze_) return;
        out = out_, in = in_;
        has_news_ = false;
        wants_key_frame = std::exchange(wants_key_frame_, false);
        wants_freeze = std::exchange(wants_freeze_, std::nullopt);
    }
    const bool only_looks = out.runs() && out.params.is_video_preview;
    if (only_looks && !preview_)
        preview_ = source_.look({order_of(out.params, out.rules).form.size, out.params.frame_rate}, [](auto&&) {});
    if (!only_looks && preview_) source_.look_away(std::exchange(preview_, 0));
    look_at_ourselves(out.runs() && out.is_led_back);
    if (out.runs() && !only_looks) {
        PictureSource& source = in.is_led_back ? far_pictures_ : source_;
        if (!sender_ || &sender_->source() != &source) {
            sender_ = std::make_unique<PictureSender>(source, *stream_);
            tell_(SessionCodec{{}, session_, type_, 0, std::string(out.params.codec->name)});
        }
        line_out_.agree(out.params.max_data_rate, out.params.min_data_rate);
        auto order = order_of(at_rate(out.params, line_out_.rate(), out.rules.adapts), out.rules);
        if (out.params.corrections.payload_type) {
            order.corrections = correction_.amounts(out.rules.corrections);
            order.form.bit_rate = left_for_pictures(order.form.bit_rate, order.corrections);
        }
        sender_->follow(order);
        answer_gap_ = milliseconds(out.params.fir_response_interval);
        if (wants_key_frame) sender_->ask_for_key_frame();
        const std::lock_guard lock(mutex_);
        sent_size_ = sender_->size();
    } else {
        sender_.reset();
    }
    if (in.runs()) {
        if (!receiver_) {
            receiver_ = std::make_unique<PictureReceiver>([this](const Picture& picture) { see(picture); },
                                                          [this](uint32_t time) { return wait_for_sound(time); });
            tell_(SessionCodec{{}, session_, type_, 1, std::string(in.params.codec->name)});
        }
        receiver_->follow(payloads_of(in.params, in.rules));
        stream_->expect_resent(resent_types(in.params));
        stream_->expect_corrections(in.params.corrections);
        request_ = in.params.rtcp_fir && !in.params.rtcp_pli ? PictureRequest::order : PictureRequest::loss;
        asks_in_signalling_ = in.rules.asks_in_signalling || !(in.params.rtcp_fir || in.params.rtcp_pli);
        can_tell_rate_ = in.params.rtcp_remb;
        line_in_.agree(in.params.max_data_rate, in.params.min_data_rate);
        if (wants_freeze)
            *wants_freeze ? receiver_->freeze(std::chrono::duration_cast<milliseconds>(picture_clock()))
                          : receiver_->unfreeze();
    } else {
        receiver_.reset();
    }
}

// Where RTCP wasn't agreed the signalling can ask, too.
void CallPictures::ask_far_end(RtpStream& stream) {
    stream.ask_for_picture(request_);
    if (asks_in_signalling_) tell_(KeyFrameRequest{{}, session_, type_});
}

// Many may look at what is presented: those who ask shortly after another share the next whole picture.
void CallPictures::answer_far_end(RtpStream& stream, milliseconds now) {
    is_picture_wanted_ |= stream.is_picture_wanted();
    if (!sender_ || !is_picture_wanted_ || now - answered_at_ < answer_gap_) return;
    is_picture_wanted_ = false;
    answered_at_ = now;
    sender_->ask_for_key_frame();
}

void CallPictures::hear_far_rates(RtpStream& stream) {
    const auto [asked, granted, carried] = stream.take_far_rates();
    if (asked) tell_(FlowControlRequested{{}, session_, type_, *asked});
    if (granted) tell_(FlowControlIndicated{{}, session_, type_, *granted});
    if (!carried || !line_out_.obey(*carried)) return;
    const std::lock_guard lock(mutex_);
    has_news_ = true;
}

// Lips and voice belong together. Sound is usually later: it is gathered first, so that it never breaks off.
CallPictures::milliseconds CallPictures::wait_for_sound(uint32_t timestamp) {
    constexpr double longest_wait = 400, jump = 200;
    using Ms = std::chrono::duration<double, std::milli>;
    const auto sound = sound_delay_ ? sound_delay_() : std::nullopt;
    const auto picture = stream_->age_of(timestamp, wall_clock());
    if (!sound || !picture) return 0ms;
    const double delay = Ms(*sound).count();
    delay_ = delay_ && std::abs(*delay_ - delay) < jump ? *delay_ + (delay - *delay_) / 16 : delay;
    return milliseconds(std::lround(std::clamp(*delay_ - Ms(*picture).count(), 0.0, longest_wait)));
}

void CallPictures::look_at_ourselves(bool on) {
    sees_ourselves_ = on;
    const auto taker = [this](const Picture& picture) {
        if (sees_ourselves_) show(picture);
    };
    if (on && !own_look_) own_look_ = source_.look({}, taker);
    if (!on && own_look_) source_.look_away(std::exchange(own_look_, 0));
}

void CallPictures::see(const Picture& picture) {
    if (seen_++ == 0) {
        const auto [width, height] = picture.size();
        type_ == presentation ? tell_(DataDecoded{{}, session_, width, height})
                              : tell_(VideoDecoded{{}, session_, width, height});
    }
    far_pictures_.show(picture);
    if (!sees_ourselves_) show(picture);
}

void CallPictures::show(const Picture& picture) {
    const std::lock_guard lock(taker_mutex_);
    const PictureSize size = picture.size();
    if (size != std::exchange(seen_size_, size)) {
        seen_width_ = size.width;
        seen_height_ = size.height;
        type_ == presentation ? tell_(DataFrameSize{{}, session_, size.width, size.height})
                              : tell_(VideoFrameSize{{}, session_, size.width, size.height});
    }
    if (taker_) taker_(picture);
    if (source_taker_) source_taker_(picture);
}

void CallPictures::Figures::second(uint64_t bytes_now, uint32_t pictures_now, double seconds) {
    bit_rate = static_cast<uint32_t>(static_cast<double>(bytes_now - std::exchange(bytes, bytes_now)) / 125 / seconds);
    frame_rate = rounded((pictures_now - std::exchange(pictures, pictures_now)) / seconds);
}

void CallPictures::measure(RtpStream& stream, milliseconds now) {
    const double seconds = std::chrono::duration<double>(now - std::exchange(measured_at_, now)).count();
    const StreamCounters counters = stream.counters();
    {
        const std::lock_guard lock(mutex_);
        sent_.second(counters.sent_bytes, sender_ ? sender_->pictures() : 0, seconds);
        received_.second(counters.received_bytes, seen_, seconds);
        if (counters.reports_about_us != heard_.reports_about_us) {
            const double loss = lost_on_the_way(std::exchange(heard_, counters), counters);
            if (sender_ && line_out_.hear(loss)) has_news_ = true;
            const auto before = correction_.amounts(out_.rules.corrections);
            correction_.hear(loss, out_.params.rtcp_nack ? counters.round_trip_ms : 0);
            if (correction_.amounts(out_.rules.corrections) != before) has_news_ = true;
        }
    }
    if (sender_) sender_->keep_rate(sent_.bit_rate);
    tell_carried(stream, counters);
    if (type_ == main_video && ++seconds_ % seconds_between_reports == 0) tell_quality(counters);
}

// Some senders know no other way to find out what the line bears.
void CallPictures::tell_carried(RtpStream& stream, const StreamCounters& now) {
    const double loss = lost_here(std::exchange(second_ago_, now), now);
    if (!receiver_ || !can_tell_rate_) return;
    line_in_.hear(loss);
    stream.tell_carried(line_in_.rate());
}

// How the line has been since the last time, for people who wonder about their picture.
void CallPictures::tell_quality(const StreamCounters& counters) {
    const StreamCounters before = std::exchange(told_, counters);
    const double loss = lost_here(before, counters);
    const double far_loss = lost_on_the_way(before, counters);
    const uint32_t trip = rounded(counters.round_trip_ms / 2);
    tell_(VideoNetwork{{},
                       session_,
                       rounded(loss),
                       trip,
                       rounded(counters.jitter_ms),
                       rounded(far_loss),
                       trip,
                       rounded(counters.far_jitter_ms)});

    const uint32_t level = level_of(std::max(loss, far_loss));
    if (level != std::exchange(told_level_, level)) tell_(VideoQuality{{}, session_, level < 3, level});
}

VideoRealTime CallPictures::sent() const {
    const StreamCounters counters = stream_->counters();
    const std::lock_guard lock(mutex_);
    VideoRealTime figures;
    if (!out_.runs()) return figures;
    figures.figures = figures_of(counters.sent_packets, sent_.bit_rate, counters.far_lost_packets, counters.far_loss,
                                 counters.far_jitter_ms, counters.round_trip_ms);
    figures.frame_rate = sent_.frame_rate;
    const PictureSize size = sent_size_ ? sent_size_ : order_of(out_.params, out_.rules).form.size;
    figures.width = size.width;
    figures.height = size.height;
    copy_text(figures.frame_size.data(), figures.frame_size.size(), text_of(size));
    return figures;
}

VideoRealTime CallPictures::received() const {
    const StreamCounters counters = stream_->counters();
    const double loss = counters.expected_packets ? 100.0 * counters.lost_packets / counters.expected_packets : 0;
    const std::lock_guard lock(mutex_);
    VideoRealTime figures;
    if (!in_.runs()) return figures;
    figures.figures = figures_of(counters.received_packets, received_.bit_rate, counters.lost_packets, loss,
                                 counters.jitter_ms, counters.round_trip_ms);
    figures.frame_rate = received_.frame_rate;
    figures.width = seen_width_;
    figures.height = seen_height_;
    copy_text(figures.frame_size.data(), figures.frame_size.size(), text_of({figures.width, figures.height}));
    return figures;
}

void CallPictures::describe(VideoStatistic& statistic) const {
    const VideoRealTime out = sent(), in = received();
    const std::lock_guard lock(mutex_);
    const auto name = [](const Way& way, auto& text) {
        copy_text(text.data(), text.size(), way.runs() ? way.params.codec->name : "");
    };
    name(out_, statistic.encode_name);
    name(in_, statistic.decode_name);
    statistic.encoder_size = out.frame_size;
    statistic.decoder_size = in.frame_size;
    statistic.send_frame_rate = out.frame_rate;
    statistic.receive_frame_rate = in.frame_rate;
    statistic.send = out.figures;
    statistic.receive = in.figures;
    statistic.width = in.width;
    statistic.height = in.height;
    statistic.ssrc = source_of(media::receive);
}

void CallPictures::describe_all(VideoStatistics& statistics) const {
    describe(statistics[0]);
    for (size_t i = 0; i < std::min(further_.size(), statistics.size() - 1); ++i)
        further_[i]->describe(statistics[i + 1]);
}

}  // namespace zan::media
